import { LOST_GRAB_TEXT, SOLVE_CODE, type SolveMessage } from '@/records/push-messages';
import { guarded, onDeadline } from '../frame/deadlines';
import { refuse } from '../frame/operation';
import { isOnline, presenceEvents, stateOf } from '../push/presence';
import { push } from '../push/publish';
import { FORMER_USER, Kind, type Stored } from '../frame/store';
import { MINUTE, SECOND } from '../frame/time';
import { certifiedOn } from './identities';
import { changeQuestion, namedAnswerers, requireQuestion, type Question } from './questions';
import { abandon } from './questions/billing';
import { isBlacklisted } from './rosters';

const OFFER_TIME = 60 * SECOND;
const DISPATCH_TIME = 15 * MINUTE;
/** An app that has just got an offer loads its question, and may not have heard of the end yet. */
const LINGER_TIME = 10 * SECOND;

interface Offer {
  userId: string;
  /** When it ends or has ended, in milliseconds. */
  end: number;
  isRefused?: true;
}

/** The search for somebody to answer a live question, under the question's id. It goes soon after it is over. */
interface Dispatch extends Stored {
  end: number;
  offers: Offer[];
  /** Whether the asker has heard that nobody is left. */
  isAskerTold: boolean;
  isOver?: true;
}

const dispatches = new Kind<Dispatch>('dispatch', {
  nestedParties: ({ offers }, swap) => ({ offers: offers.map((offer) => ({ ...offer, userId: swap(offer.userId) })) }),
});

const isOpen = ({ end }: Offer) => end > Date.now();

onDeadline(dispatches, nextReview, ({ id }) => review(id));

/** Follows who comes and goes, until the answered function is called. */
export function runDispatch(): () => void {
  const follow = (userId: string) => guarded(() => dispatches.all().forEach(({ id }) => followUser(id, userId)));
  presenceEvents.on('changed', follow);
  return () => presenceEvents.off('changed', follow);
}

/** Offers a new question to all who may answer it and are free. */
export function startDispatch(question: Question): void {
  const { id } = question;
  dispatches.add({ id, end: Date.now() + DISPATCH_TIME, offers: [], isAskerTold: false });
  offer(question, candidates(question));
  review(id);
}

/** The first to come wins, and is the only one who is not told so by a push. */
export function grab(id: string, userId: string): void {
  const { state, answererId } = requireQuestion(id);
  if (state !== '0') refuse(answererId ? LOST_GRAB_TEXT : '用户答疑取消');
  const own = offerOf(id, userId);
  if (!own || !isOpen(own) || dispatches.get(id)?.isOver) refuse('派单已结束');
  const taken = changeQuestion(id, { state: '1', answererId: userId });
  tell(taken.askerId, SOLVE_CODE.taken, taken);
  endDispatch(taken, SOLVE_CODE.taken);
}

/** Also takes a refusal that comes after the offer has ended, as the app's own does when its minute is up. */
export function reject(id: string, userId: string): void {
  if (!offerOf(id, userId)) return;
  putOffers(id, [{ userId, end: 0, isRefused: true }]);
  review(id);
}

/** Ends the search for a question that no longer needs one, if it is still running. */
export function withdrawOffers(question: Question): void {
  const dispatch = dispatches.get(question.id);
  if (dispatch && !dispatch.isOver) endDispatch(question, SOLVE_CODE.cancelled);
}

/** Whether the question's dispatch, running or just over, has come to this user. */
export function wasOffered(id: string, userId: string): boolean {
  return !!offerOf(id, userId);
}

/** Ends the search, and tells those whose offer is still open. */
function endDispatch(question: Question, code: SolveMessage['code']): void {
  const waiting = offersOf(question.id).filter((offer) => isOpen(offer) && offer.userId !== question.answererId);
  waiting.forEach(({ userId }) => tell(userId, code, question));
  dispatches.update(question.id, { isOver: true, end: Date.now() + LINGER_TIME });
}

function nextReview({ id, end, offers, isAskerTold, isOver }: Dispatch): number {
  if (isOver) return end;
  if (requireQuestion(id).askerId === FORMER_USER) return 0;
  return isAskerTold ? end : Math.min(end, Math.max(0, ...offers.map((offer) => offer.end)));
}

/** Acts on what the passing time, or an offer that has ended, means for a dispatch. */
function review(id: string): void {
  const dispatch = dispatches.get(id);
  if (!dispatch) return;
  const question = requireQuestion(id);
  if (dispatch.isOver) {
    if (dispatch.end <= Date.now()) dispatches.remove(id);
  } else if (dispatch.end <= Date.now() || question.askerId === FORMER_USER) {
    endDispatch(abandon(id, '-1'), SOLVE_CODE.cancelled);
  } else if (!dispatch.isAskerTold && !dispatch.offers.some(isOpen)) {
    dispatches.update(id, { isAskerTold: true });
    tell(question.askerId, SOLVE_CODE.nobody, question);
  }
}

/** An offer that is still open is sent again: the app drops what arrives while its user is busy. */
function followUser(id: string, userId: string): void {
  if (dispatches.get(id)?.isOver) return;
  const own = offerOf(id, userId);
  if (own && isOpen(own) && !isOnline(userId)) {
    putOffers(id, [{ userId, end: 0 }]);
    review(id);
  } else if (stateOf(userId) === '1' && !own?.isRefused) {
    const question = requireQuestion(id);
    if (candidates(question).includes(userId)) offer(question, [userId]);
  }
}

/** Who may get the question now. */
function candidates(question: Question): string[] {
  const named = namedAnswerers(question);
  const qualified = named.length ? named : certifiedOn(question.labelCode).map(({ userId }) => userId);
  return qualified.filter(
    (userId) => userId !== question.askerId && stateOf(userId) === '1' && !isBlacklisted(userId, question.askerId),
  );
}

function offer(question: Question, userIds: string[]): void {
  const offers = userIds.map((userId) => ({ userId, end: Date.now() + OFFER_TIME }));
  putOffers(question.id, offers);
  userIds.forEach((userId) => tell(userId, SOLVE_CODE.offer, question));
}

function offersOf(id: string): Offer[] {
  return dispatches.get(id)?.offers ?? [];
}

function offerOf(id: string, userId: string): Offer | undefined {
  return offersOf(id).find((offer) => offer.userId === userId);
}

/** Stores offers in place of what their users had. */
function putOffers(id: string, offers: Offer[]): void {
  const others = offersOf(id).filter((old) => !offers.some(({ userId }) => userId === old.userId));
  dispatches.update(id, { offers: [...others, ...offers] });
}

export function tell(userId: string, code: SolveMessage['code'], { id, askerId, channelCode, state }: Question): void {
  push(userId, { type: 'solve', code, tid: id, uid: askerId, channelCode, state });
}
