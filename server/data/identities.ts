import type { AnswererState, CharityFlag, UserAnswerer } from '@/records/answerer';
import type { UserAsker } from '@/records/asker';
import { onDeadline } from '../frame/deadlines';
import { reviewEndFromNow } from '../frame/settings';
import { Kind, type Fresh, type Stored } from '../frame/store';
import { placeOf, requireLabel } from './labels';
import { faceOf, requireUser, users } from './users';

/** A label that a user follows. */
export interface Asker extends Stored {
  userId: string;
  labelCode: string;
}

/** A user's qualification for a label. */
export interface Answerer extends Stored {
  userId: string;
  labelCode: string;
  state: AnswererState;
  /** 1 to 3 once certified, 0 before. */
  level: number;
  free: CharityFlag;
  pictures: string[];
  auditMind: string;
  goodjobs: number;
  badjobs: number;
  /** When the running review ends, in milliseconds. */
  reviewEnd?: number;
}

const MIDDLING_STARS = 3;

/** Signings count in it too, because one operation takes either kind of id. */
export const ANSWERER_SEQUENCE = 'answerer';

export const askers = new Kind<Asker>('asker', { owners: ['userId'] });
export const answerers = new Kind<Answerer>('answerer', { owners: ['userId'], sequence: ANSWERER_SEQUENCE });
const certified = answerers.index(({ labelCode, state }) => (state === '2' ? [labelCode] : []));
const identitiesOf = answerers.index(({ userId, labelCode }) => [`${userId} ${labelCode}`]);

// No staff reviews here: an applicant is approved at the account's level, or refused if the proof is gone.
onDeadline(
  answerers,
  ({ state, reviewEnd = 0 }) => (state === '1' ? reviewEnd : undefined),
  ({ id, userId, pictures }) =>
    answerers.update(id, pictures.length ? { state: '2', level: requireUser(userId).level } : { state: '-1' }),
);

export function startReview(id: string): void {
  answerers.update(id, { state: '1', reviewEnd: reviewEndFromNow() });
}

/** Everybody who may answer under a label, each with their level there. */
export function certifiedOn(labelCode: string): Readonly<Answerer>[] {
  return certified(labelCode);
}

/** A user's identity on a label, in whatever state. */
export function answererOf(userId: string, labelCode: string): Readonly<Answerer> | undefined {
  return identitiesOf(`${userId} ${labelCode}`).at(0);
}

/** Counts a rating for the label and, if it is good, in the profile. Three stars are neither good nor bad. */
export function countRating(userId: string, labelCode: string, stars: number): void {
  if (stars === MIDDLING_STARS) return;
  const counter = stars > MIDDLING_STARS ? 'goodjobs' : 'badjobs';
  const identity = answererOf(userId, labelCode);
  if (identity) answerers.update(identity.id, { [counter]: identity[counter] + 1 });
  const user = users.get(userId);
  if (user && counter === 'goodjobs') users.update(userId, { goodjob: user.goodjob + 1 });
}

export function askerOf(userId: string, labelCode: string): Readonly<Asker> | undefined {
  return askers.find((asker) => asker.userId === userId && asker.labelCode === labelCode);
}

/** Makes the user follow a label, unless they do already. */
export function follow(userId: string, labelCode: string): void {
  if (!askerOf(userId, labelCode)) askers.add({ userId, labelCode: requireLabel(labelCode).id });
}

export function identitiesHeldBy(userId: string): Readonly<Answerer>[] {
  return answerers.filter((identity) => identity.userId === userId);
}

/** Gives the user an identity on a label, unless they have one. Who answers for charity does so there too. */
export function enrol(userId: string, labelCode: string): void {
  if (answererOf(userId, labelCode)) return;
  const free = identitiesHeldBy(userId).some((identity) => identity.free === 'y') ? 'y' : 'n';
  answerers.add({ ...newAnswerer(userId, labelCode), free });
}

/** An identity as it starts: new, and without proof. */
export function newAnswerer(userId: string, labelCode: string): Fresh<Answerer> {
  return { userId, labelCode, state: '0', level: 0, free: 'n', pictures: [], auditMind: '', goodjobs: 0, badjobs: 0 };
}

/** Nobody reviews an asker, so each counts as approved: in a lower state a charity label would read "审核中". */
export function askerRow({ id, userId, labelCode, createTime }: Asker): UserAsker {
  const free = requireLabel(labelCode).isCharity ? 'Y' : 'N';
  return { id, userId, ...placeOf(labelCode), state: '2', free, createTime };
}

export function answererRow(answerer: Answerer): UserAnswerer {
  const { id, userId, labelCode, state, level, free, pictures, auditMind, goodjobs, badjobs } = answerer;
  const { name, avatar } = faceOf(userId);
  const person = { userId, userName: name, avatar, cityName: requireUser(userId).cityName };
  const proof = { certUrl: pictures.join(), auditMind };
  return { id, ...person, ...placeOf(labelCode), state, level, free, ...proof, goodjobs, badjobs };
}
