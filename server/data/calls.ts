import type { CallLog } from '@/records/call';
import { onDeadline } from '../frame/deadlines';
import { Kind, type Stored } from '../frame/store';
import { HOUR, secondsRun, timeOf } from '../frame/time';
import { watchLiveRooms } from './room-seats';

/** An accepted direct call. It costs nothing. */
export interface DirectCall extends Stored, Pick<CallLog, 'fromUserId' | 'toUserId' | 'kinds' | 'taskId' | 'state'> {
  /** When its clock was started, in milliseconds since 1970. */
  startedAt?: number;
  seconds?: number;
}

/** A room that no record names: one user called and the other accepted. Its id is the room's name. */
interface AgreedRoom extends Stored {
  callerId: string;
  calleeId: string;
  expires: number;
}

const AGREEMENT_LIFETIME = 12 * HOUR;

export const calls = new Kind<DirectCall>('call', {
  parties: ['fromUserId', 'toUserId'],
  isClosed: ({ state }) => state !== '1',
});
const agreedRooms = new Kind<AgreedRoom>('agreedRoom', { owners: ['callerId', 'calleeId'] });

onDeadline(
  agreedRooms,
  ({ expires }) => expires,
  ({ id }) => agreedRooms.remove(id),
);

// The room of a call never reports its end.
watchLiveRooms(calls, {
  room: 'call',
  runsSince: ({ state, createTime }) => (state === '1' ? timeOf(createTime) : undefined),
  end: endCall,
});

export function endCall({ id, state, startedAt }: DirectCall, time: number, pauseSeconds = 0): void {
  if (state === '1') calls.update(id, { state: '2', seconds: secondsRun(startedAt, time, pauseSeconds) });
}

/** Gives the room to these two, in place of whoever had it. */
export function agreeOnRoom(roomId: string, callerId: string, calleeId: string): void {
  agreedRooms.add({ id: roomId, callerId, calleeId, expires: Date.now() + AGREEMENT_LIFETIME });
}

export function whoAgreedOn(roomId: string): string[] {
  const room = agreedRooms.get(roomId);
  return room && room.expires > Date.now() ? [room.callerId, room.calleeId] : [];
}
