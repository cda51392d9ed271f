import { SOLVE_CODE } from '@/records/push-messages';
import { roomOfQuestion } from '@/records/room-name';
import { onDeadline } from '../../frame/deadlines';
import { Kind, type Stored } from '../../frame/store';
import { Expiring } from '../../frame/expiring';
import { HOUR, MINUTE, SECOND } from '../../frame/time';
import { isLoginOnline, presenceEvents } from '../../push/presence';
import { tell } from '../../push/solve-news';
import { requireQuestion, type Question } from './questions';

const SUMMONS_TIME = MINUTE;
/** How long only the device that has asked is called. */
const HEAD_START = 8 * SECOND;

/** The logins that have asked, by question. */
const askingLogins = new Expiring<string>(HOUR);

/** Calls the asker of a question that was just taken into its room, under the question's id. */
interface Summons extends Stored {
  askerId: string;
  roomId: string;
  end: number;
  /** Set while only the device that has asked is called: until when. */
  headStartEnd?: number;
}

const summonses = new Kind<Summons>('summons', { owners: ['askerId'] });

onDeadline(
  summonses,
  ({ end, headStartEnd = end }) => headStartEnd,
  (summons) => {
    if (!summons.headStartEnd) return withdraw(summons);
    summonses.update(summons.id, { headStartEnd: undefined });
    repeatSummons(summons.askerId);
  },
);

export function noteAskingLogin(id: string, token: string): void {
  askingLogins.set(id, token);
}

export function summonAsker(question: Question): void {
  const { id, askerId, channelCode } = question;
  const roomId = roomOfQuestion(id, channelCode);
  const isThere = isLoginOnline(askerId, askingLogins.get(id) ?? '');
  const headStartEnd = isThere ? Date.now() + HEAD_START : undefined;
  summonses.add({ id, askerId, roomId, end: Date.now() + SUMMONS_TIME, headStartEnd });
  repeatSummons(askerId);
}

/** A push that came during a reload or on a dead line is lost, and would leave the teacher alone in the room. */
export function repeatSummons(userId: string): void {
  const question = summonses
    .filter(({ askerId, end }) => askerId === userId && end > Date.now())
    .map(({ id }) => requireQuestion(id))
    .findLast(({ state }) => state === '1');
  if (!question) return;
  const only = summonses.get(question.id)?.headStartEnd ? askingLogins.get(question.id) : undefined;
  tell(userId, SOLVE_CODE.taken, question, { only });
}

/** Who has been in the room needs no more calling. */
export function noteArrival(userId: string, roomId: string): void {
  const followed = summonses.find((summons) => summons.askerId === userId && summons.roomId === roomId);
  if (followed) withdraw(followed);
}

function withdraw({ id, askerId }: Summons): void {
  summonses.remove(id);
  presenceEvents.emit('moved', askerId);
}
