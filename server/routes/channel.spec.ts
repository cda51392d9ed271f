import { beforeEach, describe, expect, it } from 'vitest';
import type { Data } from '@/records/api-response';
import type { ChannelLabelInfo } from '@/records/channel';
import { parsePrice } from '@/records/price-quote';
import { channelPrices, priceOf, type PricedQuestion } from '../data/prices';
import { Refused } from '../frame/operation';
import { LABELS } from '../seeds/catalogue';
import { PEOPLE } from '../seeds/people';
import { call, useSeededServer } from '../testing';

useSeededServer();

const CHANNEL = '900';
const { maths, calculus, charity } = LABELS;

const seekPrice = async (body: object) =>
  (await call<Data<ChannelLabelInfo[]>>(PEOPLE.pupil.id, 'POST /velko/channel/seekPrice', body)).data;

describe('prices', () => {
  beforeEach(() => {
    const prices = { pricePiece: { L1: 20, L2: 25, L3: 30 }, priceTime: { L1: 3, L2: 3.5, L3: 4 } };
    for (const { labelCode } of [maths, charity]) channelPrices.add({ channelCode: CHANNEL, labelCode, ...prices });
  });

  it.each<[PricedQuestion, number]>([
    [{ channelCode: '', labelCode: maths.labelCode, level: 1, batch: '0' }, 2],
    [{ channelCode: '', labelCode: maths.labelCode, level: 2, batch: '1' }, 1.5],
    [{ channelCode: '', labelCode: calculus.labelCode, level: 3, batch: '0' }, 12],
    [{ channelCode: '', labelCode: charity.labelCode, level: 3, batch: '1' }, 0],
    [{ channelCode: CHANNEL, labelCode: maths.labelCode, level: 2, batch: '0' }, 25],
    [{ channelCode: CHANNEL, labelCode: maths.labelCode, level: 3, batch: '1' }, 4],
    [{ channelCode: CHANNEL, labelCode: charity.labelCode, level: 1, batch: '0' }, 0],
  ])('the app quotes %j as the server charges it: %d', async (question, price) => {
    const query = { ...question, channel: question.channelCode };
    expect(parsePrice(await seekPrice(query), query)).toMatchObject({ price, desc: expect.stringContaining('元') });
    expect(priceOf(question)).toBe(price);
  });

  it.each([{ channelCode: '901' }, { labelCode: calculus.labelCode }, { level: 0 }, { level: 4 }])(
    'a question with %j has no price and is refused',
    (change) => {
      const question: PricedQuestion = { channelCode: CHANNEL, labelCode: maths.labelCode, level: 1, batch: '0' };
      expect(() => priceOf({ ...question, ...change })).toThrow(Refused);
    },
  );

  it("lists all of a channel's labels when none is named", async () => {
    expect(await seekPrice({ channel: CHANNEL })).toMatchObject([maths, charity]);
  });
});
