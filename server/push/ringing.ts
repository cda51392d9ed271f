import type { CallSignal } from '@/records/push-messages';
import { roomName } from '@/records/room-name';
import { agreeOnRoom } from '../data/calls';
import { mayCall } from '../data/pairing/calling';
import { onDeadline } from '../frame/deadlines';
import { refuse } from '../frame/operation';
import { Kind, type Stored } from '../frame/store';
import { SECOND } from '../frame/time';
import { publish, push } from './publish';

const RING_TIME = 30 * SECOND;

/** A call that waits for its answer. Nobody can accept one that isn't here. */
interface Ring extends Stored {
  callerId: string;
  calleeId: string;
  /** The id by which the caller has called, be it a stand-in. */
  calledAs: string;
  isPurchase: boolean;
  /** The push that rings. */
  text: string;
  end: number;
}

const rings = new Kind<Ring>('ring', { owners: ['callerId', 'calleeId'] });
/** The push with the callee's yes, under the caller's id. */
const acceptances = new Kind<Stored & Pick<Ring, 'calleeId' | 'text' | 'end'>>('acceptance', {
  owners: ['id', 'calleeId'],
});

onDeadline(rings, ({ end }) => end, silence);
onDeadline(
  acceptances,
  ({ end }) => end,
  ({ id }) => acceptances.remove(id),
);

export function startRinging(ring: Omit<Ring, keyof Stored | 'end'>): void {
  const { callerId, calleeId } = ring;
  if (!mayCall(callerId, calleeId)) refuse('无法呼叫对方');
  hangUp(callerId, calleeId);
  acceptances.remove(callerId);
  rings.add({ ...ring, end: Date.now() + RING_TIME });
}

export function calledAs(callerId: string, calleeId: string): string | undefined {
  return ringOf(callerId, calleeId)?.calledAs;
}

/** Keeps what a caller may miss whose line is down just then, while the callee waits in the room. */
export function noteAcceptance(callerId: string, calleeId: string, text: string): void {
  acceptances.add({ id: callerId, calleeId, text, end: Date.now() + RING_TIME });
}

/**
 * A call that came while the callee's app was starting, or between two connections, would ring for the caller alone. An
 * app that no longer calls ignores an acceptance.
 */
export function repeatRings(userId: string): void {
  const accepted = acceptances.get(userId);
  if (accepted) publish(userId, accepted.text);
  const missed = rings.filter(({ calleeId, end }) => calleeId === userId && end > Date.now());
  missed.forEach(({ text }) => publish(userId, text));
}

export function requireRinging(callerId: string, calleeId: string): Readonly<Ring> {
  const ring = ringOf(callerId, calleeId);
  return ring && ring.end > Date.now() ? ring : refuse('对方已挂断');
}

/** For either side's own signal, which tells the other. A callee who has accepted waits no more. */
export function hangUp(userId: string, partnerId: string): void {
  const ring = ringOf(userId, partnerId);
  if (ring) rings.remove(ring.id);
  if (acceptances.get(partnerId)?.calleeId === userId) acceptances.remove(partnerId);
}

/** Takes the answer of the callee's login with this token, and stops the ring on the others. */
export function answerCall(callerId: string, calleeId: string, code: CallSignal['code'], token: string): void {
  const ring = code === 'accept' ? requireRinging(callerId, calleeId) : ringOf(callerId, calleeId);
  if (!ring) return;
  if (code === 'accept' && ring.isPurchase) agreeOnRoom(roomName('caller', callerId), callerId, calleeId);
  // A device may be busy with an earlier call of the same caller, who now gives up both.
  silence(ring, code === 'busying' ? undefined : token);
}

/** A caller whose app is gone can neither hang up nor come into the room. */
export function endCallsOf(callerId: string): void {
  rings.filter((ring) => ring.callerId === callerId).forEach((ring) => silence(ring));
}

function ringOf(callerId: string, calleeId: string): Readonly<Ring> | undefined {
  return rings.find((ring) => ring.callerId === callerId && ring.calleeId === calleeId);
}

function silence({ id, callerId, calleeId }: Ring, exceptToken?: string): void {
  rings.remove(id);
  push(calleeId, { type: 'call', code: 'hangup', userId: callerId }, { except: exceptToken });
}
