import { Observable } from 'rxjs';
import { environment } from '@env/environment';
import { stallLimit } from '@/services/core/transfer';
import { uploadFailure, type UploadEnd, type UploadEvent } from './upload';

/** Sends a file to the storage in one request, which ends when nobody listens any more. */
export function directUpload(file: Blob, key: string, token: string): Observable<UploadEvent> {
  return new Observable((events) => {
    const form = new FormData();
    form.append('token', token);
    form.append('key', key);
    form.append('file', file);

    // Unlike `fetch`, this reports how much has been sent.
    const request = new XMLHttpRequest();
    const abortLater = (ms: number) => setTimeout(() => request.abort(), ms);
    let stall = abortLater(stallLimit({ loaded: 0 }));
    request.upload.onprogress = ({ loaded, total }) => {
      clearTimeout(stall);
      stall = abortLater(stallLimit({ loaded, total }));
      if (total) events.next({ code: 'ING', result: { total: { percent: (100 * loaded) / total } } });
    };
    request.onloadend = () => {
      clearTimeout(stall);
      events.next(endOf(request));
      events.complete();
    };
    request.open('POST', environment.uploadUrl);
    request.responseType = 'json';
    request.send(form);
    return () => {
      clearTimeout(stall);
      request.abort();
    };
  });
}

function endOf({ status, response }: XMLHttpRequest): UploadEnd {
  const { key, error } = (response ?? {}) as { key?: string; error?: string };
  return status === 200 && key ? { code: 'OK', result: { key } } : uploadFailure(error ?? 'no answer', status);
}
