import { describe, expect, it } from 'vitest';
import type { GoodsMark, GoodsSku, GoodsStaff } from '@/records/goods';
import { GONE_TEXT, allGoods } from '../data/goods/goods';
import { demands, demandsOf, noteOldFilms } from '../data/goods/demands';
import { staffOf } from '../data/goods/staff';
import { DRAFT, OK, listedIds, paidFor, publish, seek, send } from '../data/goods/testing';
import { answerers, newAnswerer } from '../data/identities';
import { bar, chen, he, online, otherPupil, pass, poor, pupil, su } from '../data/questions/testing';
import { useStillClock, watchPurse } from '../data/questions/testing';
import { rosterEntries } from '../data/rosters';
import { SECOND } from '../frame/time';
import { LABELS } from '../seeds/catalogue';
import { GOODS, SKUS } from '../seeds/goods-table';
import { PEOPLE } from '../seeds/people';
import { call, setUsableFen, smsCodeFor, useSeededServer } from '../testing';

useSeededServer();
useStillClock();

const { service, product, free, returned } = GOODS;
const NOT_OWN = '只能修改自己发布的商品';
const UNPRICED = '该商品没有设置此项价格';
const SKU = { spuId: product.id, name: '替换内芯', url: 'https://files.test/a.jpg', price: 9.9 };

describe('publishing', () => {
  it('takes what a teacher may write and nothing else, and lists it once its review is over', async () => {
    const docs = JSON.stringify([{ url: 'https://files.test/a.pdf', name: '练习.pdf', size: 12 }]);
    const written = { kinds: 'P', logo: 'https://files.test/a,https://files.test/b', docs, priceOne: 19.9 };
    const id = await publish(chen, {
      ...written,
      priceTime: null,
      state: '1',
      ownerId: su,
      goodjob: 9,
      resume: '热卖',
    });
    const { data } = await seek(chen, id);
    expect(data).toMatchObject({ ...DRAFT, ...written, state: '0', ownerId: chen, goodjob: 0, resume: '' });
    expect([data.priceTime, data.labelName, data.ownerName]).toEqual([undefined, '数学', '陈老师']);
    expect(await listedIds(chen, 'my')).toContain(id);

    pass(4 * SECOND);
    expect(await listedIds(pupil, 'discover')).not.toContain(id);
    pass(SECOND);
    expect((await listedIds(pupil, 'discover'))[0]).toBe(id);
  });

  it.each([
    [{ labelCode: LABELS.english.labelCode }, '请先通过此项审核'],
    [{ labelCode: '' }, '请先通过此项审核'],
    [{ title: ' ' }, '请输入商品标题'],
    [{ priceOne: -1 }, '价格不能为负数，最多两位小数'],
    [{ priceFixed: 0.015 }, '价格不能为负数，最多两位小数'],
    [{ videoUrl: 'javascript:alert(1)' }, '文件地址不正确'],
    [{ docs: '[{"url":"javascript:alert(1)","name":"a.pdf"}]' }, '文件地址不正确'],
    [{ logo: Array(7).fill('https://files.test/a').join() }, '最多只能上传6张图片'],
  ])('refuses %o', async (body, msg) => {
    expect((await send(chen, 'save', { ...DRAFT, ...body })).msg).toBe(msg);
  });

  it.each([
    [service, '1'],
    [returned, '0'],
  ])(
    'keeps counters and the rest of a changed goods, and its state unless it was returned: %o',
    async (goods, state) => {
      const { data: before } = await seek(chen, goods.id);
      await send(chen, 'save', { ...before, title: '改过的', priceOne: '' });
      const after = { ...before, title: '改过的', priceOne: undefined };
      expect((await seek(chen, goods.id)).data).toEqual({ ...after, state });
      pass(10 * SECOND);
      expect((await seek(chen, goods.id)).data).toEqual({ ...after, state: '1' });
    },
  );

  it.each([
    ['a service of a product', product, 'S'],
    ['a product of a service', service, 'P'],
  ])('never makes %s', async (_, { id }, kinds) => {
    const { data: before } = await seek(chen, id);
    expect((await send(chen, 'save', { ...before, kinds })).msg).toBe('服务与商品不能互相更改');
    expect((await seek(chen, id)).data).toEqual(before);
  });

  it('lets nobody but the owner change a goods, not even its staff with a goods of their own', async () => {
    const own = GOODS.withoutVideo.id;
    const attempts: [string, object][] = [
      ['save', { ...DRAFT, id: product.id }],
      ['delete', { id: product.id }],
      ['saveSku', SKU],
      ['saveSku', { ...SKU, id: SKUS.notebook.id, spuId: own }],
      ['removeSku', { id: SKUS.notebook.id, goodsId: own }],
      ['addStaff', { goodsId: product.id, userId: su }],
      ['removeStaff', { id: staffOf(product.id)[0].id, goodsId: own }],
    ];
    for (const [operation, body] of attempts) expect((await send(he, operation, body)).msg, operation).toBe(NOT_OWN);
  });
});

