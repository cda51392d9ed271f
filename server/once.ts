import { LIFETIME, userOfToken } from './data/login/sessions';
import { CODE_LIFETIME } from './data/login/sms-codes';
import { onDeadline } from './frame/deadlines';
import { Expiring } from './frame/expiring';
import { text } from './frame/fields';
import { hashOf } from './frame/hash';
import { Refused, type Call } from './frame/operation';
import { Kind, atomic, type Stored } from './frame/store';

const MAX_ID_LENGTH = 100;
/** Whatever is carried out answers little. Of long readings a user could have the disk filled. */
const MAX_ANSWER_LENGTH = 1000;
/** For each user and operation, so that a long chat pushes out no cash-out. */
const MAX_ANSWERS = 50;

/** What a user's request was answered. Its id names the user, the operation and the request. */
interface KeptAnswer extends Stored {
  userId: string;
  route: string;
  /** As JSON. */
  answer: string;
  expires: number;
}

const keptAnswers = new Kind<KeptAnswer>('keptAnswer', { owners: ['userId'] });
const answersTo = keptAnswers.index(({ userId, route }) => [`${userId} ${route}`]);

onDeadline(
  keptAnswers,
  ({ expires }) => expires,
  ({ id }) => keptAnswers.remove(id),
);

/**
 * Answers a request that may come more than once. Under a `requestId` it is carried out the first time, and whoever
 * sends it again gets that answer. A refusal counts too: the user has heard it, so nothing may come of it later. An
 * app that rests in the background may repeat what was on its screen for as long as its login lasts.
 */
export function answerOnce(route: string, { userId, token, body }: Call, run: () => object): object {
  const requestId = text(body['requestId'], MAX_ID_LENGTH);
  if (!requestId) return atomic(run);
  const id = `${userId} ${route} ${requestId}`;
  const keep = (answer: object) => {
    const json = JSON.stringify(answer);
    // What ends the login may end the account, and its records with it.
    if (!userOfToken(token) || json.length > MAX_ANSWER_LENGTH) return answer;
    keptAnswers.add({ id, userId, route, answer: json, expires: Date.now() + LIFETIME });
    answersTo(`${userId} ${route}`)
      .slice(0, -MAX_ANSWERS)
      .forEach(({ id }) => keptAnswers.remove(id));
    return answer;
  };

  const kept = keptAnswers.get(id);
  if (kept) return JSON.parse(kept.answer);
  try {
    return atomic(() => keep(run()));
  } catch (error) {
    if (!(error instanceof Refused)) throw error;
    return keep({ code: error.code, msg: error.message });
  }
}

/** So many at most, because strangers could have the memory filled. */
const MAX_OPEN_ANSWERS = 1000;

/** What was answered to somebody who isn't logged in: the token, perhaps, so it is never written down. */
const openAnswers = new Expiring<object>(CODE_LIFETIME);

/**
 * The same for requests without a login. Most use up an SMS code, so a lost answer would cost another one. Only the very
 * same request gets it: an id alone could be a stranger's.
 */
export function answerOpenOnce(route: string, { address, body }: Call, run: () => object): object {
  const requestId = text(body['requestId'], MAX_ID_LENGTH);
  const id = hashOf(JSON.stringify([address, route, body]));
  const kept = requestId && openAnswers.get(id);
  if (kept) return kept;
  const answer = atomic(run);
  const isSmall = JSON.stringify(answer).length <= MAX_ANSWER_LENGTH && openAnswers.all().length < MAX_OPEN_ANSWERS;
  if (requestId && isSmall) openAnswers.set(id, answer);
  return answer;
}
