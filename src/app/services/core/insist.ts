import { untracked } from '@angular/core';
import { NEVER, concatWith, defer, filter, repeat, take, timer } from 'rxjs';
import { isSilent } from '@/records/api-response';
import type { Answer } from './http.service';
import { loginTurn } from './login-turn';

const RETRY_MS = 2000;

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

/** For what the server settles by itself, if it has not been told by then. */
export function untilMinutesPass(minutes: number): () => boolean {
  const end = Date.now() + minutes * 60_000;
  return () => Date.now() < end;
}
