import { describe, expect, it } from 'vitest';
import { parsePrice, type PriceQuery } from './price-quote';

const QUESTION: PriceQuery = { channel: '12', labelCode: '34', level: '2', batch: '0' };
const ROW = { id: '7', labelCode: '34', pricePiece: '{"L1":20,"L2":25}', priceTime: '{"L1":1,"L2":1.5}' };

describe('parsePrice', () => {
  it.each<[string, object[], Partial<PriceQuery>, number, string]>([
    ['by the question', [ROW], {}, 25, '25元/每题'],
    ['by the minute', [ROW], { batch: '1' }, 1.5, '1.5元/每分钟'],
    ['a level from the slider', [ROW], { level: 1 }, 20, '20元/每题'],
    ["the default channel, by the row's id", [ROW], { channel: '', labelCode: '7' }, 25, '25元/每题'],
    ["not the default channel by the row's label", [ROW], { channel: '' }, 0, ''],
    ["not another channel by the row's id", [ROW], { labelCode: '7' }, 0, ''],
    ['the later of two rows', [ROW, { ...ROW, pricePiece: '{"L2":9}' }], {}, 9, '9元/每题'],
    ['`price` for an empty `pricePiece`', [{ ...ROW, pricePiece: '', price: '{"L2":3}' }], {}, 3, '3元/每题'],
    ['a price written as text', [{ ...ROW, pricePiece: '{"L2":"2.50"}' }], {}, 2.5, '2.50元/每题'],
    ['a price of nothing', [{ ...ROW, pricePiece: '{"L2":0}' }], {}, 0, '0元/每题'],
    ['a level without a price', [ROW], { level: '3' }, 0, ''],
    ['a way of charging without prices', [{ ...ROW, priceTime: '' }], { batch: '1' }, 0, ''],
    ['whatever the other way of charging holds', [{ ...ROW, priceTime: '{L1' }], {}, 25, '25元/每题'],
  ])('quotes %s', (_, rows, query, price, desc) => {
    expect(parsePrice(rows, { ...QUESTION, ...query })).toEqual({ failed: false, price, desc });
  });

  it.each(['{L2:25}', '25', 'null', '[25]', '{"L2":"面议"}', '{"L2":-5}'])(
    'does not take %s for free',
    (pricePiece) => {
      expect(parsePrice([{ labelCode: '34', pricePiece }], QUESTION)).toEqual({
        failed: true,
        msg: expect.any(String),
      });
    },
  );
});
