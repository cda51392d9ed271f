import { readRoomName } from '@/records/room-name';
import { calls, whoAgreedOn } from '../data/calls';
import { maySpeak, partiesOf } from '../data/orders/order-access';
import { orders } from '../data/orders/orders';
import { isPurchase, questions } from '../data/questions/questions';
import { mayWrite } from '../data/questions/question-access';
import { settings } from '../frame/settings';
import { MINUTE } from '../frame/time';

/** The parties' last words, and the way out that one shows the other, still come through. */
const CLOSING_TIME = MINUTE;

/** The one rule of who may be in a room. A room's name is also its audio/video channel. */
export function mayEnter(userId: string, roomId: string): boolean {
  return roomId === settings.testChannel || partiesOfRoom(roomId).includes(userId) || isHeard(userId, roomId);
}

/** Whether the user may be in the meeting that goes by this name. The chat of the same name outlasts it. */
export function mayMeet(userId: string, roomId: string): boolean {
  const question = questions.get(roomId);
  return mayEnter(userId, roomId) && !(question && isPurchase(question) && hasClosed(roomId));
}

/** Whether the user may write in the chat that a bare id names, as one of its parties or as a guest. */
export function isHeard(userId: string, id: string): boolean {
  const [question, order] = [questions.get(id), orders.get(id)];
  return question ? mayWrite(userId, question) : !!order && maySpeak(userId, order);
}

/** Whether one user may tell another of a new line in a chat: its parties each other, and a guest, as one, its asker. */
export function mayNotify(from: string, to: string, id: string, byGuest: boolean): boolean {
  const parties = partiesOfChat(id) ?? [];
  if (parties.includes(from)) return parties.includes(to);
  return byGuest && isHeard(from, id) && to === questions.get(id)?.askerId;
}

/** Who belongs to a room: the parties of the record that names it, or else the two who agreed on it in a call. */
export function partiesOfRoom(roomId: string): string[] {
  return partiesOfRecord(roomId) ?? whoAgreedOn(roomId);
}

/** Every kind of record that names a room has its line here. */
function partiesOfRecord(roomId: string): string[] | undefined {
  const { kind, id } = readRoomName(roomId);
  switch (kind) {
    case 'lesson':
      return hasClosed(id) ? [] : partiesOfQuestion(id);
    case 'call':
      return partiesOfCall(id);
    case 'purchase':
      return partiesOfChat(id)?.filter((party) => isHeard(party, id));
    case 'caller':
      return undefined;
  }
}

/** The parties of what a bare id names: its chat, and the room of a video purchase, go by that id. */
function partiesOfChat(id: string): string[] | undefined {
  return partiesOfQuestion(id) ?? partiesOfOrder(id);
}

/** Whether the question of a lesson or a video purchase is settled, or ended without an answer. */
function hasClosed(id: string): boolean {
  const { state = '0', stateTime = 0 } = questions.get(id) ?? {};
  return (state === '4' || Number(state) < 0) && stateTime + CLOSING_TIME < Date.now();
}

function partiesOfQuestion(id: string): string[] | undefined {
  const question = questions.get(id);
  return question && [question.askerId, question.answererId].filter((userId): userId is string => !!userId);
}

function partiesOfOrder(id: string): string[] | undefined {
  const order = orders.get(id);
  return order && partiesOf(order);
}

function partiesOfCall(id: string): string[] | undefined {
  const call = calls.get(id);
  return call && [call.fromUserId, call.toUserId];
}
