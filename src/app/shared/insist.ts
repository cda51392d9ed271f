import { defer, filter, repeat, take, timer } from 'rxjs';
import { isSilent } from '@/records/api-response';
import type { Answer } from '@/services/core/http.service';

const RETRY_MS = 2000;

/** Sends a request again for as long as it gets no answer and `isDue`. A refusal is one. */
export function insist<T>(request: () => Answer<T>, isDue = () => true): Answer<T> {
  return defer(request).pipe(
    take(1),
    repeat({ delay: () => timer(RETRY_MS).pipe(filter(isDue)) }),
    filter((answer) => !isSilent(answer)),
    take(1),
  );
}
