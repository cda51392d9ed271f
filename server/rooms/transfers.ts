import { agreeOnRoom } from '../data/calls';
import { messageFor } from '../data/names';
import { mayCall } from '../data/pairing/calling';
import { questions } from '../data/questions/questions';
import { Expiring } from '../frame/expiring';
import { text } from '../frame/fields';
import type { Fields } from '../frame/operation';
import { userEvents } from '../frame/store';
import { MINUTE } from '../frame/time';
import { mayEnter, partiesOfRoom } from './room-access';
import { GROUP, socketsIn, type RoomSocket } from './connection';

/** How the accepting side names the room that it makes up. */
const MADE_UP_ROOM = /^[012]{10}$/;

/** The requests that wait for their answer, each as "caller>callee". */
const requests = new Expiring<true>(2 * MINUTE);

userEvents.on('freed', (userId) => requests.deleteWhere((key) => key.split('>').includes(userId)));

/** Passes a message to one user's connections, and tells the sender whether it did. */
export function passTransfer(socket: RoomSocket, message: Fields): void {
  const fromUserId = socket.data.userId;
  const toUserId = text(message['toUserId']);
  const isNotice = text(message['code']) === 'notice';
  const receivers = isNotice ? roomMates(socket, toUserId) : socketsIn(socket.nsp, GROUP.user(toUserId));
  const isPassed = receivers.length > 0 && (isNotice || followHandshake(fromUserId, toUserId, message));
  const passed = { ...message, fromUserId };
  if (isPassed) receivers.forEach((receiver) => receiver.emit('transfer', messageFor(toUserId, passed)));
  socket.emit('transfer', messageFor(fromUserId, { ...passed, replyCode: isPassed ? 'OK' : 'NOT' }));
}

/** The user's connections in the room of this socket. */
function roomMates({ nsp, data: { userId, roomId } }: RoomSocket, toUserId: string): RoomSocket[] {
  const isShared = roomId && mayEnter(userId, roomId) && mayEnter(toUserId, roomId);
  return isShared ? socketsIn(nsp, GROUP.member(roomId, toUserId)) : [];
}

/** An acceptance takes its receiver into a room with the camera on, so it passes only as the answer to a request. */
function followHandshake(fromUserId: string, toUserId: string, message: Fields): boolean {
  const code = text(message['code']);
  if (code === 'call' && mayCall(fromUserId, toUserId) && mayNameQuestion(fromUserId, toUserId, message)) {
    requests.set(`${fromUserId}>${toUserId}`, true);
    return true;
  }
  const request = `${toUserId}>${fromUserId}`;
  if (code !== 'call_resp' || !requests.get(request)) return false;
  requests.delete(request);
  if (message['replyCode'] !== 'accept') return true;
  const roomId = text(message['roomId']);
  if (!MADE_UP_ROOM.test(roomId) || partiesOfRoom(roomId).length) return false;
  agreeOnRoom(roomId, toUserId, fromUserId);
  return true;
}

/** With a question the callee reads that hers was taken, which only whoever holds it may say. */
function mayNameQuestion(fromUserId: string, toUserId: string, { questionId }: Fields): boolean {
  if (!questionId) return true;
  const { state, answererId, askerId } = questions.get(text(questionId)) ?? {};
  return state === '1' && answererId === fromUserId && askerId === toUserId;
}
