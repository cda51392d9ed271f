import { expect, it } from 'vitest';
import type { Data, Page } from '@/records/api-response';
import { parseContent, type ChatLog, type ChatSession } from '@/records/chat';
import { requireGoods } from '../data/goods/goods';
import { addStaff, staffEntries } from '../data/goods/staff';
import { nameFor } from '../data/names';
import { PARCEL, buy, buyer, mall, owner, paidOrder, staff, stranger } from '../data/orders/testing';
import { bar, useStillClock } from '../data/questions/testing';
import { connectDevice } from '../push/testing';
import { mayEnter } from '../rooms/room-access';
import { relay, signal } from '../rooms/testing';
import { GOODS } from '../seeds/goods-table';
import { ORDER_CHAT } from '../seeds/order-table';
import { call, useSeededServer } from '../testing';

useSeededServer();
useStillClock();

const NEWEST_FIRST = { pageSize: 100, orderByColumn: 'create_time', isAsc: 'desc' };

const post = <T>(userId: string, name: string, body: object) => call<Data<T>>(userId, `POST /velko/chat/${name}`, body);
const open = (userId: string, id: string) => post<ChatSession>(userId, 'newSession', { order: { id } });
const read = (userId: string, { id }: ChatSession) => post<ChatSession>(userId, 'getSession', { id });
const write = (userId: string, { id }: ChatSession, txt: string, more: object = {}) =>
  post<string>(userId, 'pushLog', { sessionId: id, content: JSON.stringify({ txt }), ...more });
const log = (userId: string, { id }: ChatSession) =>
  call<Page<ChatLog>>(userId, 'GET /velko/chat/logList', { sessionId: id, ...NEWEST_FIRST });
const sessions = async (userId: string) => (await call<Page<ChatSession>>(userId, 'GET /velko/chat/sessionList')).rows;
const appoint = (userId: string, { id, relationId }: ChatSession, staffId: string) =>
  mall(userId, 'appoint', { orderId: relationId, staffId, sessionId: id });
const newChat = async () => (await open(owner, (await buy()).data)).data;

/** Whether the user can use the chat: in every way, or in none. */
async function hasAccess(userId: string, session: ChatSession): Promise<boolean> {
  const orderId = session.relationId;
  const answers = await Promise.all([
    open(userId, orderId),
    read(userId, session),
    log(userId, session),
    write(userId, session, '在'),
    post(userId, 'setRead', { orderId }),
    mall(userId, 'getOrderInfo', { id: orderId }),
    relay(userId, buyer, { type: 'chat', orderId }),
    relay(buyer, userId, { type: 'chat', orderId }),
  ]);
  const isListed = (await sessions(userId)).some(({ id }) => id === session.id);
  const mayUse = mayEnter(userId, orderId);
  expect([isListed, ...answers.map(({ code }) => code === 200)]).toEqual(Array(answers.length + 1).fill(mayUse));
  return mayUse;
}

it("has one session for an order, from its buyer, which the owner's first line takes", async () => {
  const session = await newChat();
  expect(session).toMatchObject({
    fromUserId: nameFor(owner, buyer),
    toUserId: '',
    toUserName: '',
    relationType: 'O',
    content: '',
  });
  await write(buyer, session, '在吗', { fromUserId: owner, byme: '0' });
  expect((await open(buyer, session.relationId)).data).toMatchObject({ id: session.id, toUserId: '' });
  await write(owner, session, '在的');
  expect((await read(buyer, session)).data).toMatchObject({ toUserId: nameFor(buyer, owner), toUserName: '陈老师' });
  expect((await log(buyer, session)).rows).toMatchObject([
    { fromUserId: nameFor(buyer, owner), sessionId: session.id },
    { fromUserId: buyer, fromUserName: '林一诺', content: expect.stringContaining('在吗') },
  ]);
});

it('a black list parts buyer and seller once the order is settled', async () => {
  const id = await paidOrder();
  const session = (await open(owner, id)).data;
  const { texts } = connectDevice(buyer);
  const answers = async () => {
    const sent = [await write(owner, session, '在吗'), await relay(owner, buyer, { type: 'chat', orderId: id })];
    const heard = texts.filter((text) => text.includes('"chat"')).length;
    return [...sent.map(({ code }) => code), heard, mayEnter(owner, id)];
  };
  bar(buyer, owner);
  const underWay = await answers();
  await mall(owner, 'delivery', { id, ...PARCEL });
  await mall(buyer, 'receipt', { id });
  expect([underWay, await answers()]).toEqual([
    [200, 200, 1, true],
    [500, 200, 1, false],
  ]);
});

