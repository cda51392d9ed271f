import { untracked } from '@angular/core';
import { NEVER, concatWith, defer, filter, mergeMap, repeat, startWith, take, tap, timer, type Observable } from 'rxjs';
import { isSilent } from '@/records/api-response';
import type { Answer } from './http.service';
import { loginTurn } from './login-turn';

const RETRY_MS = 2000;
/** A try that is silent for so long may hang on a line that was lost, while another one would come through. */
const LONG_SILENCE_MS = 5000;

/** Sends a request again for as long as the line is silent, its login lasts and `isDue`. Else it is never answered. */
export function insist<T>(request: () => Answer<T>, isDue = () => true): Answer<T> {
  return defer(() => {
    const turn = untracked(loginTurn);
    const isWished = () => turn === untracked(loginTurn) && isDue();
    return defer(request).pipe(
      take(1),
      repeat({ delay: () => timer(RETRY_MS).pipe(filter(isWished), concatWith(NEVER)) }),
      filter((answer) => !isSilent(answer)),
      take(1),
    );
  });
}

/** Like `insist`, for a user who won't wait: each of `hurries` begins a try, unless one is under way that may succeed. */
export function insistOrHurry<T>(request: () => Answer<T>, hurries: Observable<void>): Answer<T> {
  return defer(() => {
    let [latest, trySince] = [0, 0];
    const attempt = () => {
      trySince = Date.now();
      return request().pipe(tap(() => (trySince = 0)));
    };
    return hurries.pipe(
      filter(() => Date.now() - trySince >= LONG_SILENCE_MS),
      startWith(undefined),
      // The try before may still be answered, but isn't repeated.
      mergeMap((_, number) => {
        latest = number;
        return insist(attempt, () => number === latest);
      }),
      take(1),
    );
  });
}

/** For what the server settles by itself, if it has not been told by then. */
export function untilMinutesPass(minutes: number): () => boolean {
  const end = Date.now() + minutes * 60_000;
  return () => Date.now() < end;
}
