import { LOST_GRAB_TEXT, OWN_GRAB_TEXT, SOLVE_CODE, type SolveMessage } from '@/records/push-messages';
import { isLive } from '@/records/question';
import { onDeadline } from '../../frame/deadlines';
import { Expiring } from '../../frame/expiring';
import { refuse } from '../../frame/operation';
import { isOnline, stateOf } from '../../push/presence';
import { tell } from '../../push/solve-news';
import { FORMER_USER, Kind, type Stored } from '../../frame/store';
import { HOUR, MINUTE, SECOND } from '../../frame/time';
import { channelAdmits } from '../channels/members';
import { goodsIdOf } from '../goods/asked';
import { sellersOf } from '../goods/staff';
import { answererOf, certifiedOn } from '../identities';
import { inform } from '../notices';
import { mayCall } from '../pairing/calling';
import { isInLiveRoom } from '../room-seats';
import { changeQuestion, namedAnswerers, questions, requireQuestion, type Question } from './questions';
import { abandon } from './billing';
import { holdLabel } from './held-labels';
import { isBlacklisted, isListed } from '../rosters';
import { noteLogin, summonParties } from './summonses';

const OFFER_TIME = 60 * SECOND;
const HEAD_START = 5 * SECOND;
const DISPATCH_TIME = 15 * MINUTE;
/** How much longer her app can make a task of her question: a phone may sleep through the end of the search. */
const TASK_CHANCE = HOUR;
/** An app that has just got an offer loads its question, and may not have heard of the end yet. */
const LINGER_TIME = 10 * SECOND;

interface Offer {
  userId: string;
  /** When it ends, in milliseconds; 0 once its end has been acted on. */
  end: number;
  isRefused?: true;
}

/** The search for somebody to answer a live question, under the question's id. It goes soon after it is over. */
interface Dispatch extends Stored {
  end: number;
  offers: Offer[];
  /** Whether the asker has heard that nobody is left. */
  isAskerTold: boolean;
  /** Set while only the asker's white list gets the question: until when at the longest. */
  headStartEnd?: number;
  /** While the asker is in another lesson or on her way into it: a second grab would pull her out. */
  isResting?: true;
  isOver?: true;
}

const dispatches = new Kind<Dispatch>('dispatch', {
  nestedParties: ({ offers }, swap) => ({ offers: offers.map((offer) => ({ ...offer, userId: swap(offer.userId) })) }),
});

/** Who has gone while their offers ran. A broken line takes hundreds away at once, so that is not written down. */
const gone = new Expiring<true>(OFFER_TIME);

const isOpen = ({ userId, end }: Offer) => end > Date.now() && !gone.get(userId);

onDeadline(dispatches, nextReview, ({ id }) => review(id));
onDeadline(questions, endOfChance, ({ id, askerId, labelName }) => {
  abandon(id, '-1');
  inform(askerId, '答疑', `${labelName}提问无人接单，已取消`, '费用已退回，您可以重新提问。');
});

/** Acts on a user who has come, gone or become free. */
export function followUser(userId: string): void {
  if (isOnline(userId)) {
    gone.delete(userId);
    return offerNext([userId]);
  }
  const missing = dispatches.filter(({ id, isOver }) => !isOver && hasOpenOffer(id, userId));
  gone.set(userId, true);
  missing.forEach(({ id }) => review(id));
}

/** Acts on a user who has entered or left a live room, or is no longer awaited in one. */
export function followMove(userId: string): void {
  for (const question of searchesOf(userId)) {
    if (isInLiveRoom(userId)) {
      rest(question);
    } else {
      dispatches.update(question.id, { isResting: undefined });
      resume(question);
    }
  }
  offerNext([userId]);
}

function searchesOf(askerId: string): Readonly<Question>[] {
  const running = dispatches.filter(({ isOver }) => !isOver).map(({ id }) => requireQuestion(id));
  return running.filter((question) => question.askerId === askerId);
}

function rest(question: Question): void {
  dispatches.update(question.id, { isResting: true });
  const waiting = offersOf(question.id)
    .filter(isOpen)
    .map(({ userId }) => userId);
  endOffers(question.id, waiting);
  waiting.forEach((userId) => tell(userId, SOLVE_CODE.cancelled, question));
  offerNext(waiting, question.id);
}

function resume(question: Question): void {
  const isDue = (userId: string) => !hasOpenOffer(question.id, userId) && !offerOf(question.id, userId)?.isRefused;
  offer(question, candidates(question).filter(isDue));
  review(question.id);
}