it('a black list between a buyer and a helper leaves her the owner, who can’t appoint him to her again', async () => {
  const session = (await open(owner, await paidOrder())).data;
  await appoint(owner, session, staff);
  bar(buyer, staff);
  expect([await hasAccess(staff, session), (await read(buyer, session)).data.toUserId]).toEqual([false, '']);
  await write(buyer, session, '换个人');
  expect((await read(owner, session)).data.count).toBe(1);
  expect((await appoint(owner, session, staff)).msg).toBe('客服与买家在黑名单中，不能指派');
  expect(await hasAccess(owner, session)).toBe(true);
});

it('takes no empty line and no address that is not of the web', async () => {
  const session = await newChat();
  const script = { content: JSON.stringify({ file: 'javascript:alert(1)' }) };
  expect([await write(buyer, session, ''), await write(buyer, session, '', script)]).toMatchObject([
    { msg: '消息不能为空' },
    { msg: '文件地址不正确' },
  ]);
});

it('admits the staff member whom the owner has appointed last, while she is staff', async () => {
  const session = await newChat();
  const access = async () => [await hasAccess(staff, session), await hasAccess(stranger, session)];
  expect([await appoint(owner, session, stranger), await appoint(buyer, session, staff)]).toMatchObject([
    { msg: '只能指派该商品的客服' },
    { msg: '只有卖家可以进行此操作' },
  ]);
  expect(await access()).toEqual([false, false]);

  await appoint(owner, session, staff);
  expect([await hasAccess(owner, session), ...(await access())]).toEqual([true, true, false]);
  expect((await read(buyer, session)).data.toUserName).toBe('何老师');

  const entry = addStaff(requireGoods(GOODS.product.id), stranger);
  await appoint(owner, session, stranger);
  expect(await access()).toEqual([false, true]);
  staffEntries.remove(entry.id);
  expect([(await read(buyer, session)).data.toUserId, ...(await access())]).toEqual(['', false, false]);
});

it('counts a line as unread for each other party, until it is read or withdrawn by its writer', async () => {
  const session = await newChat();
  const unread = () => Promise.all([buyer, owner, staff].map(async (id) => (await read(id, session)).data.count));
  await appoint(owner, session, staff);
  await write(staff, session, '您好');
  const { data: id } = await write(buyer, session, '发错了');
  expect(await unread()).toEqual([1, 2, 1]);
  await post(owner, 'setRead', { orderId: session.relationId, kinds: 'byme' });
  expect((await post(owner, 'deleteLog', { id })).msg).toBe('只能撤销自己的消息');
  expect(await unread()).toEqual([1, 0, 1]);
  await post(buyer, 'deleteLog', { id });
  expect(await unread()).toEqual([1, 0, 0]);
  expect(parseContent((await sessions(owner))[0], owner).data.txt).toBe('您好');
});

it('lists the sessions that have been opened, the latest first', async () => {
  const [first, second] = [await newChat(), await newChat(), await buy()];
  await write(buyer, second, '一');
  await write(buyer, first, '二');
  expect(await sessions(owner)).toMatchObject([{ id: first.id }, { id: second.id }, { id: ORDER_CHAT.id, count: 1 }]);
});

it('tells buyer and appointed staff no number of each other, but lets them write and ring', async () => {
  const session = (await open(owner, await paidOrder())).data;
  await appoint(owner, session, staff);
  const [{ toUserId }, { fromUserId }] = [(await read(buyer, session)).data, (await read(staff, session)).data];
  expect([toUserId === staff, fromUserId === buyer]).toEqual([false, false]);
  const heard = [staff, buyer].map((userId) => connectDevice(userId).texts);
  await relay(buyer, toUserId, { type: 'chat', orderId: session.id });
  await relay(staff, fromUserId, { type: 'chat', orderId: session.id });
  await signal(buyer, toUserId, 'call');
  await signal(staff, fromUserId, 'accept');
  const [ring, acceptance] = heard.map((texts) => JSON.parse(texts.at(-1)!));
  expect([heard.map(({ length }) => length), ring.userId, acceptance.userId]).toEqual([[2, 2], fromUserId, toUserId]);
});
