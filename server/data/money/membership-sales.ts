import { refuse } from '../../frame/operation';
import { DAY, timeOf, timeText } from '../../frame/time';
import { MARKETPLACE, frozen, ofUser, transfer, usable, type Transfer } from './ledger';
import { cycleFrom, plans, purchases, purchasesBy, stateOf, type Plan, type Purchase } from './memberships';
import { changeQuestion, questions, type Question } from '../questions/questions';
import { openTrade, trades, type Trade, type TradeRules } from './trades';

const FREE_REFUND_TIME = 15 * DAY;
const REFUND_FEE_RATE = 0.08;
/** Rated, settled. Before that a question may still end without an answer. */
const ANSWERED_STATES = ['3', '4'];
const OPEN_STATES = ['0', '1', '2'];

type Holding = Pick<Purchase, 'userId' | 'memId'>;

/** An order's subject is its purchase. */
export const MEMBERSHIP_ORDER: TradeRules = {
  obstacle: (trade) => obstacleToSale(planOf(purchaseOf(trade))),
  booking: (trade) => ({ to: MARKETPLACE, title: `购买${planOf(purchaseOf(trade)).title}`, purpose: 'payment' }),
  onPaid: (trade) => {
    const purchase = purchaseOf(trade);
    const forerunner = paidCycles(purchase).at(-1);
    if (forerunner && purchase.renewFlag === '1') purchases.update(forerunner.id, { isRenewed: true });
    purchases.update(purchase.id, { state: '1', ...cycleFrom(nextBegin(purchase), purchase.cycleType) });
  },
};

/** The order for a cycle of a plan. A user has at most one unpaid purchase of each plan. */
export function orderMembership(holding: Holding, cycleType: string, asRenewal: boolean): Readonly<Trade> {
  const plan = planOf(holding);
  const obstacle = obstacleToSale(plan);
  if (obstacle) refuse(obstacle);
  const price = plan.prices.find((price) => price.cycleType === cycleType) ?? refuse('该套餐没有这个周期');

  const unpaid = purchasesOf(holding).find(({ state }) => state === '0');
  if (unpaid?.cycleType === cycleType) return orderOf(unpaid);
  if (unpaid) discard(unpaid);

  const renewFlag = asRenewal ? '1' : (unpaid?.renewFlag ?? '0');
  const states = paidCycles(holding).map(stateOf);
  if (asRenewal && !states.length) refuse('没有可续费的套餐');
  if (renewFlag === '0' && states.includes('1')) refuse('该套餐已生效，无需重复购买');
  const cycle = cycleFrom(nextBegin(holding), price.cycleType);
  return orderOf(purchases.add({ ...holding, ...price, ...cycle, state: '0', renewFlag }));
}

/**
 * Pays back the price, and takes from it the fee of a late refund and what the questions asked under it cost. That of an
 * open question is held for it, and so comes back if nobody answers. Each is booked, so that the log explains the sum.
 */
export function refundPurchase(purchase: Readonly<Purchase>): void {
  if (stateOf(purchase) !== '1') refuse('只有已生效的套餐可以退费');
  const owner = ofUser(purchase.userId);
  let left = purchase.priceFen;
  const title = `${planOf(purchase).title}退费`;
  transfer({ from: MARKETPLACE, to: usable(owner), fen: left, title, purpose: 'refund' });
  const take = (fen: number, details: Pick<Transfer, 'to' | 'title' | 'purpose' | 'subjectId'>): number => {
    const part = Math.min(left, fen);
    transfer({ ...details, from: usable(owner), fen: part });
    left -= part;
    return part;
  };

  take(lateFeeFen(purchase), { to: MARKETPLACE, title: '退费手续费', purpose: 'payment' });
  for (const { id, labelName, subsidyFen } of askedUnder(purchase, ANSWERED_STATES))
    take(subsidyFen, { to: MARKETPLACE, title: `${labelName}答疑（套餐内）`, purpose: 'payment', subjectId: id });
  for (const { id, labelName, subsidyFen } of askedUnder(purchase, OPEN_STATES)) {
    const held = take(subsidyFen, { to: frozen(owner), title: `${labelName}提问`, purpose: 'hold', subjectId: id });
    changeQuestion(id, { subsidyFen: subsidyFen - held });
  }
  closeGap(purchase);
  purchases.update(purchase.id, { state: '-1' });
}

export function deletePurchase(purchase: Readonly<Purchase>): void {
  if (!['-1', '-2'].includes(stateOf(purchase))) refuse('只能删除已退款或已过期的套餐');
  purchases.remove(purchase.id);
}

/** What a refund would bring back now. */
export function refundFenOf(purchase: Readonly<Purchase>): number {
  const asked = askedUnder(purchase, [...ANSWERED_STATES, ...OPEN_STATES]);
  const spent = asked.reduce((sum, { subsidyFen }) => sum + subsidyFen, lateFeeFen(purchase));
  return Math.max(0, purchase.priceFen - spent);
}

function lateFeeFen({ priceFen, cycleBegin }: Purchase): number {
  return Date.now() - timeOf(cycleBegin) > FREE_REFUND_TIME ? Math.round(priceFen * REFUND_FEE_RATE) : 0;
}

function askedUnder({ id }: Purchase, states: string[]): Readonly<Question>[] {
  return questions.filter(({ memId, state }) => memId === id && states.includes(state));
}

/** The renewals that waited for a refunded cycle move up into its place. */
function closeGap(refunded: Purchase): void {
  const cycles = paidCycles(refunded);
  const place = cycles.findIndex(({ id }) => id === refunded.id);
  const waiting = cycles.slice(place + 1);
  if (place > 0 && !waiting.length && refunded.renewFlag === '1')
    purchases.update(cycles[place - 1].id, { isRenewed: false });
  let begin = notBeforeNow(refunded.cycleBegin);
  for (const { id, cycleType } of waiting) begin = purchases.update(id, cycleFrom(begin, cycleType)).cycleEnd;
}

function purchasesOf({ userId, memId }: Holding): Readonly<Purchase>[] {
  return purchasesBy(userId).filter((purchase) => purchase.memId === memId);
}

/** Ended, running and waiting ones, in the order of their cycles. */
function paidCycles(holding: Holding): Readonly<Purchase>[] {
  return purchasesOf(holding).filter(({ state }) => state === '1');
}

function nextBegin(holding: Holding): string {
  return notBeforeNow(paidCycles(holding).at(-1)?.cycleEnd ?? '');
}

function notBeforeNow(time: string): string {
  const now = timeText();
  return time > now ? time : now;
}

function orderOf(purchase: Purchase): Readonly<Trade> {
  return findOrder(purchase) ?? openTrade('BY', purchase.userId, purchase.priceFen, purchase.id);
}

function findOrder({ id }: Purchase): Readonly<Trade> | undefined {
  return trades.find(({ kind, subjectId }) => kind === 'BY' && subjectId === id);
}

function discard(unpaid: Purchase): void {
  const order = findOrder(unpaid);
  if (order) trades.remove(order.id);
  purchases.remove(unpaid.id);
}

function obstacleToSale({ isOnSale }: Plan): string | undefined {
  return isOnSale ? undefined : '该套餐已下架';
}

function planOf({ memId }: Holding): Readonly<Plan> {
  return plans.get(memId) ?? refuse('套餐不存在');
}

function purchaseOf({ subjectId }: Trade): Readonly<Purchase> {
  return purchases.get(subjectId) ?? refuse('订单不存在');
}
