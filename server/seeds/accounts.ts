import { openAccount } from '../data/accounts';
import { HOME_CITY, type User } from '../data/users';
import { bookOpeningSum, wallets } from '../data/money/wallets';
import { DAY, timeText } from '../frame/time';
import { EARNED_FEN, seedEarnings } from './earnings';
import { PEOPLE } from './people';
import { seedPicture } from './seed-files';

type Role = keyof typeof PEOPLE;

export const NINGBO = { cityCode: '3302', cityName: '宁波市' };

const PROFILES: Partial<Record<Role, Partial<User>>> = {
  pupil: {
    ...HOME_CITY,
    bewrite: '初三，正在和几何证明做朋友。每天弄懂一道错题。',
    gender: '女',
    birthday: '2012-05-21',
    spreadCode: '8KQ2M7',
    levels: 3,
    exp: 264,
  },
  secondPupil: {
    ...HOME_CITY,
    bewrite: '高一，喜欢物理，英语还在追赶。',
    gender: '女',
    spreadCode: '5TN8C3',
    levels: 2,
    exp: 135,
  },
  pupilWithoutMoney: { ...NINGBO, bewrite: '五年级，最爱问为什么。', gender: '男', spreadCode: '3WZ6H9', exp: 20 },
  teacher: {
    ...HOME_CITY,
    bewrite: '教初中数学十二年，先讲思路，再讲步骤。',
    gender: '男',
    spreadCode: '6CH4X8',
    level: 3,
    levels: 13,
    exp: 1272,
    goodjob: 326,
    favRate: 0.99,
  },
  secondTeacher: {
    ...HOME_CITY,
    bewrite: '英语和语文都能问，陪你把句子读明白。',
    gender: '女',
    spreadCode: '9SU2E5',
    level: 2,
    levels: 7,
    exp: 648,
    goodjob: 158,
    favRate: 0.98,
  },
  thirdTeacher: {
    ...NINGBO,
    bewrite: '物理系研究生，习惯画图讲题。',
    gender: '女',
    spreadCode: '4HE7K2',
    levels: 2,
    exp: 186,
    goodjob: 41,
    favRate: 0.96,
  },
  parent: { ...HOME_CITY, bewrite: '陪小满一起把错题弄懂。', gender: '女' },
  wechatTeacher: { ...HOME_CITY, bewrite: '退休化学教师，晚上有空。', gender: '男' },
};

const AVATARS: Partial<Record<Role, string>> = {
  pupil: 'avatar-xiaoman.webp',
  secondPupil: 'avatar-lin.webp',
  pupilWithoutMoney: 'avatar-zhou.webp',
  teacher: 'avatar-chen.webp',
  secondTeacher: 'avatar-su.webp',
  thirdTeacher: 'avatar-he.webp',
  wechatTeacher: 'avatar-gu.webp',
};

const PURSES: Partial<Record<Role, { fen: number; freeTries: number }>> = {
  pupil: { fen: 200_00, freeTries: 0 },
  secondPupil: { fen: 80_00, freeTries: 2 },
  teacher: { fen: 1286_50, freeTries: 0 },
  secondTeacher: { fen: 642_00, freeTries: 0 },
  thirdTeacher: { fen: 96_00, freeTries: 0 },
  wechatTeacher: { fen: 30_00, freeTries: 0 },
};

export function seedAccounts(): void {
  const background = seedPicture('background-hills.webp');
  for (const role of Object.keys(PEOPLE) as Role[]) {
    const { id, name, kinds } = PEOPLE[role];
    const pictures = AVATARS[role] && { avatar: seedPicture(AVATARS[role]), background };
    const isVeteran = role === 'teacher';
    const createTime = timeText(Date.now() - (isVeteran ? 400 : 150) * DAY);
    const past = PROFILES[role] && { ...PROFILES[role], createTime };
    openAccount(id, { name, kinds, ...pictures, ...past });
    const { fen = 0, freeTries = 0 } = PURSES[role] ?? {};
    wallets.update(id, { freeTries });
    bookOpeningSum(id, isVeteran ? fen - EARNED_FEN : fen, past?.createTime);
    if (isVeteran) seedEarnings(id);
  }
}
