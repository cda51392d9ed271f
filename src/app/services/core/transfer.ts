import { HttpEventType, type HttpEvent, type HttpProgressEvent, type HttpResponse } from '@angular/common/http';
import {
  TimeoutError,
  concat,
  filter,
  map,
  mergeMap,
  startWith,
  switchMap,
  take,
  tap,
  throwError,
  timer,
  type OperatorFunction,
} from 'rxjs';

/** A request that moves nothing for so long has met a silent line. */
const SILENCE_MS = 8000;
/** What is on its way may take as long as it needs, but not stand still for this long. */
const STALL_MS = 20_000;
/** The device takes this much from the app at once, whether the line moves it or not. */
const UNPROVEN_BYTES = 20_000;
/** So much of what counts as sent may still lie in the device, and leave it at this pace. */
const MOST_HELD_BYTES = 2_000_000;
const SLOW_LINE_BYTES_PER_MS = 50;

/** How long nothing may move after this. Once all is sent, nothing tells how far the device is with the rest of it. */
export function stallLimit({ loaded, total }: { loaded: number; total?: number }): number {
  return STALL_MS + (loaded === total ? Math.min(loaded, MOST_HELD_BYTES) / SLOW_LINE_BYTES_PER_MS : 0);
}

/** The answer to a request, which may take its time while anything moves, up or down. */
export function whileItMoves<T>(
  onProgress?: (progress: HttpProgressEvent) => void,
): OperatorFunction<HttpEvent<T>, T | null> {
  return (events) =>
    events.pipe(
      filter(isMovement),
      startWith(undefined),
      switchMap((event) => (event ? concat([event], silenceAfter(limitAfter(event))) : silenceAfter(SILENCE_MS))),
      tap((event) => 'loaded' in event && onProgress?.(event)),
      filter((event): event is HttpResponse<T> => event.type === HttpEventType.Response),
      take(1),
      map(({ body }) => body),
    );
}

const silenceAfter = (ms: number) => timer(ms).pipe(mergeMap(() => throwError(() => new TimeoutError())));

const limitAfter = (event: HttpEvent<unknown>) => ('loaded' in event ? stallLimit(event) : STALL_MS);

function isMovement(event: HttpEvent<unknown>): boolean {
  if (event.type === HttpEventType.UploadProgress) return event.loaded > UNPROVEN_BYTES;
  return event.type === HttpEventType.DownloadProgress || event.type === HttpEventType.Response;
}
