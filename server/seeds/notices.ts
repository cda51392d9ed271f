import type { DravelonTaskInfo } from '@/records/dravelon';
import type { NoticeState } from '@/records/notice';
import { dravelonTasks } from '../data/pairing/daily-tasks';
import { notices } from '../data/notices';
import { DAY, HOUR, MINUTE, timeText } from '../frame/time';
import { PEOPLE } from './people';

/** How long ago it was sent, by whom, its title and its HTML. */
type Letter = [age: number, fromName: string, title: string, content: string];

const BROADCASTS: Letter[] = [
  [
    5 * HOUR,
    'Zefo答疑',
    '拍题小技巧',
    '<p>照片清楚，老师接题更快：</p><ul><li>一次只拍<b>一道题</b></li><li>把写到一半的步骤也拍进去</li><li>用语音说说卡在哪里</li></ul>',
  ],
  [
    6 * DAY,
    'Zefo答疑',
    '谨防诈骗',
    '我们不会向你索要<b>短信验证码</b>或密码，也不会请你私下转账。遇到可疑的人，请在对话里投诉。',
  ],
];

const WELCOME: Letter = [60 * DAY, 'Zefo答疑', '欢迎来到Zefo答疑', '遇到不会的题，拍下来，老师当面讲给你听。'];
const CERTIFIED: Letter = [2 * DAY, '认证中心', '答主认证已通过', '保持在线，就能接到所认证科目的提问。'];
const FIRST_LESSON: Letter = [
  58 * DAY,
  'Zefo答疑',
  '讲好一道题的三步',
  '<ol><li>先问学生想到了哪一步</li><li>讲思路，再写步骤</li><li>请学生自己复述一遍</li></ol>',
];

/** One went to the pupil every other day, so that her list is longer than a page. */
const STUDY_TIPS = [
  ['错题要重做', '隔三天盖住答案再做一遍，做得出来才算会。'],
  ['先画图', '几何题先把已知条件标在图上，思路常常就在图里。'],
  ['从结论往回想', '证明题卡住时，问问自己：要得到它，还差什么？'],
  ['见到中点', '想一想中位线，或者把中线延长一倍。'],
  ['别忘了检验', '解完分式方程，把根代回分母看一看。'],
  ['单位先统一', '物理计算之前，把所有的量换成同一套单位。'],
  ['单词放进句子里', '记一个例句，胜过抄十遍单词。'],
  ['讲给别人听', '能把一道题讲明白，才是真的懂了。'],
  ['草稿也要整齐', '按题号分块写，检查时一眼就能找到错处。'],
  ['圈出关键词', '“至少”“不正确”“恰好”，读题时先圈出来。'],
  ['让眼睛歇一歇', '每学二十分钟，抬头看看远处。'],
  ['顶点和对称轴', '二次函数求最值，先看顶点在不在取值范围里。'],
  ['先读问题', '做阅读理解，带着问题读文章更省时间。'],
  ['配平有顺序', '化学方程式从最复杂的那种物质配起。'],
  ['分情况讨论', '等腰三角形没说哪条是腰，就每种情况都试一试。'],
  ['作文先列提纲', '花五分钟想好开头和结尾，写起来不跑题。'],
  ['难题先放一放', '考试时三分钟没有思路，先做后面的。'],
  ['睡前回想', '合上书，想想今天学到的三件事。'],
  ['估一估答案', '动笔前先估个大概，算错了容易发现。'],
  ['早点睡', '睡足了，白天学的东西才记得牢。'],
];

const TASKS: [age: number, task: Pick<DravelonTaskInfo, 'kinds' | 'title' | 'contents' | 'state'>][] = [
  [
    3 * HOUR,
    { kinds: 'tell', title: '聊聊你的家乡', contents: '和伙伴各说一样家乡的美食，讲讲它是怎么做的。', state: '0' },
  ],
  [
    DAY,
    { kinds: 'learn', title: '互相讲一道错题', contents: '挑一道本周的错题，讲清楚<b>错在哪一步</b>。', state: '0' },
  ],
  [2 * DAY, { kinds: 'draw', title: '画一画窗外', contents: '画下教室窗外的风景，和伙伴交换着看。', state: '1' }],
  [4 * DAY, { kinds: 'game', title: '成语接龙', contents: '从“一心一意”开始，一起接满二十个。', state: '1' }],
];

export function seedNotices(): void {
  const { pupil, secondPupil, pupilWithoutMoney, teacher, secondTeacher, thirdTeacher } = PEOPLE;
  BROADCASTS.forEach((letter) => send('', letter, '0'));
  for (const { id } of [pupil, secondPupil, pupilWithoutMoney]) send(id, WELCOME, '1');
  for (const { id } of [teacher, secondTeacher, thirdTeacher]) {
    send(id, FIRST_LESSON, '1');
    send(id, CERTIFIED, '0');
  }

  send(pupil.id, [25 * MINUTE, '结对计划', '今天的任务到了', '点上方的“任务”，和伙伴一起完成吧。'], '0');
  STUDY_TIPS.forEach(([title, tip], index) => send(pupil.id, [(2 * index + 1) * DAY, '学习助手', title, tip], '1'));
  for (const [age, task] of TASKS) {
    dravelonTasks.add({ ...task, userId: pupil.id, cfgJson: '{}', createTime: timeText(Date.now() - age) });
  }
}

/** To one user, or without one to all. */
function send(userId: string, [age, fromName, title, content]: Letter, state: NoticeState): void {
  const createTime = timeText(Date.now() - age);
  notices.add({ userId, toType: userId ? 'PSN' : 'ALL', fromName, title, content, state, createTime });
}
