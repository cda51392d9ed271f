import { toDecimal } from '@/basics/values';
import type { Cycle } from './membership';

// All sums are yuan.

/** The most that one top-up may bring. */
export const MAX_DEPOSIT = 100_000;

/** Followed by an order's key, it is where the local server lets that order be paid without money. */
export const SIMULATED_PAYMENT_PATH = '/dev/pay/';

/** Top-up, goods order, pairing contract, membership purchase, membership renewal. */
export type FinanceOrderKind = 'CZ' | 'BG' | 'DV' | 'BY' | 'RN';

/** Names an order towards the payment apps and the payment check: its kind, then its id. */
export type TradeNumber = `${FinanceOrderKind}${string}`;

export type PayChannel = 'alipay' | 'weixin';

/** An order that waits to be paid. */
export interface FinanceOrder {
  id: string;
  amount: number;
}

/** Starts a payment in WeChat or Alipay. */
export interface PayRequest {
  out_trade_no: TradeNumber;
  /** "CZ0001" for a top-up, else the id of the goods or the contract. A membership has none. */
  product_id?: string;
  amount: number;
}

/** What WeChat needs for a payment. Some servers send `package` under the name `packageVal`. */
export interface WechatPayParameters {
  package?: string;
  packageVal?: string;
  /** Only from the local server: the address of its simulated payment. */
  payUrl?: string;
  [name: string]: unknown;
}

/** Unlike all others, this payment takes the bare id of the order. */
export interface BalancePayment {
  orderId: string;
  orderType?: 'BG';
}

export interface PaymentCheck {
  orderId: TradeNumber;
  channel: PayChannel;
}

/** A code to scan, and the trade number to check from then on. */
export interface PaymentCode {
  orderId: TradeNumber;
  codeUrl: string;
}

/** What the simulated payment says about its order. */
export interface SimulatedOrder {
  tradeNumber: TradeNumber;
  amount: number;
}

/** Tops up the user's own wallet or, with "CHL" and its code as `userId`, a channel's. */
export interface Deposit {
  amount: number;
  channel: PayChannel;
  userType?: 'CHL';
  userId?: string;
}

export interface Cashout {
  userId: string | null;
  amount: number;
  accType: 'alipay';
  accNo: string;
  accName: string;
}

/** The last week, or the last month, quarter, half year or year. */
export interface SummaryPeriod {
  kinds: null;
  cycle: 'w' | Cycle;
}

/** A user's wallet. */
export interface UserBalance {
  balance: number;
  /** The parts of the balance that can be spent, that are held back, and that are in transit. */
  usable: number;
  frozen: number;
  onway: number;
  /** The account for payouts, or empty. */
  bindingNo: string;
  bindingName: string;
  bindingType: string;
  /** Questions that may still be asked without money. */
  tryCount: number;
}

/** One booking of a wallet. Together they explain its sums. */
export interface BalanceLogEntry {
  id: string;
  title: string;
  description: string;
  /** "+" for income, anything else for an expense. */
  types: string;
  /** By how much it changed the usable money. */
  amount: number;
  /** The commission taken. */
  fee?: number;
  /** What it has brought that is still held back, or in transit. */
  frozen?: number;
  onway?: number;
  createTime: string;
}

/** Whether a sum has left a wallet, by what could be spent before and after; nothing if that can't be told. */
export function isDebited(amount: number, before?: number, after?: number): boolean | undefined {
  if (before === undefined || after === undefined) return undefined;
  if (toDecimal(after) === toDecimal(before)) return false;
  return toDecimal(after) === toDecimal(toDecimal(before) - amount) || undefined;
}

/** A sum with both its decimals. A server may send it as text. */
export function moneyText(amount: number | string): string {
  return toDecimal(amount).toFixed(2);
}
