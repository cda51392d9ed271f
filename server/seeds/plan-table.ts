import type { Cycle } from '@/records/membership';
import { LABELS } from './catalogue';

export interface SeededPlan {
  id: string;
  title: string;
  labels: { labelCode: string }[];
  level: string;
  slots: number;
  /** In yuan: the price to pay, then the list price. */
  prices: Partial<Record<Cycle, [number, number]>>;
  isOffSale?: true;
}

const { maths, physics, english, chinese, seniorMaths, seniorPhysics, primaryMaths, universityEnglish } = LABELS;

// prettier-ignore
/** The seeded plans. Other seeds and the tests name them through this table. */
export const PLANS = {
  /** The first pupil holds it. */
  english: { id: '1', title: '初中英语答疑套餐', labels: [english], level: '3', slots: 3, prices: { m: [88, 128], s: [228, 384], h: [368, 598], y: [598, 898] } },
  /** Nobody holds it. */
  science: { id: '2', title: '初中理科畅问', labels: [maths, physics], level: '1', slots: 2, prices: { m: [60, 90], s: [168, 270] } },
  /** The second pupil has not paid for it yet. */
  seniorScience: { id: '3', title: '高中理科精讲', labels: [seniorMaths, seniorPhysics], level: '2', slots: 2, prices: { m: [78, 120], s: [218, 360], y: [768, 1440] } },
  /** Hers has expired. */
  university: { id: '4', title: '大学英语随身问', labels: [universityEnglish], level: '2', slots: 1, prices: { m: [45, 68], h: [238, 408] } },
  /** Hers was refunded. */
  summer: { id: '5', title: '暑期语数衔接', labels: [chinese, maths], level: '2', slots: 2, prices: { m: [69, 99] }, isOffSale: true },
  primary: { id: '6', title: '小学数学伴学', labels: [primaryMaths], level: '1', slots: 1, prices: { m: [39, 60], y: [368, 720] } },
  unpriced: { id: '7', title: '中考物理冲刺', labels: [physics], level: '3', slots: 1, prices: {} },
} satisfies Record<string, SeededPlan>;
