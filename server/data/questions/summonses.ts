import { SOLVE_CODE } from '@/records/push-messages';
import { PURCHASE_CHANNEL } from '@/records/question';
import { onDeadline } from '../../frame/deadlines';
import { Kind, type Stored } from '../../frame/store';
import { MINUTE } from '../../frame/time';
import { presenceEvents } from '../../push/presence';
import { tell } from '../../push/solve-news';
import { requireQuestion, type Question } from './questions';

const SUMMONS_TIME = MINUTE;

/** Calls the asker of a question that was just taken into its room, under the question's id. */
interface Summons extends Stored {
  askerId: string;
  roomId: string;
  end: number;
}

const summonses = new Kind<Summons>('summons', { owners: ['askerId'] });

onDeadline(summonses, ({ end }) => end, withdraw);

export function summonAsker(question: Question): void {
  const { id, askerId, channelCode } = question;
  const roomId = channelCode.includes(PURCHASE_CHANNEL) ? id : `A${id}`;
  summonses.add({ id, askerId, roomId, end: Date.now() + SUMMONS_TIME });
  tell(askerId, SOLVE_CODE.taken, question);
}

/** A push that came during a reload or on a dead line is lost, and would leave the teacher alone in the room. */
export function repeatSummons(userId: string): void {
  const question = summonses
    .filter(({ askerId, end }) => askerId === userId && end > Date.now())
    .map(({ id }) => requireQuestion(id))
    .findLast(({ state }) => state === '1');
  if (question) tell(userId, SOLVE_CODE.taken, question);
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
