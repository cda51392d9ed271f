import { TestBed } from '@angular/core/testing';
import { describe, expect, it } from 'vitest';
import { GlobalData } from '@/services/core/global-data';
import { embedChat } from '../../../testing/embedded-chat';
import { ChatOrderComponent } from './chat-order.component';

const SESSION = '/velko/chat/getSession';
const ORDER = '/velko/mall/getOrderInfo';
const PUSH = '/velko/chat/pushLog';
const SET_READ = '/velko/chat/setRead';
const NOTICE = '/system/oss/sendPtpMessage';
const OPEN = { id: 's7', relationType: 'O', relationId: '7', fromUserId: 'buyer', toUserId: '', toUserName: '' };

/** The chat of session "s7" about order 7, once its session has come. */
async function open(userId: string, session: object = {}) {
  const bed = embedChat(ChatOrderComponent, userId);
  bed.setInput('sessionId', 's7');
  await bed.agree(SESSION, { ...OPEN, ...session });
  bed.text();
  await bed.agree(SESSION, { ...OPEN, ...session });
  const say = () => {
    bed.chat().draft.txt.set('你好');
    void bed.chat().sendMessage();
  };
  return { ...bed, say, loadOrder: () => bed.agree(ORDER, { id: '7', goodsId: '3', customerId: 'buyer' }) };
}

describe('the chat of an order', () => {
  it.each([
    { userId: 'buyer', before: '', now: '', to: [] },
    { userId: 'buyer', before: 'replaced', now: 'staff', to: ['staff'] },
    { userId: 'owner', before: 'staff', now: 'staff', to: ['buyer'] },
  ])('tells the other side as it stands now: %o', async ({ userId, before, now, to }) => {
    const { loadOrder, say, agree, take } = await open(userId, { toUserId: before });
    await loadOrder();
    say();
    expect(await agree(PUSH, '1')).toMatchObject([{ sessionId: 's7', relationType: 'O', relationId: '7' }]);
    for (const reading of await take(SESSION)) reading.flush({ code: 200, data: { ...OPEN, toUserId: now } });
    expect((await take(NOTICE)).map(({ request }) => request.body.to)).toEqual(to);
  });

  it('marks a live line read and learns who wrote it, but drops one of another order', async () => {
    const { net, agree, take, text } = await open('buyer');
    const line = { fromUserId: 'owner', id: '1', data: { txt: '在的' } };
    net.invokingEvent('EVNET_CHAT', { ...line, relationId: '8' });
    expect([await take(SET_READ), text()]).toEqual([[], expect.not.stringContaining('在的')]);

    net.invokingEvent('EVNET_CHAT', { ...line, relationId: '7' });
    expect(await agree(SET_READ)).toEqual([{ orderId: '7', kinds: 'byme' }]);
    await agree(SESSION, { ...OPEN, toUserId: 'owner', toUserName: '陈老师' });
    expect(text()).toMatch(/陈老师.*投诉.*在的/);
  });

  it('forgets the old order at once for a new session, and sends nothing until the new one has come', async () => {
    const { loadOrder, setInput, say, agree, take, text } = await open('buyer', { toUserName: '陈老师' });
    await loadOrder();
    setInput('sessionId', 's8');
    expect(text()).not.toContain('陈老师');
    await agree(SESSION, { ...OPEN, id: 's8', relationId: '8' });
    text();
    say();
    expect(await take(PUSH)).toEqual([]);
  });

  it.each([
    ['owner', true],
    ['staff', false],
  ])('offers the %s to appoint: %s', async (userId, isOffered) => {
    const { loadOrder, agree, take, text } = await open(userId);
    await loadOrder();
    await agree('/velko/goods/seek', { ownerId: 'owner' });
    for (const reading of await take('/velko/goods/loadStaff')) reading.flush({ code: 200, data: [] });
    await take(SET_READ);
    expect(text().includes('指派')).toBe(isOffered);
  });

  it('loads no order for a session about something else, not even at a notice', async () => {
    const { net, take } = await open('buyer', { relationType: 'X' });
    TestBed.inject(GlobalData).invokingEvent('EVNET_CHAT', { type: 'chat', orderId: '7' });
    expect([await take(ORDER), net.visit.mock.calls]).toEqual([[], [['']]]);
  });
});
