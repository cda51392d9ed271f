import { isStanding, type MemberAnswerer, type SigningState } from '@/records/answerer';
import { onDeadline } from '../frame/deadlines';
import { refuse } from '../frame/operation';
import { Kind, type Stored } from '../frame/store';
import { ANSWERER_SEQUENCE, answerers } from './identities';
import { placeOf } from './labels';
import { heldBy, isRunning, plans, type Plan } from './money/memberships';
import { isBlacklisted } from './rosters';
import { requireUser } from './users';

const NO_SIGNING = '没有这项签约';

/** Between the asker `userId` and the identity `answererId`, whose label and level it keeps in case that is deleted. */
export interface Signing
  extends Stored, Pick<MemberAnswerer, 'userId' | 'answererId' | 'answererUserId' | 'labelCode' | 'level' | 'state'> {
  /** Whose slot it takes. It names no purchase, so it outlives a renewal. */
  planId: string;
}

/** As they were last written down. Who wants to know how they stand asks `signings`. */
export const signingRecords = new Kind<Signing>('signing', {
  owners: ['userId', 'answererUserId'],
  sequence: ANSWERER_SEQUENCE,
});

// Written down, or a later purchase of the plan would bring them back.
onDeadline(signingRecords, (signing) => (hasLapsed(signing) ? 0 : undefined), end);

const recordsOf = signingRecords.index(({ userId, answererUserId }) => [userId, answererUserId]);

/** The signings as they stand: one that has lost its membership or its identity is over at once. */
export function signings(): Readonly<Signing>[] {
  return signingRecords.all().map(asItStands);
}

/** Those in which the user takes part, on either side. */
export function signingsOf(userId: string): Readonly<Signing>[] {
  return recordsOf(userId).map(asItStands);
}

export function signingWithId(id: string): Readonly<Signing> | undefined {
  const signing = signingRecords.get(id);
  return signing && asItStands(signing);
}

/** The asker's signing with this identity, or with a former one of its holder on the same label. */
export function signingOf(userId: string, answererId: string): Readonly<Signing> | undefined {
  const own = signingsOf(userId).filter((signing) => signing.userId === userId);
  const identity = answerers.get(answererId);
  return (
    own.find((signing) => signing.answererId === answererId) ??
    own.find((signing) => signing.answererUserId === identity?.userId && signing.labelCode === identity.labelCode)
  );
}

export function slotsInUse(userId: string, planId: string): number {
  return signingsOf(userId).filter(
    (signing) => signing.userId === userId && signing.planId === planId && isStanding(signing),
  ).length;
}

/** Whether either has signed the other, or asked to. */
export function areSigned(one: string, other: string): boolean {
  return signingsOf(one).some(
    (signing) => isStanding(signing) && [signing.userId, signing.answererUserId].includes(other),
  );
}

/** The asker's request. One that stands already stays as it is, and nothing is answered. */
export function applyForSigning(userId: string, answererId: string): Readonly<Signing> | undefined {
  const former = signingOf(userId, answererId);
  if (former && isStanding(former)) return undefined;
  const request = { ...termsOf(userId, answererId), state: 'RE' } as const;
  return former ? signingRecords.update(former.id, request) : signingRecords.add(request);
}

/**
 * The answerer's reply; one that is repeated answers nothing. A refusal has given its slot back, so accepting after all
 * needs what a request needs.
 */
export function replyToSigning(
  id: string,
  answererUserId: string,
  state: Extract<SigningState, 'OK' | 'NO'>,
): Readonly<Signing> | undefined {
  const signing = signingWithId(id);
  if (signing?.answererUserId !== answererUserId) refuse(NO_SIGNING);
  if (signing.state === state) return undefined;
  if (signing.state === 'RE') return signingRecords.update(id, { state });
  if (signing.state === 'NO')
    return signingRecords.update(id, { ...termsOf(signing.userId, signing.answererId), state });
  return refuse(signing.state === 'OK' ? '已经签约，如需结束请解约' : '签约已解除');
}

/** In `id` the asker names the identity, the answerer the signing. */
export function closeSigning(userId: string, id: string): void {
  const named = signingWithId(id);
  end((named?.answererUserId === userId ? named : signingOf(userId, id)) ?? refuse(NO_SIGNING));
}

export function signingRow({
  id,
  userId,
  answererId,
  answererUserId,
  labelCode,
  level,
  state,
}: Signing): MemberAnswerer {
  const { labelName, sceneName } = placeOf(labelCode);
  const { name: userName, avatar } = requireUser(userId);
  const { name: answererName, avatar: answererAvatar, cityName } = requireUser(answererUserId);
  // An identity that he has given up can't be signed, so his profile offers nothing for it.
  const presentId = answerers.get(answererId) ? answererId : '';
  const answerer = { answererId: presentId, answererUserId, answererName, answererAvatar, cityName, level };
  return { id, labelCode, labelName, sceneName, state, ...answerer, userId, userName, avatar, userAvatar: avatar };
}

/** What a signing of the identity would stand on now. Refuses with what is missing. */
function termsOf(userId: string, answererId: string): Omit<Signing, keyof Stored | 'state'> {
  const identity = answerers.get(answererId);
  if (identity?.state !== '2') refuse('该老师没有这项认证，无法签约');
  const { userId: answererUserId, labelCode, level } = identity;
  if (answererUserId === userId) refuse('不能与自己签约');
  if (isBlacklisted(userId, answererUserId)) refuse('存在黑名单关系，无法签约');
  const covering = runningPlans(userId).filter(({ labelCodes }) => labelCodes.includes(labelCode));
  if (!covering.length) refuse('没有包含该标签的生效套餐，无法签约');
  const fitting = covering.filter(({ answererLevel }) => Number(answererLevel) === level);
  if (!fitting.length) refuse('老师的等级与套餐不符，无法签约');
  const plan = fitting.find(({ id, answererNum }) => slotsInUse(userId, id) < answererNum);
  return {
    userId,
    answererId,
    answererUserId,
    labelCode,
    level,
    planId: plan?.id ?? refuse('签约权已用满，无法发起新的签约'),
  };
}

function runningPlans(userId: string): Readonly<Plan>[] {
  return heldBy(userId)
    .filter(isRunning)
    .flatMap(({ memId }) => plans.get(memId) ?? []);
}

function asItStands(signing: Readonly<Signing>): Readonly<Signing> {
  return hasLapsed(signing) ? { ...signing, state: 'DL' } : signing;
}

function hasLapsed({ state, userId, answererId, planId }: Signing): boolean {
  return state !== 'DL' && !(answerers.get(answererId) && runningPlans(userId).some(({ id }) => id === planId));
}

function end({ id }: Signing): void {
  signingRecords.update(id, { state: 'DL' });
}
