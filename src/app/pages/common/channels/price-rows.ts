import { jsonObject, parseString } from '@/basics/values';
import type { ChannelLabelInfo } from '@/records/channel';
import type { LabelPlace, LevelPrices } from '@/records/labels';

/** Prices as they are shown and typed; empty where there is none. */
export type PriceTexts = Record<keyof LevelPrices, string>;

/** One label of a price table, with its prices per question and per minute. */
export interface PriceRow extends LabelPlace {
  piece: PriceTexts;
  time: PriceTexts;
}

/** Only the place of a record that holds more. */
export function placeOf({ labelCode, labelName, sceneCode, sceneName }: LabelPlace): LabelPlace {
  return { labelCode: parseString(labelCode), labelName, sceneCode, sceneName };
}

export function readPriceRow(row: ChannelLabelInfo): PriceRow {
  return { ...placeOf(row), piece: readPrices(row.pricePiece), time: readPrices(row.priceTime) };
}

function readPrices(text: string): PriceTexts {
  const { L1, L2, L3 } = jsonObject<Partial<LevelPrices>>(text, {});
  return { L1: parseString(L1), L2: parseString(L2), L3: parseString(L3) };
}
