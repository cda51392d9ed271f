import { HttpEventType, type HttpEvent, type HttpProgressEvent, type HttpResponse } from '@angular/common/http';
import { filter, map, tap, timeout, type OperatorFunction } from 'rxjs';

/** A request that moves nothing for so long has met a silent line. */
const SILENCE_MS = 8000;
/** What is on its way may take as long as it needs, but not stand still for this long. */
export const STALL_MS = 20_000;
/** The device takes this much from the app at once, whether the line moves it or not. */
const UNPROVEN_BYTES = 20_000;

/** The answer to a request, which may take its time while anything moves, up or down. */
export function whileItMoves<T>(
  onProgress?: (progress: HttpProgressEvent) => void,
): OperatorFunction<HttpEvent<T>, T | null> {
  return (events) =>
    events.pipe(
      filter(isMovement),
      timeout({ first: SILENCE_MS, each: STALL_MS }),
      tap((event) => 'loaded' in event && onProgress?.(event)),
      filter((event): event is HttpResponse<T> => event.type === HttpEventType.Response),
      map(({ body }) => body),
    );
}

function isMovement(event: HttpEvent<unknown>): boolean {
  if (event.type === HttpEventType.UploadProgress) return event.loaded > UNPROVEN_BYTES;
  return event.type === HttpEventType.DownloadProgress || event.type === HttpEventType.Response;
}