it('keeps a product’s sale items, each with a stock or without a limit', async () => {
  const load = async () => (await send<GoodsSku[]>(pupil, 'loadSku', { spuId: product.id })).data;
  const { data: id } = await send<string>(chen, 'saveSku', { ...SKU, stock: 0 });
  expect((await load())[2]).toMatchObject({ ...SKU, id, stock: 0 });
  await send(chen, 'saveSku', { ...SKU, id, stock: null });
  expect((await load())[2]).not.toHaveProperty('stock');
  for (const wrong of [{ price: -1 }, { price: 1.001 }, { stock: -1 }, { stock: 1.5 }, { name: '' }])
    expect((await send(chen, 'saveSku', { ...SKU, ...wrong })).code).toBe(500);
  await send(chen, 'removeSku', { id });
  expect((await load()).map(({ price }) => price)).toEqual([19.9, 45]);
});

it('adds a staff member once, with the face of the account, and tells who of the staff is online', async () => {
  const goodsId = service.id;
  const names = async (operation: string) =>
    (await send<GoodsStaff[] | null>(pupil, operation, { goodsId })).data?.map(({ userName }) => userName);
  const add = (userId: string) => send<string>(chen, 'addStaff', { goodsId, userId, userName: '冒名' });
  const [{ data: id }] = await Promise.all([add(su), add(su)]);
  expect([(await add(chen)).code, (await add('13900000000')).code]).toEqual([500, 500]);
  expect([await names('loadStaff'), await names('seekStaffOnline')]).toEqual([['何老师', '苏老师'], undefined]);
  [chen, su].forEach(online);
  expect(await names('seekStaffOnline')).toEqual(['苏老师']);
  await send(chen, 'removeStaff', { id, goodsId });
  expect(await names('loadStaff')).toEqual(['何老师']);
});

it('loses a staff member at once who blocks the owner, and for good', async () => {
  const [goodsId, entry] = [service.id, bar(he, chen)];
  const add = async () => (await send(chen, 'addStaff', { goodsId, userId: he })).code;
  const count = () => staffOf(goodsId).length;
  expect([count(), await add()]).toEqual([0, 500]);
  pass(0);
  rosterEntries.remove(entry.id);
  expect([count(), await add(), count()]).toEqual([0, 200, 1]);
});