/** Offers a new question to all who may answer it and are free; first to those on the asker's white list. */
export function startDispatch(question: Question): void {
  const { id, askerId } = question;
  const isForAll = !namedAnswerers(question).length && !goodsIdOf(question);
  const hasHeadStart = isForAll && candidates(question).some((userId) => isListed(askerId, 'white', userId));
  const headStartEnd = hasHeadStart ? Date.now() + HEAD_START : undefined;
  dispatches.add({ id, end: Date.now() + DISPATCH_TIME, offers: [], isAskerTold: false, headStartEnd });
  offer(question, candidates(question));
  review(id);
}

/** The first to come wins, and is called into the room. The user's other devices learn that it is taken. */
export function grab(id: string, userId: string, token: string): void {
  const question = requireQuestion(id);
  const { state, answererId } = question;
  if (state !== '0' && answererId === userId) refuse(OWN_GRAB_TEXT);
  if (state !== '0') refuse(answererId ? LOST_GRAB_TEXT : '用户答疑取消');
  if (!isOffered(id) || !hasOpenOffer(id, userId) || !isAdmitted(userId, question)) refuse('派单已结束');
  const taken = changeQuestion(id, { state: '1', answererId: userId });
  holdLabel(taken);
  noteLogin(id, userId, token);
  summonParties(taken);
  tell(userId, SOLVE_CODE.taken, taken, { except: token });
  // Before the offers end: each leads its user on to a next question, which must not be one of these.
  searchesOf(taken.askerId).forEach(({ id }) => dispatches.update(id, { isResting: true }));
  endDispatch(taken, SOLVE_CODE.taken);
  searchesOf(taken.askerId).forEach(rest);
}

/** Since the offer a channel or a goods may have dropped the user, or one of the two have blocked the other. */
function isAdmitted(userId: string, question: Question): boolean {
  if (isBlacklisted(userId, question.askerId)) return false;
  return goodsIdOf(question) ? isQualified(userId, question) : channelAdmits(userId, question);
}

/** Also takes a refusal that comes after the offer has ended, as the app's own does when its minute is up. */
export function reject(id: string, userId: string, token: string): void {
  if (!offerOf(id, userId) || dispatches.get(id)?.isOver) return;
  const wasOpen = hasOpenOffer(id, userId);
  putOffers(id, [{ userId, end: 0, isRefused: true }]);
  review(id);
  if (!wasOpen) return;
  tell(userId, SOLVE_CODE.cancelled, requireQuestion(id), { except: token });
  offerNext([userId], id);
}

/** Whether somebody may still take this live question. */
export function isOffered(id: string): boolean {
  const dispatch = dispatches.get(id);
  return !!dispatch && !dispatch.isOver;
}

/** Ends the search for a question that no longer needs one, if it is still running. */
export function withdrawOffers(question: Question): void {
  if (isOffered(question.id)) endDispatch(question, SOLVE_CODE.cancelled);
}

/** Whether the question's dispatch, running or just over, has come to this user. */
export function wasOffered(id: string, userId: string): boolean {
  return !!offerOf(id, userId);
}

/** Ends the search, and tells those whose offer is still open. */
function endDispatch(question: Question, code: SolveMessage['code']): void {
  const waiting = offersOf(question.id)
    .filter((offer) => isOpen(offer) && offer.userId !== question.answererId)
    .map(({ userId }) => userId);
  waiting.forEach((userId) => tell(userId, code, question));
  dispatches.update(question.id, { isOver: true, end: Date.now() + LINGER_TIME });
  offerNext(waiting, question.id);
}

function nextReview({ id, end, offers, headStartEnd = end, isOver }: Dispatch): number {
  if (isOver) return end;
  if (requireQuestion(id).askerId === FORMER_USER) return 0;
  return Math.min(end, headStartEnd, ...offers.map((offer) => offer.end || end));
}

/** Acts on what the passing time, or an offer that has ended, means for a dispatch. */
function review(id: string): void {
  const dispatch = dispatches.get(id);
  if (!dispatch) return;
  const question = requireQuestion(id);
  if (dispatch.isOver) {
    if (dispatch.end <= Date.now()) dispatches.remove(id);
  } else if (dispatch.end <= Date.now() || question.askerId === FORMER_USER) {
    endDispatch(canBecomeTask(question) ? question : abandon(id, '-1'), SOLVE_CODE.cancelled);
  } else if (isHeadStartSpent(dispatch)) {
    dispatches.update(id, { headStartEnd: undefined });
    resume(question);
  } else {
    reviewOffers(dispatch, question);
  }
}

