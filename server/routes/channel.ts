import type { ChannelLabelInfo } from '@/records/channel';
import { placeOf } from '../data/labels';
import { priceList, type LabelPrices } from '../data/prices';
import { filter, matches } from '../frame/fields';
import type { Routes } from '../frame/operation';

export const channel: Routes = {
  'POST /velko/channel/seekPrice': ({ body }) => ({
    data: priceList(filter(body['channel']) ?? '')
      .filter(({ labelCode }) => matches(body['labelCode'], labelCode))
      .map(priceInfo),
  }),
  // Nobody can join a channel yet.
  'GET /velko/channelAsker/search': () => ({ rows: [], total: 0 }),
};

function priceInfo({ id, labelCode, pricePiece, priceTime }: LabelPrices): ChannelLabelInfo {
  return { id, ...placeOf(labelCode), pricePiece: JSON.stringify(pricePiece), priceTime: JSON.stringify(priceTime) };
}