describe('paying', () => {
  it.each([
    ['payPlay', 'PLAY', 600],
    ['payFixed', 'FIXED', 9800],
  ])('by %s moves the stored price to the owner once, however often it is sent', async (operation, kinds, fen) => {
    const [buyer, owner] = [watchPurse(pupil), watchPurse(chen)];
    const pay = () => send(pupil, operation, { id: service.id, price: 0.01 });
    expect((await Promise.all([pay(), pay(), pay()])).map(({ msg }) => msg)).toEqual([OK, OK, OK]);
    expect([buyer()[0], owner()[0]]).toEqual([-fen, fen]);
    expect([await paidFor(pupil, service.id), await paidFor(otherPupil, service.id)]).toEqual([[kinds], []]);
  });

  it.each(['payPlay', 'payFixed'])(
    'by %s takes nothing at another price than the buyer has seen',
    async (operation) => {
      const change = watchPurse(pupil);
      const { msg } = await send(pupil, operation, { id: service.id, agreedPrice: 5 });
      expect([msg, change()]).toEqual(['商品价格已变化，请重新打开商品', [0, 0, 0]]);
    },
  );

  it('is refused without the money, the price, the video or the audit', async () => {
    const ofReturned = await publish(chen, { priceFixed: 1 });
    allGoods.update(ofReturned, { state: '-1' });
    const refusals: [string, string, string, string][] = [
      [poor, 'payPlay', service.id, '余额不足'],
      [pupil, 'payFixed', free.id, UNPRICED],
      [pupil, 'payPlay', await publish(chen, { pricePlay: 6 }), UNPRICED],
      [pupil, 'payFixed', await publish(chen, { kinds: 'P', priceFixed: 6 }), UNPRICED],
      [pupil, 'payFixed', ofReturned, '商品未通过审核'],
    ];
    for (const [userId, operation, id, msg] of refusals)
      expect([(await send(userId, operation, { id })).msg, await paidFor(userId, id)]).toEqual([msg, []]);
  });
});

it.each([
  ['goodjob', 'loadGoodjob', 'myGoodjob', 'goodjob'],
  ['favorite', 'loadFavorite', 'myFavorites', 'favorites'],
] as const)('counts a %s once, and lists the latest first', async (operation, load, listName, counter) => {
  const { id: goodsId } = GOODS.withoutPicture;
  const before = (await seek(pupil, goodsId)).data;
  const mark = (kinds: string) => send(pupil, operation, { goodsId, kinds });
  const marked = async (userId: string) =>
    (await send<GoodsMark[]>(userId, load, { goodsId: `${service.id},${goodsId}` })).data.map((row) => row.goodsId);

  await Promise.all([mark('ADD'), mark('ADD')]);
  expect((await seek(pupil, goodsId)).data).toEqual({ ...before, [counter]: before[counter] + 1 });
  expect([await marked(pupil), await marked(otherPupil)]).toEqual([[goodsId], []]);
  expect((await listedIds(pupil, listName))[0]).toBe(goodsId);

  await Promise.all([mark('DEL'), mark('DEL')]);
  expect([(await seek(pupil, goodsId)).data, await marked(pupil)]).toEqual([before, []]);
});

it('counts every share', async () => {
  const goodsId = await publish(chen);
  for (const userId of [pupil, pupil]) await send(userId, 'addShare', { goodsId });
  expect((await seek(pupil, goodsId)).data.share).toBe(2);
});

it('takes a deleted goods off sale and off all lists but the marks of its buyers, and shows it to its owner, staff and buyers alone', async () => {
  const { id } = service;
  await send(pupil, 'payPlay', { id });
  for (const operation of ['goodjob', 'favorite']) await send(pupil, operation, { goodsId: id, kinds: 'ADD' });
  const isListed = () =>
    Promise.all(
      ['my', 'myGoodjob', 'myFavorites', 'discover', 'follow', 'locality', 'search'].map(async (name) =>
        (await listedIds(name === 'my' ? chen : pupil, name)).includes(id),
      ),
    );
  expect(await isListed()).not.toContain(false);
  await send(chen, 'delete', { id });
  expect(await isListed()).toEqual([false, true, true, false, false, false, false]);

  const answers = await Promise.all([chen, he, pupil, otherPupil].map((userId) => seek(userId, id)));
  expect(answers.map(({ msg }) => msg)).toEqual([OK, OK, OK, GONE_TEXT]);
  expect((await send(pupil, 'payFixed', { id })).msg).toBe(GONE_TEXT);
  expect((await send(chen, 'save', { ...DRAFT, id })).msg).toBe(GONE_TEXT);
});