/** Whether its asker's app may still have to post it as a task, as she has chosen. */
function canBecomeTask({ askerId, imgUrl, batch, channelCode }: Question): boolean {
  return askerId !== FORMER_USER && !!imgUrl && batch !== '1' && !goodsIdOf({ channelCode });
}

function endOfChance(question: Question): number | undefined {
  const { id, state, stateTime } = question;
  return state === '0' && isLive(question) && !isOffered(id) ? stateTime + DISPATCH_TIME + TASK_CHANCE : undefined;
}

function isHeadStartSpent({ headStartEnd, offers }: Dispatch): boolean {
  return !!headStartEnd && (headStartEnd <= Date.now() || !offers.some(isOpen));
}

function reviewOffers({ id, offers, isAskerTold, isResting }: Dispatch, question: Question): void {
  const lapsed = offers.filter(({ end }) => end && end <= Date.now()).map(({ userId }) => userId);
  if (lapsed.length) endOffers(id, lapsed);
  offerNext(lapsed, id);
  if (isAskerTold || isResting || isInLiveRoom(question.askerId) || offersOf(id).some(isOpen)) return;
  dispatches.update(id, { isAskerTold: true });
  tell(question.askerId, SOLVE_CODE.nobody, question);
}

/**
 * Sends free users the newest question that each may get, for the app shows one at a time; even one whose offer is
 * still open, for the app drops what arrives while its user is busy. It also drops what it has shown before and then
 * never reports back, so the end of an offer leads on to the next older question.
 */
function offerNext(userIds: string[], endedId?: string): void {
  const all = dispatches.all();
  const older = endedId
    ? all.slice(
        0,
        all.findIndex(({ id }) => id === endedId),
      )
    : all;
  const running = older.filter(({ end, isOver }) => !isOver && end > Date.now()).toReversed();
  let waiting = userIds.filter((userId) => stateOf(userId) === '1');
  for (const { id, offers } of running) {
    if (!waiting.length) return;
    const question = requireQuestion(id);
    const refusedBy = new Set(offers.filter(({ isRefused }) => isRefused).map(({ userId }) => userId));
    const fitting = new Set(waiting.filter((userId) => !refusedBy.has(userId) && mayGet(question, userId)));
    if (fitting.size) offer(question, [...fitting]);
    waiting = waiting.filter((userId) => !fitting.has(userId));
  }
}

/** Who may get the question now. */
function candidates(question: Question): string[] {
  const pool = goodsIdOf(question) ? sellersOf(goodsIdOf(question)) : namedAnswerers(question);
  const all = pool.length ? pool : certifiedOn(question.labelCode).map(({ userId }) => userId);
  return all.filter((userId) => mayGet(question, userId));
}

function mayGet(question: Question, userId: string): boolean {
  return isWithinReach(userId, question) && isQualified(userId, question);
}

/**
 * Whether the asker has named the user, whom she may also call, or else whether they are certified at the asked level or
 * above. In a channel only its own answerers count, and names choose among them: else a member could pay a friend from its
 * balance. A goods is answered by its owner and staff alone.
 */
function isQualified(userId: string, question: Question): boolean {
  if (goodsIdOf(question)) return sellersOf(goodsIdOf(question)).includes(userId);
  const named = namedAnswerers(question);
  if (named.length && !named.includes(userId)) return false;
  if (named.length && !question.channelCode && mayCall(question.askerId, userId)) return true;
  const identity = answererOf(userId, question.labelCode);
  return identity?.state === '2' && identity.level >= question.answererLevel && channelAdmits(userId, question);
}

function isWithinReach(userId: string, { id, askerId }: Question): boolean {
  const { headStartEnd, isResting } = dispatches.get(id) ?? {};
  if (isResting || (headStartEnd && !isListed(askerId, 'white', userId))) return false;
  const isFree = stateOf(userId) === '1' && ![userId, askerId].some(isInLiveRoom);
  return isFree && userId !== askerId && !isBlacklisted(userId, askerId);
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

function hasOpenOffer(id: string, userId: string): boolean {
  const own = offerOf(id, userId);
  return !!own && isOpen(own);
}

function endOffers(id: string, userIds: string[]): void {
  putOffers(
    id,
    userIds.map((userId) => ({ userId, end: 0 })),
  );
}

/** Stores offers in place of what their users had. */
function putOffers(id: string, offers: Offer[]): void {
  const replaced = new Set(offers.map(({ userId }) => userId));
  const others = offersOf(id).filter(({ userId }) => !replaced.has(userId));
  dispatches.update(id, { offers: [...others, ...offers] });
}
