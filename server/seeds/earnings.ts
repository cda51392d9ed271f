import { MARKETPLACE, ofUser, transfer, usable } from '../data/money/ledger';
import { DAY, HOUR, timeText } from '../frame/time';

/** Oldest first, and none on the edge of a week, month, quarter or half year. */
// prettier-ignore
const DAYS_AGO = [350, 322, 295, 268, 240, 214, 196, 170, 151, 133, 117, 101, 84, 72, 60, 49, 40, 26, 21, 16, 12, 9, 5, 3, 1, 0];
const PRICES_YUAN = [36, 12, 48, 20, 30, 15, 60];
const TITLES = ['实时答疑收入', '视频讲解收入', '课程销售收入'];

const EARNINGS = DAYS_AGO.map((days, index) => {
  const fen = PRICES_YUAN[index % PRICES_YUAN.length] * 100;
  return { age: days * DAY + 2 * HOUR, title: TITLES[index % TITLES.length], fen, feeFen: fen / 10 };
});

/** What `seedEarnings` brings in. */
export const EARNED_FEN = EARNINGS.reduce((sum, { fen, feeFen }) => sum + fen - feeFen, 0);

/** A year of a teacher's work: more than a page of his money log. */
export function seedEarnings(userId: string): void {
  const to = usable(ofUser(userId));
  for (const { age, ...earning } of EARNINGS)
    transfer({ ...earning, from: MARKETPLACE, to, purpose: 'earning', createTime: timeText(Date.now() - age) });
}
