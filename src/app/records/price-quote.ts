import type { ChannelLabelInfo } from './channel';
import { isEmpty, jsonObject } from '@/basics/values';

const UNREADABLE_TEXT = '价格数据异常，请稍后再试';

/** Whose prices are wanted. The empty `channel` is the default one. */
export interface PriceListQuery {
  channel: string;
  sceneCode?: string;
  labelCode?: string;
}

/** The question to be priced. */
export interface PriceQuery extends PriceListQuery {
  labelCode: string;
  /** The answerer's level, 1 to 3. */
  level: string | number;
  /** "1" is charged by the minute, anything else by the question. */
  batch: string;
}

/** A price in yuan with its words. A failed quote has no price, so that none can be stored or sent. */
export type PriceQuote = { failed: false; price: number; desc: string } | { failed: true; msg: string };

const UNPRICED: PriceQuote = { failed: false, price: 0, desc: '' };

/** The quote that a price list gives. Of several rows for the label, the last one counts. */
export function parsePrice(rows: readonly Partial<ChannelLabelInfo>[], query: PriceQuery): PriceQuote {
  const row = rows.findLast(({ id, labelCode }) => (query.channel ? labelCode : id) === query.labelCode);
  const isTimed = query.batch === '1';
  const text = isTimed ? row?.priceTime : row?.pricePiece || row?.price;
  if (!text) return UNPRICED;

  const prices = jsonObject<Record<string, unknown>, null>(text, null);
  const price = prices?.[`L${query.level}`];
  if (prices && isEmpty(price)) return UNPRICED;
  if (!/^\d+(\.\d+)?$/.test(String(price))) return { failed: true, msg: UNREADABLE_TEXT };
  return { failed: false, price: Number(price), desc: `${price}${isTimed ? '元/每分钟' : '元/每题'}` };
}
