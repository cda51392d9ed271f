import { getUuid, hashOf } from '@/basics/texts';
import { jsonList } from '@/basics/values';
import { readStored, store } from './storage';

const STORAGE_KEY = 'velko_unanswered';
/** Outlasts a silent line and the next try after it. What is asked for later is a new wish. */
const LIFE_MS = 3 * 60_000;

/** The latest try of a request that has had no answer yet. */
interface Attempt {
  path: string;
  /** Stands for the content, which may be private. */
  hash: string;
  id: string;
  time: number;
}

/** The id for the next try of a request: the same until it is forgotten, also after a reload. */
export function requestIdOf(path: string, content: string): string {
  const hash = hashOf(content);
  const isSame = (attempt: Attempt) => attempt.path === path && attempt.hash === hash;
  const [attempts, time] = [unanswered(), Date.now()];
  const id = attempts.find(isSame)?.id ?? getUuid(20);
  keep([...attempts.filter((attempt) => !isSame(attempt)), { path, hash, id, time }]);
  return id;
}

export function forgetRequests(test: (attempt: Attempt) => boolean): void {
  keep(unanswered().filter((attempt) => !test(attempt)));
}

function unanswered(): Attempt[] {
  return jsonList<Attempt>(readStored(STORAGE_KEY)).filter(({ time }) => Date.now() - time < LIFE_MS);
}

function keep(attempts: Attempt[]): void {
  store(STORAGE_KEY, attempts.length ? JSON.stringify(attempts) : null);
}
