import { PURCHASE_CHANNEL } from './question';

/** Followed by the caller's id, it names the room of a call that buys something, which has no record. */
export const CALLER_MARK = 'B';

/** What stands before the id of what a room is for. The room of a video purchase shares its name with a chat. */
const MARKS = { lesson: 'A', call: 'C', caller: CALLER_MARK, purchase: '' } as const;

export type RoomKind = keyof typeof MARKS;

/** The name of a room, of its board and of its audio/video channel. */
export function roomName(kind: RoomKind, id: string): string {
  return MARKS[kind] + id;
}

/** The room in which a live question is answered. */
export function roomOfQuestion(id: string, channelCode = ''): string {
  return roomName(channelCode.includes(PURCHASE_CHANNEL) ? 'purchase' : 'lesson', id);
}

/** Takes a name apart again. One that two apps made up counts as a purchase, of which there is no record. */
export function readRoomName(name: string): { kind: RoomKind; id: string } {
  const marked = (['lesson', 'call', 'caller'] as const).find((kind) => name.startsWith(MARKS[kind]));
  return marked ? { kind: marked, id: name.slice(MARKS[marked].length) } : { kind: 'purchase', id: name };
}
