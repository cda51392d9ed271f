import { userOfToken } from './data/login/sessions';
import { onDeadline } from './frame/deadlines';
import { text } from './frame/fields';
import { Refused, type Call } from './frame/operation';
import { Kind, atomic, type Stored } from './frame/store';
import { HOUR } from './frame/time';

/** Longer than an app repeats a request, and than one can be on its way. */
const KEPT_TIME = HOUR;
const MAX_ID_LENGTH = 100;
/** Whatever is carried out answers little. Of long readings a user could have the disk filled. */
const MAX_ANSWER_LENGTH = 10_000;
/** For each user. An app has only a few requests on their way. */
const MAX_ANSWERS = 200;

/** What a user's request was answered. Its id names the user, the operation and the request. */
interface KeptAnswer extends Stored {
  userId: string;
  /** As JSON. */
  answer: string;
  expires: number;
}

const keptAnswers = new Kind<KeptAnswer>('keptAnswer', { owners: ['userId'] });
const answersFor = keptAnswers.index(({ userId }) => [userId]);

onDeadline(
  keptAnswers,
  ({ expires }) => expires,
  ({ id }) => keptAnswers.remove(id),
);

/**
 * Answers a request that may come more than once. Under a `requestId` it is carried out the first time, and whoever
 * sends it again gets that answer. A refusal counts too: the user has heard it, so nothing may come of it later.
 */
export function answerOnce(route: string, { userId, token, body }: Call, run: () => object): object {
  const requestId = text(body['requestId'], MAX_ID_LENGTH);
  if (!requestId) return atomic(run);
  const id = `${userId} ${route} ${requestId}`;
  const keep = (answer: object) => {
    const json = JSON.stringify(answer);
    // What ends the login may end the account, and its records with it.
    if (!userOfToken(token) || json.length > MAX_ANSWER_LENGTH) return answer;
    keptAnswers.add({ id, userId, answer: json, expires: Date.now() + KEPT_TIME });
    answersFor(userId)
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
