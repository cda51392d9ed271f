import { CMD } from '@/records/board/sketchpad';
import { leaveSeat } from '../data/room-seats';
import { ClientNames, messageFor } from '../data/names';
import { faceOf } from '../data/users';
import { text } from '../frame/fields';
import type { Fields } from '../frame/operation';
import { mayEnter } from './room-access';
import {
  GROUP,
  attempt,
  enterRoom,
  fieldsOf,
  handle,
  intruders,
  leaveRoom,
  membersOf,
  overstayers,
} from './connection';
import type { Connections, RoomNews, RoomSocket } from './connection';
import { passTransfer } from './transfers';

/** The one whiteboard command whose `userId` is not its sender but the member that it is about. */
const MEMBER_ATTRIBUTE = CMD.memberAttr;
const CLOSED_TEXT = '答疑已结束';

/** Leads everybody out whose meeting is over, and says why. */
export function closeRooms(all: Connections<RoomNews>): void {
  for (const socket of overstayers(all)) {
    const msg = JSON.stringify({ code: 'exit', msg: CLOSED_TEXT });
    socket.emit('sync-message', { code: CMD.message, roomId: socket.data.roomId, msg });
    leaveRoom(socket);
  }
}

/** Serves one connection of the room socket: whiteboard commands, chat lines and transfers. */
export function serveRoomSocket(socket: RoomSocket): void {
  const { userId } = socket.data;

  function join(roomId: string): boolean {
    const isAllowed = mayEnter(userId, roomId);
    if (isAllowed) enterRoom(socket, roomId);
    return isAllowed;
  }

  function deliver(event: 'sync-message' | 'chat', message: Fields, roomId = '', toUserId = ''): void {
    if (!mayEnter(userId, roomId)) return;
    intruders(socket.nsp, roomId).forEach(leaveRoom);
    for (const member of toUserId ? [toUserId] : membersOf(socket.nsp, roomId))
      socket.nsp.to(GROUP.member(roomId, member)).emit(event, heardBy(member, message));
  }

  function sync(command: Fields): void {
    const namesSender = 'userId' in command && text(command['code']) !== MEMBER_ATTRIBUTE;
    const roomId = text(command['roomId']) || socket.data.roomId;
    deliver('sync-message', namesSender ? { ...command, userId } : command, roomId, text(command['touid']));
  }

  /** A line that names another question would switch its readers' chats to that one. */
  function chat(line: Fields): void {
    const { roomId } = socket.data;
    if (text(line['relationId']) !== roomId) return;
    const { name, avatar } = faceOf(userId);
    deliver('chat', { ...line, fromUserId: userId, fromUserName: name, fromUserAvatar: avatar }, roomId);
  }

  handle(socket, {
    online: () => void socket.join(GROUP.user(userId)),
    logout: () => {
      leaveRoom(socket);
      void socket.leave(GROUP.user(userId));
    },
    'join-room': (sent) => {
      const roomId = text(fieldsOf(sent)['roomId']);
      if (join(roomId)) deliver('sync-message', { ...fieldsOf(sent), userId }, roomId);
    },
    'sync-message': (sent) => sync(fieldsOf(sent)),
    chat: (sent) => chat(fieldsOf(sent)),
    transfer: (sent) => passTransfer(socket, fieldsOf(sent)),
  });
  // Its groups stay, for a line that comes back gets what it has missed in them.
  socket.on('disconnect', () => leaveSeat(socket));

  // What an app held back while its line was down arrives before its "join-room", so the handshake names the room.
  const roomId: unknown = socket.handshake.auth['roomId'];
  if (typeof roomId === 'string') attempt(() => join(new ClientNames(userId).meant(roomId)));
}

/** As a member reads it. What one board tells another is JSON text in `msg`, and names people as well. */
function heardBy(userId: string, message: Fields): Fields {
  const heard = messageFor(userId, message);
  return typeof heard['msg'] === 'string' ? { ...heard, msg: new ClientNames(userId).rewrite(heard['msg']) } : heard;
}