it('leaves a film that its owner takes out with those who have paid for it, and with nobody else', async () => {
  const { data: goods } = await seek(chen, service.id);
  setUsableFen(otherPupil, 98_00);
  await send(otherPupil, 'payFixed', { id: goods.id });
  // He would take it for one that is still there, and publish it again.
  for (const userId of [pupil, he, chen]) await send(userId, 'payPlay', { id: goods.id });
  // As an older data folder has it.
  demands.update(demandsOf(he, goods.id)[0].id, { videoUrl: undefined });
  noteOldFilms();
  const filmsAfter = async (videoUrl: string) => {
    await send(chen, 'save', { ...goods, videoUrl });
    const answers = await Promise.all([pupil, he, otherPupil, poor, chen].map((userId) => seek(userId, goods.id)));
    return answers.map(({ data }) => data.videoUrl);
  };
  const other = 'https://files.test/other.mp4';
  expect(await filmsAfter(other)).toEqual(Array(5).fill(other));
  expect(await filmsAfter('')).toEqual([goods.videoUrl, goods.videoUrl, '', '', '']);
});

it('keeps a deleted product in the marks of who has ordered it', async () => {
  for (const userId of [pupil, otherPupil]) await send(userId, 'favorite', { goodsId: product.id, kinds: 'ADD' });
  await send(chen, 'delete', { id: product.id });
  const isListed = async (userId: string) => (await listedIds(userId, 'myFavorites')).includes(product.id);
  expect([await isListed(pupil), await isListed(otherPupil)]).toEqual([true, false]);
});

describe('a teacher with a goods, a purchase, a like and a place among the staff', () => {
  const gu = PEOPLE.wechatTeacher.id;
  const bind = (mobile: string) => call(gu, 'POST /velko/user/bindingMobile', { mobile, code: smsCodeFor(mobile) });

  async function settleIn(): Promise<string> {
    answerers.add({ ...newAnswerer(gu, DRAFT.labelCode), state: '2', level: 1 });
    await send(gu, 'payPlay', { id: service.id });
    await send(gu, 'goodjob', { goodsId: service.id, kinds: 'ADD' });
    await send(chen, 'addStaff', { goodsId: service.id, userId: gu });
    return publish(gu, { priceFixed: 5 });
  }

  it('leaves nothing on sale and nothing counted when he logs off', async () => {
    const likes = (await seek(pupil, service.id)).data.goodjob;
    const id = await settleIn();
    await send(pupil, 'payFixed', { id });
    // Without somebody who goes on answering, he would have to pay that back.
    await send(gu, 'addStaff', { goodsId: id, userId: chen });
    setUsableFen(gu, 0);
    expect((await call(gu, 'POST /velko/user/logoff')).msg).toBe(OK);
    expect((await send(otherPupil, 'payFixed', { id })).msg).toBe(GONE_TEXT);
    expect((await seek(pupil, id)).data.ownerName).toBe('已注销用户');
    expect([(await seek(pupil, service.id)).data.goodjob, staffOf(service.id).length]).toEqual([likes, 1]);
  });

  it('keeps it all under a free number', async () => {
    const [id, mobile] = [await settleIn(), '13900001234'];
    await bind(mobile);
    expect([await listedIds(mobile, 'my'), await listedIds(mobile, 'myGoodjob')]).toEqual([[id], [service.id]]);
    expect([await paidFor(mobile, service.id), staffOf(service.id)[1].userId]).toEqual([['PLAY'], mobile]);
  });

  it('merges into another account only without goods, and takes along what he has paid for', async () => {
    const id = await settleIn();
    expect((await bind(otherPupil)).msg).toBe('账号还有已发布的商品，请删除后再试');
    await send(gu, 'delete', { id });
    await send(chen, 'addStaff', { goodsId: service.id, userId: otherPupil });
    expect((await bind(otherPupil)).msg).toBe(OK);
    expect(await paidFor(otherPupil, service.id)).toEqual(['PLAY']);
    expect(staffOf(service.id).filter(({ userId }) => userId === otherPupil)).toHaveLength(1);
  });
});
