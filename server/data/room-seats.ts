import { readRoomName, roomName, type RoomKind } from '@/records/room-name';
import { guarded, onDeadline } from '../frame/deadlines';
import { settings } from '../frame/settings';
import { Kind, type Stored } from '../frame/store';
import { MINUTE, SECOND } from '../frame/time';
import { presenceEvents } from '../push/presence';

/** A kind of record that goes on in a room until somebody ends it. */
interface LiveRoomRules<T> {
  room: RoomKind;
  /** Since when it runs, in milliseconds; nothing if it doesn't. */
  runsSince: (record: Readonly<T>) => number | undefined;
  /** How long the room may stand empty, if it is less than what the settings say. */
  idleTime?: number;
  /** Acts on somebody who has come into its room or left it. */
  moved?: (record: Readonly<T>) => void;
  /** Ends it as of the moment at which the last one left. */
  end: (record: Readonly<T>, leftAt: number) => void;
}

interface Seat {
  userId: string;
  roomId: string;
}

const UP_SINCE = Date.now();

/** When somebody was last in a running room, under the room's name. */
const visits = new Kind<Stored & { time: number }>('roomVisit');
/** The connections that came into a room while it was running. */
const seats = new Map<object, Seat>();
const runningTests: ((roomId: string) => boolean)[] = [];
const moveActs: ((roomId: string) => void)[] = [];

// A crash reports nobody as gone, so the time is also noted while they stay.
onDeadline(
  visits,
  ({ id, time }) => (!isRunning(id) ? 0 : isOccupied(id) ? time + MINUTE : undefined),
  ({ id }) => (isRunning(id) ? noteVisit(id) : visits.remove(id)),
);

/** Ends the records of this kind whose room has stood empty for too long. Call it at the top level of their file. */
export function watchLiveRooms<T extends Stored>(
  kind: Kind<T>,
  { room, runsSince, moved, idleTime = Infinity, end }: LiveRoomRules<T>,
): void {
  const recordOf = (roomId: string) => {
    const { kind: ofRoom, id } = readRoomName(roomId);
    return ofRoom === room ? kind.get(id) : undefined;
  };
  const emptySince = (record: Readonly<T>) => {
    const since = runsSince(record);
    if (since === undefined || isOccupied(roomName(room, record.id))) return Infinity;
    return visits.get(roomName(room, record.id))?.time ?? since;
  };
  runningTests.push((roomId) => {
    const record = recordOf(roomId);
    return !!record && runsSince(record) !== undefined;
  });
  moveActs.push((roomId) => {
    const record = recordOf(roomId);
    if (record) moved?.(record);
  });
  // A short time would be over before anybody is back who was in the room when the server stopped.
  const earliest = idleTime < Infinity ? UP_SINCE : 0;
  onDeadline(
    kind,
    (record) => Math.max(emptySince(record), earliest) + Math.min(idleTime, settings.lessonIdleSeconds * SECOND),
    (record) => end(record, emptySince(record)),
  );
}

/** Whether the user is connected to the room of a lesson or call that is still running. */
export function isInLiveRoom(userId: string): boolean {
  return [...seats.values()].some((seat) => seat.userId === userId && isRunning(seat.roomId));
}

/** Whether the user is connected to this running room. */
export function isSeated(userId: string, roomId: string): boolean {
  return [...seats.values()].some((seat) => seat.userId === userId && seat.roomId === roomId);
}

export function takeSeat(connection: object, seat: Seat): void {
  if (seats.has(connection) || !isRunning(seat.roomId)) return;
  seats.set(connection, seat);
  noteChange(seat);
}

export function leaveSeat(connection: object): void {
  const seat = seats.get(connection);
  seats.delete(connection);
  if (seat) noteChange(seat);
}

function noteChange({ userId, roomId }: Seat): void {
  guarded(() => {
    noteVisit(roomId);
    moveActs.forEach((act) => act(roomId));
  });
  presenceEvents.emit('moved', userId);
}

function noteVisit(roomId: string): void {
  visits.add({ id: roomId, time: Date.now() });
}

function isRunning(roomId: string): boolean {
  return runningTests.some((test) => test(roomId));
}

function isOccupied(roomId: string): boolean {
  return [...seats.values()].some((seat) => seat.roomId === roomId);
}
