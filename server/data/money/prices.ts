import type { LevelPrices } from '@/records/labels';
import { refuse } from '../../frame/operation';
import { Kind, type Stored } from '../../frame/store';
import { FREE_PRICES, labels, requireLabel } from '../labels';

/** What a label costs in a channel, in yuan per question and per minute. */
export interface LabelPrices extends Stored {
  channelCode: string;
  labelCode: string;
  pricePiece: LevelPrices;
  priceTime: LevelPrices;
}

/** What decides the price of a question. The empty `channelCode` is the default channel. */
export interface PricedQuestion {
  channelCode: string;
  labelCode: string;
  /** The answerer level, 1 to 3. */
  level: number;
  /** "1" is charged by the minute, "0" by the question. */
  batch: '0' | '1';
}

export const channelPrices = new Kind<LabelPrices>('channelPrice');

/** A channel's own prices, or the labels' standard ones for the default channel. A charity label is free in all. */
export function priceList(channelCode: string): LabelPrices[] {
  const rows = channelCode
    ? channelPrices.filter((row) => row.channelCode === channelCode)
    : labels.all().map((label) => ({ ...label, channelCode, labelCode: label.id }));
  return rows.map((row) => (requireLabel(row.labelCode).isCharity ? { ...row, ...FREE_PRICES } : row));
}

/** Yuan per question or per minute. What the tables don't price is refused, never given away. */
export function priceOf({ channelCode, labelCode, level, batch }: PricedQuestion): number {
  const row =
    priceList(channelCode).findLast((row) => row.labelCode === labelCode) ?? refuse('该频道没有这个标签的价格');
  const { L1, L2, L3 } = batch === '1' ? row.priceTime : row.pricePiece;
  return [L1, L2, L3][level - 1] ?? refuse('答主级别不正确');
}
