import { randomBytes } from 'node:crypto';
import type { FinanceOrder, FinanceOrderKind, PayChannel, TradeNumber } from '@/records/finance';
import { onDeadline } from '../../frame/deadlines';
import { Kind, type Stored } from '../../frame/store';
import { DAY, timeOf } from '../../frame/time';
import type { Transfer } from './ledger';

/** A renewal ("RN") is an order of the kind "BY". */
export type TradeKind = Exclude<FinanceOrderKind, 'RN'>;

export type PayWay = 'balance' | PayChannel;

/** An order as far as its payment goes. It is paid once, by `payTrade`. */
export interface Trade extends Stored {
  kind: TradeKind;
  payerId: string;
  fen: number;
  /** What it is for, in its kind's own terms: a channel, a purchase, a contract. */
  subjectId: string;
  /** Names it in the address of its simulated payment. */
  key: string;
  /** The payment app that it was last handed to. */
  channel?: PayChannel;
  paidBy?: PayWay;
}

/** All that one kind of order says about its payment. The kinds are listed in `payments.ts`. */
export interface TradeRules {
  /** Why an unpaid order can't be paid any more; nothing while it can. */
  obstacle?(trade: Readonly<Trade>): string | undefined;
  /** Where the money goes, and what the logs call it. */
  booking(trade: Readonly<Trade>): Pick<Transfer, 'to' | 'title' | 'purpose' | 'feeFen'>;
  /** What happens once it is paid. A refusal here takes the payment back. */
  onPaid?(trade: Readonly<Trade>): void;
}

/** Nobody comes back to a payment page after so long. */
const TOP_UP_LIFETIME = DAY;

const isOpenTopUp = ({ kind, paidBy }: Readonly<Trade>) => kind === 'CZ' && !paidBy;

export const trades = new Kind<Trade>('trade', {
  owners: ['payerId'],
  sequence: 'order',
  isClosed: (trade) => !isOpenTopUp(trade),
});

// All other orders are records of their own, which say when they lapse.
onDeadline(
  trades,
  (trade) => (isOpenTopUp(trade) ? timeOf(trade.createTime) + TOP_UP_LIFETIME : undefined),
  ({ id }) => trades.remove(id),
);

/** A record that is itself the order, as for goods, takes the trade's id. */
export function openTrade(
  kind: TradeKind,
  payerId: string,
  fen: number,
  subjectId = '',
  seeded: Partial<Trade> = {},
): Readonly<Trade> {
  return trades.add({ kind, payerId, fen, subjectId, key: randomBytes(18).toString('base64url'), ...seeded });
}

export function tradeNumber({ kind, id }: Readonly<Trade>): TradeNumber {
  return `${kind}${id}`;
}

export function financeOrder({ id, fen }: Readonly<Trade>): FinanceOrder {
  return { id, amount: fen / 100 };
}
