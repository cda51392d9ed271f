import type { ChatContent, ChatLog, ChatSession } from '@/records/chat';
import { refuse } from '../../frame/operation';
import { Kind, type Stored } from '../../frame/store';
import { isStaff } from '../goods/staff';
import { isBlacklisted, refuseWriting } from '../rosters';
import { faceOf } from '../users';
import { handlerOf, maySpeak, partiesOf } from './order-access';
import { boughtBy, orders, soldBy, type Order } from './orders';

interface Line extends Stored, Pick<ChatLog, 'fromUserId' | 'content'> {
  orderId: string;
  /** The parties who have yet to read it, so that a withdrawn line leaves no count behind. */
  unreadBy: string[];
}

/** Says that somebody has opened the chat of the order with this id. */
export const chatSessions = new Kind<Stored>('chatSession');
export const chatLines = new Kind<Line>('chatLine', {
  parties: ['fromUserId'],
  nestedParties: ({ unreadBy }, swap) => ({ unreadBy: unreadBy.map(swap) }),
});

const linesOf = chatLines.index(({ orderId }) => [orderId]);
const handledBy = orders.index(({ handlerId }) => (handlerId ? [handlerId] : []));

export function openSession({ id }: Order): void {
  if (!chatSessions.get(id)) chatSessions.add({ id });
}

/** The order that a session is about, for one of its parties. */
export function orderOfSession(id: string, userId: string): Readonly<Order> {
  const order = chatSessions.get(id) && orders.get(id);
  return order && partiesOf(order).includes(userId) ? order : refuse('会话不存在');
}

export function sessionView(order: Order, userId: string): ChatSession {
  const toUserId = handlerOf(order);
  const [from, to] = [faceOf(order.customerId), toUserId ? faceOf(toUserId) : { name: '', avatar: '' }];
  const lines = linesOf(order.id);
  return {
    id: order.id,
    fromUserId: order.customerId,
    fromUserName: from.name,
    fromUserAvatar: from.avatar,
    toUserId,
    toUserName: to.name,
    toUserAvatar: to.avatar,
    relationType: 'O',
    relationId: order.id,
    content: lines.at(-1)?.content ?? '',
    updateTime: (lines.at(-1) ?? chatSessions.get(order.id)!).createTime,
    count: lines.filter(({ unreadBy }) => unreadBy.includes(userId)).length,
  };
}

/** The latest first. Times are exact to the second only, so the last lines' ids decide between equal ones. */
export function sessionsOf(userId: string): ChatSession[] {
  const lastId = ({ relationId }: ChatSession) => Number(linesOf(relationId).at(-1)?.id ?? 0);
  return [...new Set([...boughtBy(userId), ...soldBy(userId), ...handledBy(userId)])]
    .filter((order) => chatSessions.get(order.id) && partiesOf(order).includes(userId))
    .map((order) => sessionView(order, userId))
    .sort((a, b) => b.updateTime.localeCompare(a.updateTime) || lastId(b) - lastId(a));
}

/** An order's messages, oldest first. */
export function logOf({ id: orderId }: Order): ChatLog[] {
  return linesOf(orderId).map(({ id, fromUserId, content, createTime }) => {
    const { name, avatar } = faceOf(fromUserId);
    const sender = { fromUserId, fromUserName: name, fromUserAvatar: avatar };
    return { id, sessionId: orderId, relationType: 'O', relationId: orderId, ...sender, content, createTime };
  });
}

/** An owner who answers a chat that nobody handles becomes the buyer's partner. */
export function addLine(order: Order, userId: string, content: ChatContent): Readonly<Line> {
  if (!maySpeak(userId, order)) refuseWriting(userId, [order.customerId, order.ownerId], '您不能在该订单下留言');
  if (userId === order.ownerId && !handlerOf(order)) orders.update(order.id, { handlerId: userId });
  const unreadBy = partiesOf(order).filter((party) => party !== userId);
  return chatLines.add({ orderId: order.id, fromUserId: userId, content: JSON.stringify(content), unreadBy });
}

export function markRead(order: Order, userId: string): void {
  for (const { id, unreadBy } of linesOf(order.id).filter((line) => line.unreadBy.includes(userId)))
    chatLines.update(id, { unreadBy: unreadBy.filter((party) => party !== userId) });
}

export function appoint(order: Order, staffId: string): void {
  if (!isStaff(staffId, order.goodsId)) refuse('只能指派该商品的客服');
  if (staffId === order.customerId) refuse('不能指派买家本人');
  if (isBlacklisted(staffId, order.customerId)) refuse('客服与买家在黑名单中，不能指派');
  openSession(orders.update(order.id, { handlerId: staffId }));
}
