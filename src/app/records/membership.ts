import { jsonList, nameOf, type Maybe } from '@/basics/values';
import type { Data } from './api-response';

/** Month, quarter, half year, year. */
export type Cycle = 'm' | 's' | 'h' | 'y';

/** Awaiting payment, in force, refunded, expired. */
export type MemberState = '0' | '1' | '-1' | '-2';

/** A plan that can be bought. */
export interface MembershipInfo {
  id: string;
  title: string;
  content: string;
  /** How many answerers a holder may sign, and of which level. */
  answererNum: number;
  answererLevel: string;
  /** The covered labels, ready to show. */
  labelNames: string;
  /** A JSON list of `MembershipPrice`. */
  priceJson?: string;
  /** "0" while it is on sale. */
  state: string;
}

/** One cycle of a plan, with its list price `price1` and the price to pay `price2`. */
export interface MembershipPrice {
  cycle: Cycle;
  price1: number;
  price2: number;
}

/** A label as a plan's detail names it; `id` is the label code. */
export interface PlanLabel {
  id: string;
  name: string;
  sceneName: string;
}

/** A plan with the labels that it covers. A deleted one has neither. */
export type PlanDetail = Data<Maybe<MembershipInfo>> & { labels?: PlanLabel[] };

/** Says that the plan `memId` covers a label. */
export interface MembershipLabel {
  memId: string;
  /** The label code. */
  labelId: string;
}

/** A user's purchase of the plan `memId`. */
export interface MemberInfo {
  id: string;
  memId: string;
  memTitle: string;
  state: MemberState;
  /** A first purchase, a renewal, one that has been renewed. */
  renewFlag: '0' | '1' | '2';
  cycleType: Cycle;
  cycleBegin: string;
  cycleEnd: string;
  price: number;
  /** The list price. */
  initialPrice: number;
  /** What a refund would bring back now. */
  refundable?: number;
  answererLevel: string;
  /** How many answerers the holder may sign. */
  answererNum: number;
  /** How many are signed. */
  answererNum2: number;
}

export interface MemberPurchase extends Pick<
  MemberInfo,
  'memId' | 'memTitle' | 'cycleType' | 'price' | 'initialPrice' | 'answererNum'
> {
  renewFlag: '0' | '1';
}

export interface MembershipSearch {
  /** Label codes joined by commas. */
  ids: string;
  answererLevel: string | null;
  answererNum: null;
  title: null;
  orderByColumn: 'title';
  isAsc: 'asc';
}

export const CYCLE_MONTHS: Record<Cycle, number> = { m: 1, s: 3, h: 6, y: 12 };

const STATE_NAMES: Record<MemberState, string> = { '0': '待支付', '1': '已生效', '-1': '已退款', '-2': '已过期' };
const PLAN_CYCLE_NAMES: Record<Cycle, string> = { m: '包月', s: '包季', h: '包半年', y: '包年' };
const PURCHASE_CYCLE_NAMES: Record<Cycle, string> = { m: '月卡', s: '季卡', h: '半年', y: '年卡' };

export function purchaseStateName(state: Maybe<string>): string {
  return nameOf(STATE_NAMES, state, STATE_NAMES['0']);
}

/** A cycle as a plan's price names it. */
export function planCycleName(cycle: Maybe<string>): string {
  return nameOf(PLAN_CYCLE_NAMES, cycle, '其它');
}

/** A cycle as a purchase names it. */
export function purchaseCycleName(cycle: Maybe<string>): string {
  return nameOf(PURCHASE_CYCLE_NAMES, cycle, '特殊');
}

/** A plan's cycles in the order in which they are shown. */
export function planPrices(plan: Pick<MembershipInfo, 'priceJson'>): MembershipPrice[] {
  return jsonList(plan.priceJson);
}
