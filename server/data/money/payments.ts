import { refuse } from '../../frame/operation';
import { atomic } from '../../frame/store';
import { heirOf } from '../channels/channels';
import { OUTSIDE, ofUser, transfer, usable } from './ledger';
import { MEMBERSHIP_ORDER } from './membership-sales';
import { GOODS_ORDER } from '../orders/buying';
import { DEVICE_ORDER } from '../pairing/contracts';
import { tradeNumber, trades, type PayWay, type Trade, type TradeKind, type TradeRules } from './trades';

const UNKNOWN_TEXT = '订单不存在';

/** Fills the payer's wallet, or the account of the channel that is its subject. */
const TOP_UP: TradeRules = {
  obstacle: ({ subjectId }) => (subjectId && !heirOf(subjectId) ? '频道已解散' : undefined),
  booking: ({ payerId, subjectId }) => ({
    to: usable(heirOf(subjectId) ?? ofUser(payerId)),
    title: '充值（模拟）',
    purpose: 'top-up',
  }),
};

/** One entry for each kind of order. */
export const RULES: Partial<Record<TradeKind, TradeRules>> = {
  CZ: TOP_UP,
  BY: MEMBERSHIP_ORDER,
  DV: DEVICE_ORDER,
  BG: GOODS_ORDER,
};

/** The user's order with this bare id. Another's looks like none. */
export function ownTrade(userId: string, id: string): Readonly<Trade> {
  const trade = trades.get(id);
  return trade?.payerId === userId ? trade : refuse(UNKNOWN_TEXT);
}

/** The user's order with this trade number. */
export function numberedTrade(userId: string, number: string): Readonly<Trade> {
  const trade = ownTrade(userId, number.slice(2));
  return tradeNumber(trade) === number.replace(/^RN/, 'BY') ? trade : refuse(UNKNOWN_TEXT);
}

/** Why the order takes no money; nothing while it does. */
export function obstacleTo(trade: Readonly<Trade>): string | undefined {
  return trade.paidBy ? '订单已支付' : rulesOf(trade).obstacle?.(trade);
}

export function requirePayable(trade: Readonly<Trade>): void {
  const obstacle = obstacleTo(trade);
  if (obstacle) refuse(obstacle);
}

/** Moves the money and lets the order take effect, all or nothing. */
export function payTrade(trade: Readonly<Trade>, way: PayWay): void {
  requirePayable(trade);
  const rules = rulesOf(trade);
  const from = way === 'balance' ? usable(ofUser(trade.payerId)) : OUTSIDE;
  atomic(() => {
    transfer({ ...rules.booking(trade), from, fen: trade.fen, subjectId: trade.id });
    const paid = trades.update(trade.id, { paidBy: way });
    rules.onPaid?.(paid);
  });
}

function rulesOf({ kind }: Readonly<Trade>): TradeRules {
  return RULES[kind] ?? refuse(UNKNOWN_TEXT);
}
