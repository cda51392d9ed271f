import { SOLVE_CODE } from '@/records/push-messages';
import { roomOfQuestion } from '@/records/room-name';
import { onDeadline } from '../../frame/deadlines';
import { Expiring } from '../../frame/expiring';
import { Kind, type Stored } from '../../frame/store';
import { HOUR, MINUTE, SECOND } from '../../frame/time';
import { isLoginAtHand, presenceEvents } from '../../push/presence';
import { tell } from '../../push/solve-news';
import { isInLiveRoom } from '../room-seats';
import { questions, type Question } from './questions';

/** How long the asker's other questions rest because she is on her way. */
const REST_TIME = MINUTE;
/** How long only the device is called that has asked or answered. Over a slow line it needs most of this itself. */
const HEAD_START = 20 * SECOND;

/** Calls a party of a question that was taken into its room, for as long as they are missed there. */
interface Summons extends Stored {
  questionId: string;
  userId: string;
  roomId: string;
  /** Set while only one device is called: until when. */
  headStartEnd?: number;
  /** Set while the asker's other questions rest for it: until when. */
  restEnd?: number;
}

const summonses = new Kind<Summons>('summons', { owners: ['userId'] });
/** The logins that have asked or answered, by question and user. */
const logins = new Expiring<string>(HOUR);

const isRunning = ({ questionId }: Summons) => questions.get(questionId)?.state === '1';
const keyOf = (questionId: string, userId: string) => `${questionId} ${userId}`;

onDeadline(
  summonses,
  (summons) => {
    const { headStartEnd = Infinity, restEnd = Infinity } = summons;
    return isRunning(summons) ? Math.min(headStartEnd, restEnd) : 0;
  },
  (summons) => {
    const { id, userId, headStartEnd = Infinity } = summons;
    if (!isRunning(summons)) return withdraw(summons);
    if (headStartEnd <= Date.now()) {
      summonses.update(id, { headStartEnd: undefined });
      return repeatSummons(userId);
    }
    summonses.update(id, { restEnd: undefined });
    presenceEvents.emit('moved', userId);
  },
);

/** Notes with which device a party takes part. */
export function noteLogin(questionId: string, userId: string, token: string): void {
  logins.set(keyOf(questionId, userId), token);
}

/** Calls both parties of a question that was just taken. The device that has taken it is surely there. */
export function summonParties({ id, askerId, answererId, channelCode }: Question): void {
  const summons = { questionId: id, roomId: roomOfQuestion(id, channelCode) };
  const hasAskingDevice = isLoginAtHand(askerId, logins.get(keyOf(id, askerId)) ?? '');
  const [headStartEnd, restEnd] = [Date.now() + HEAD_START, Date.now() + REST_TIME];
  summonses.add({ ...summons, userId: askerId, restEnd, ...(hasAskingDevice && { headStartEnd }) });
  summonses.add({ ...summons, userId: answererId, headStartEnd });
  [askerId, answererId].forEach(repeatSummons);
}

/** A push that came during a reload or on a dead line is lost, and would leave the other party alone in the room. */
export function repeatSummons(userId: string): void {
  const summons = summonses.filter((summons) => summons.userId === userId && isRunning(summons)).at(-1);
  if (!summons || isInLiveRoom(userId)) return;
  const { questionId, headStartEnd = 0 } = summons;
  const question = questions.get(questionId)!;
  const only = headStartEnd > Date.now() ? logins.get(keyOf(questionId, userId)) : undefined;
  tell(userId, userId === question.askerId ? SOLVE_CODE.taken : SOLVE_CODE.expected, question, { only });
}

/** Who has been in the room needs no more calling. */
export function noteArrival(userId: string, roomId: string): void {
  const followed = summonses.find((summons) => summons.userId === userId && summons.roomId === roomId);
  if (followed) withdraw(followed);
}

function withdraw({ id, userId }: Summons): void {
  summonses.remove(id);
  presenceEvents.emit('moved', userId);
}
