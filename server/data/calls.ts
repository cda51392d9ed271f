import type { CallLog } from '@/records/call';
import { Expiring } from '../frame/expiring';
import { Kind, userEvents, type Stored } from '../frame/store';
import { HOUR, MINUTE } from '../frame/time';

/** An accepted direct call. It costs nothing. */
export interface DirectCall extends Stored, Pick<CallLog, 'fromUserId' | 'toUserId' | 'kinds' | 'taskId' | 'state'> {
  /** When its clock was started, in milliseconds since 1970. */
  startedAt?: number;
  seconds?: number;
  stars?: number;
  evaluateDesc?: string;
}

/** A room that no record names: one user called and the other accepted. Its id is the room's name. */
interface AgreedRoom extends Stored {
  callerId: string;
  calleeId: string;
  expires: number;
}

const AGREEMENT_LIFETIME = 12 * HOUR;

export const calls = new Kind<DirectCall>('call', { parties: ['fromUserId', 'toUserId'] });
const agreedRooms = new Kind<AgreedRoom>('agreedRoom', { owners: ['callerId', 'calleeId'] });

/** Calls that wait for their answer. Nobody can accept one that isn't here. */
export class Ringing<Details> {
  private readonly waiting = new Expiring<Details>(2 * MINUTE);

  constructor() {
    userEvents.on('freed', (userId) => this.waiting.deleteWhere((key) => key.split('>').includes(userId)));
  }

  start(callerId: string, calleeId: string, details: Details): void {
    this.waiting.set(`${callerId}>${calleeId}`, details);
  }

  get(callerId: string, calleeId: string): Details | undefined {
    return this.waiting.get(`${callerId}>${calleeId}`);
  }

  /** Answers the call that was waiting, if one was. */
  end(callerId: string, calleeId: string): Details | undefined {
    const details = this.get(callerId, calleeId);
    this.waiting.delete(`${callerId}>${calleeId}`);
    return details;
  }
}

/** The calls that ring by push. */
export const pushedCalls = new Ringing<{ isPurchase: boolean }>();

/** Gives the room to these two, in place of whoever had it. */
export function agreeOnRoom(roomId: string, callerId: string, calleeId: string): void {
  agreedRooms.add({ id: roomId, callerId, calleeId, expires: Date.now() + AGREEMENT_LIFETIME });
}

export function whoAgreedOn(roomId: string): string[] {
  const room = agreedRooms.get(roomId);
  return room && room.expires > Date.now() ? [room.callerId, room.calleeId] : [];
}
