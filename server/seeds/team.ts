import { openAccount } from '../data/accounts';
import { HOME_CITY } from '../data/users';
import { DAY, HOUR, timeText } from '../frame/time';
import { PEOPLE } from './people';

// prettier-ignore
/** Each with the days since joining: none on the edge of a week, month, quarter or half year. */
const INVITED = {
  王思远: 340, 赵雨桐: 310, 孙老师: 280, 李明轩: 255, 张若曦: 230, 刘子涵: 205, 吴老师: 172, 黄一鸣: 150, 徐嘉怡: 128,
  王梓萱: 104, 郑浩然: 82, 马老师: 71, 朱可欣: 60, 胡宇航: 48, 高语嫣: 37, 罗俊杰: 25, 梁老师: 21, 宋佳宁: 17,
  唐诗涵: 13, 韩沐阳: 9, 冯乐瑶: 5, 王老师: 4, 曹亦辰: 2, 许安然: 1, 沈星禾: 0,
};
const CITIES = [
  HOME_CITY,
  { cityCode: '3304', cityName: '嘉兴市' },
  HOME_CITY,
  { cityCode: '3306', cityName: '绍兴市' },
];
const PUPILS_WORDS = ['初二，最怕应用题。', '', '错题本已经写到第三本了。', '想把函数彻底弄明白。', ''];

/** The people whom the first teacher has invited: more than a page of them. */
export function seedTeam(): void {
  Object.entries(INVITED).forEach(([name, daysAgo], index) => {
    const isTeacher = name.endsWith('老师');
    openAccount(String(13700000101 + index), {
      name,
      kinds: isTeacher ? 'TEA' : 'STU',
      bewrite: isTeacher ? '课余时间在线答疑。' : PUPILS_WORDS[index % PUPILS_WORDS.length],
      ...CITIES[index % CITIES.length],
      referrerId: PEOPLE.teacher.id,
      createTime: timeText(Date.now() - daysAgo * DAY - 3 * HOUR),
    });
  });
}
