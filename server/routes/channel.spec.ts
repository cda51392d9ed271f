import { beforeEach, describe, expect, it } from 'vitest';
import type { Data, Page } from '@/records/api-response';
import type { ChannelInfo, ChannelLabelInfo } from '@/records/channel';
import { parsePrice } from '@/records/price-quote';
import { contest, dissolution, edit, evening, geometry, infoOf, priceCfg } from '../data/channels/testing';
import { searchMembers } from '../data/channels/testing';
import { channelPrices, priceOf, type PricedQuestion } from '../data/money/prices';
import { chen, he, otherPupil, pupil } from '../data/questions/testing';
import { Refused } from '../frame/operation';
import { LABELS } from '../seeds/catalogue';
import { PEOPLE } from '../seeds/people';
import { call, useSeededServer } from '../testing';

useSeededServer();

const CHANNEL = '900';
const { maths, physics, english, calculus, charity } = LABELS;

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

describe('saving', () => {
  const FORM = { name: '错题小组', resume: '一起改错', askerQuota: 2, answererQuota: 1 };
  const RULES = { verifyFlag: '11', visibleType: '1', payType: '0', priceListCfg: priceCfg([maths.labelCode]) };
  const save = (userId: string, changes: object = {}) =>
    call<Data<string>>(userId, 'POST /velko/channel/save', { ...FORM, ...RULES, ...changes });

  it('gives the caller a channel with what the form edits, and with nothing else', async () => {
    const claimed = { userId: chen, askerCount: 9, balance: 500, details: '<p>x</p>', state: '0', sceneName: '无' };
    const priceListCfg = priceCfg([calculus.labelCode, maths.labelCode], 0.07);
    const { data: id } = await save(otherPupil, { ...claimed, priceListCfg });
    expect(await infoOf(id)).toMatchObject({
      ...FORM,
      ...{ id: expect.stringMatching(/^\d+$/), userId: otherPupil, askerCount: 0, balance: 0, details: '', state: '2' },
      ...{ sceneName: calculus.sceneName, labelNames: '高等数学,数学' },
    });
    expect(priceOf({ channelCode: id, labelCode: maths.labelCode, level: 1, batch: '0' })).toBe(0.07);
  });

  it.each<object>([
    { name: ' ' },
    { name: '长'.repeat(21) },
    { name: '陈老师几何班' },
    { resume: null },
    { resume: '长'.repeat(51) },
    { askerQuota: -1 },
    { answererQuota: 1.5 },
    { answererQuota: null },
    ...['[]', '{', '[null]', priceCfg(['0']), priceCfg(['101', '101'])].map((priceListCfg) => ({ priceListCfg })),
    ...[null, '', -1, 0.001].map((price) => ({ priceListCfg: priceCfg(['101'], price) })),
    { id: evening },
    { id: '7' },
  ])('refuses %j', async (changes) => {
    const { code, msg } = await save(chen, changes);
    expect([code, msg]).toEqual([500, expect.stringMatching(/^(?!服务器出错了)\p{Script=Han}/u)]);
  });

  it('replaces the prices, keeps the description, and drops a label with its answerers', async () => {
    const { details } = await infoOf(geometry);
    await edit(geometry, priceCfg([physics.labelCode, english.labelCode]), { details: '' });
    expect(await infoOf(geometry)).toMatchObject({ details, labelNames: '物理,英语', askerCount: 1, answererCount: 0 });
    expect((await searchMembers(chen, 'Answerer', { channelCode: geometry })).rows).toMatchObject([physics]);
  });
});

describe('finding', () => {
  const found = async (query: object) =>
    (await call<Page<ChannelInfo>>(pupil, 'GET /velko/channel/search', query)).rows.map(({ id }) => id);

  it.each([
    [maths.labelCode, '', [geometry, evening]],
    [physics.labelCode, '', [geometry]],
    [maths.labelCode, '自习', [evening]],
    [maths.labelCode, 'C', []],
    [maths.labelCode, geometry, [geometry]],
    [maths.labelCode, '竞赛', []],
    [maths.labelCode, contest.slice(0, -1), []],
    [maths.labelCode, ` C${contest}`, [contest]],
    [english.labelCode, contest, []],
  ])('under %s by %j', async (labelCode, searchKey, ids) => expect(await found({ labelCode, searchKey })).toEqual(ids));

  it('lists an owner’s channels by any of several labels, and none that is dissolved', async () => {
    const idsOf = async (route: 'searchOwn' | 'searchWithIds', body: object) =>
      (await call<Data<ChannelInfo[]>>(he, `POST /velko/channel/${route}`, body)).data.map(({ id }) => id);
    expect(await idsOf('searchOwn', { labelCode: `,${english.labelCode},${physics.labelCode}` })).toEqual([contest]);
    expect(await idsOf('searchOwn', { labelCode: english.labelCode })).toEqual([]);
    await dissolution(he, contest);
    expect([await idsOf('searchOwn', {}), await found({ searchKey: contest })]).toEqual([[], []]);
    expect(await idsOf('searchWithIds', { ids: [contest, evening, evening].join() })).toEqual([evening]);
  });
});
