import { Ringing, agreeOnRoom } from '../data/calls';
import { text } from '../frame/fields';
import type { Fields } from '../frame/operation';
import { partiesOfRoom } from './access';
import { GROUP, socketsIn, type RoomSocket } from './connection';

/** How the accepting side names the room that it makes up. */
const MADE_UP_ROOM = /^[012]{10}$/;

const requests = new Ringing<true>();

/** Passes a message to one user's connections, and tells the sender whether it did. */
export function passTransfer(socket: RoomSocket, message: Fields): void {
  const fromUserId = socket.data.userId;
  const toUserId = text(message['toUserId']);
  const receivers = socketsIn(socket.nsp, GROUP.user(toUserId));
  const isPassed = receivers.length > 0 && followHandshake(fromUserId, toUserId, message);
  if (isPassed) receivers.forEach((receiver) => receiver.emit('transfer', { ...message, fromUserId }));
  socket.emit('transfer', { ...message, fromUserId, replyCode: isPassed ? 'OK' : 'NOT' });
}

/** An acceptance takes its receiver into a room with the camera on, so it passes only as the answer to a request. */
function followHandshake(fromUserId: string, toUserId: string, message: Fields): boolean {
  const code = text(message['code']);
  if (code === 'call') requests.start(fromUserId, toUserId, true);
  if (code !== 'call_resp') return code === 'call' || code === 'notice';
  if (!requests.end(toUserId, fromUserId)) return false;
  if (message['replyCode'] !== 'accept') return true;
  const roomId = text(message['roomId']);
  if (!MADE_UP_ROOM.test(roomId) || partiesOfRoom(roomId).length) return false;
  agreeOnRoom(roomId, toUserId, fromUserId);
  return true;
}
