import type { SignallingNews } from '@/records/signalling';
import { ClientNames, nameFor } from '../data/names';
import { text } from '../frame/fields';
import type { Fields } from '../frame/operation';
import { mayMeet } from './room-access';
import { isChannelToken } from './channel-tokens';
import { GROUP, enterRoom, fieldsOf, handle, intruders, leaveRoom, overstayers, socketsIn } from './connection';
import type { Connection, Connections } from './connection';

type CallNews = Omit<SignallingNews, 'signal'> & { signal(fromUserId: string, signal: unknown): void };
type CallSocket = Connection<CallNews>;

/** Serves one connection through which a call's members find each other. Picture and sound never pass through here. */
export function serveSignalling(socket: CallSocket): void {
  handle(socket, {
    join: (request, answer) => typeof answer === 'function' && answer(join(socket, fieldsOf(request))),
    signal: (toUserId, signal) => {
      const { roomId, userId } = socket.data;
      if (!roomId) return;
      const peerId = new ClientNames(userId).meant(text(toUserId));
      for (const peer of socketsIn(socket.nsp, GROUP.member(roomId, peerId)))
        peer.emit('signal', nameFor(peerId, userId), fieldsOf(signal));
    },
  });
  socket.on('disconnecting', () => leave(socket));
}

/** Answers who was there before, or null. A token isn't needed, but one that is shown must be the right one. */
function join(socket: CallSocket, request: Fields): string[] | null {
  const { userId } = socket.data;
  const channel = new ClientNames(userId).meant(text(request['channel']));
  const token = text(request['token']);
  if (!mayMeet(userId, channel) || (token && !isChannelToken(token, userId, channel))) return null;
  leave(socket);
  const entry = { id: text(request['entryId']), time: Date.now() - Math.max(0, Number(request['age']) || 0) };
  // An earlier device whose line comes back doesn't take the call away from the one in the user's hand.
  const own = socketsIn(socket.nsp, GROUP.member(channel, userId));
  if (own.some(({ data }) => data.entry!.id !== entry.id && data.entry!.time > entry.time)) return null;
  socket.data.entry = entry;
  // The user's former connection may be a dead line that nobody has noticed yet.
  [...own, ...intruders(socket.nsp, channel)].forEach(expel);
  const others = socketsIn(socket.nsp, GROUP.room(channel)).map(({ data }) => nameFor(userId, data.userId));
  enterRoom(socket, channel);
  return others;
}

/** Ends the calls whose meeting is over. */
export function endCalls(all: Connections<CallNews>): void {
  overstayers(all).forEach(expel);
}

function leave(socket: CallSocket): void {
  const { roomId, userId } = socket.data;
  if (!roomId) return;
  leaveRoom(socket);
  socketsIn(socket.nsp, GROUP.room(roomId)).forEach((peer) => peer.emit('left', nameFor(peer.data.userId, userId)));
}

function expel(socket: CallSocket): void {
  leave(socket);
  socket.emit('expelled');
}
