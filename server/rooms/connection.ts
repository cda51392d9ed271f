import type { DefaultEventsMap, Namespace, Socket } from 'socket.io';
import { leaveSeat, takeSeat } from '../data/room-seats';
import { ClientNames } from '../data/names';
import { noteArrival } from '../data/questions/summonses';
import { Refused, refuse, type Fields } from '../frame/operation';
import { mayEnter, mayMeet, partiesOfRoom } from './room-access';

/** The library writes messages recursively, and one that overflows the stack at a recovery ends the process. */
const MAX_DEPTH = 64;

/** What the server knows of a socket. */
export interface Visit {
  /** The user of the handshake's token, whatever later messages claim. */
  userId: string;
  token: string;
  roomId?: string;
  /** Whether it serves a chat. Who only chats is in no meeting, even where the two go by one name. */
  isChat?: boolean;
  /** The entry into a call that it serves, and when that was by the server's clock. */
  entry?: { id: string; time: number };
}

export type Connection<News extends object> = Socket<DefaultEventsMap, News, DefaultEventsMap, Visit>;
export type Connections<News extends object> = Namespace<DefaultEventsMap, News, DefaultEventsMap, Visit>;
export type RoomNews = Record<'sync-message' | 'chat' | 'transfer', (message: Fields) => void>;
export type RoomSocket = Connection<RoomNews>;

/** The library's groups of sockets. It keeps one under each socket's id too, so no name stands alone. */
export const GROUP = {
  user: (userId: string) => JSON.stringify({ userId }),
  room: (roomId: string) => JSON.stringify({ roomId }),
  member: (roomId: string, userId: string) => JSON.stringify({ roomId, userId }),
};

/**
 * Runs a handler for each event as it arrives. The library's own `on` waits a tick and then drops what came together
 * with a close: the last words of whoever leaves.
 */
export function handle(socket: Socket, handlers: Record<string, (...sent: unknown[]) => void>): void {
  const read = (value: unknown) =>
    typeof value === 'object' ? JSON.parse(JSON.stringify(value), new ClientNames(socket.data.userId).read) : value;
  socket.onAny((event: string, ...sent: unknown[]) =>
    attempt(() => Object.hasOwn(handlers, event) && isSound(MAX_DEPTH, sent) && handlers[event](...sent.map(read))),
  );
}

/** Runs what a client has asked for without a way to hear a refusal. */
export function attempt(act: () => unknown): void {
  try {
    act();
  } catch (error) {
    if (!(error instanceof Refused)) console.error(error);
  }
}

/** Whether a value is neither nested too deeply nor holds bytes, which no app sends. */
function isSound(depth: number, value: unknown): boolean {
  if (typeof value !== 'object' || !value) return true;
  return depth > 0 && !ArrayBuffer.isView(value) && Object.values(value).every((member) => isSound(depth - 1, member));
}

/** Only a plain object passes: a long text, copied as one, would become a field for each of its letters. */
export function fieldsOf(sent: unknown): Fields {
  return typeof sent === 'object' && sent && !Array.isArray(sent) ? (sent as Fields) : refuse('参数不正确');
}

/** A socket is in one room at a time. */
export function enterRoom<News extends object>(socket: Connection<News>, roomId: string): void {
  if (socket.data.roomId !== roomId) leaveRoom(socket);
  socket.data.roomId = roomId;
  void socket.join([GROUP.room(roomId), GROUP.member(roomId, socket.data.userId)]);
  if (socket.data.isChat) return;
  takeSeat(socket, { userId: socket.data.userId, roomId });
  noteArrival(socket.data.userId, roomId);
}

export function leaveRoom<News extends object>(socket: Connection<News>): void {
  const { roomId, userId } = socket.data;
  if (!roomId) return;
  socket.data.roomId = undefined;
  void socket.leave(GROUP.room(roomId));
  void socket.leave(GROUP.member(roomId, userId));
  leaveSeat(socket);
}

export function socketsIn<News extends object>(all: Connections<News>, group: string): Connection<News>[] {
  return [...(all.adapter.rooms.get(group) ?? [])].flatMap((id) => all.sockets.get(id) ?? []);
}

/** All who may hear of a room: who is in it, and its parties, whose line may only be down for a moment. */
export function membersOf<News extends object>(all: Connections<News>, roomId: string): Set<string> {
  return new Set([...partiesOfRoom(roomId), ...socketsIn(all, GROUP.room(roomId)).map(({ data }) => data.userId)]);
}

/** Those who are still in a meeting that has closed since, or passed to somebody else. */
export function overstayers<News extends object>(all: Connections<News>): Connection<News>[] {
  return [...all.sockets.values()].filter(
    ({ data: { userId, roomId, isChat } }) => roomId && !isChat && !mayMeet(userId, roomId),
  );
}

/** The sockets in a room that has since passed to somebody else. */
export function intruders<News extends object>(all: Connections<News>, roomId: string): Connection<News>[] {
  return socketsIn(all, GROUP.room(roomId)).filter(({ data }) => !mayEnter(data.userId, roomId));
}
