import { Injectable, inject } from '@angular/core';
import { defer, filter, map, of, switchMap, tap, type Observable } from 'rxjs';
import type { UploadKind } from '@env/buckets';
import { HttpService, path } from '@/services/core/http.service';
import { directUpload } from './direct-upload';
import { fitPicture } from './fit-picture';
import {
  isUploadEnd,
  keyOfToday,
  uploadFailure,
  type UploadEvent,
  type UploadFailure,
  type UploadProgress,
} from './upload';
import { getFileSuffix, getUuid } from '@/basics/texts';

/** No picture that leaves the device is wider or higher. */
const LARGEST_PICTURE = { width: 1920, height: 1920 };

/** A file's name that has no ending is taken for one, with all its blanks and signs. */
const UNFIT_FOR_ADDRESS = /[^.\p{L}\p{N}]/gu;

const randomName = () => getUuid(10);

/** Puts files into the storage. A file's address is the base of its kind in `GlobalData` followed by the answered key. */
@Injectable({ providedIn: 'root' })
export class OssService {
  private readonly http = inject(HttpService);

  getRtcToken = (channelName: string) => this.http.post<{ token: string }>('/system/oss/getRtcToken', { channelName });
  getUpToken = (kind: UploadKind) => this.http.get<{ token: string }>(path`/system/oss/getToken/${kind}`);

  uploadImg(file: Blob): Observable<UploadEvent> {
    return this.upload(1, file, randomName());
  }

  uploadVideo(file: Blob, types?: string[] | null, ownKey?: string): Observable<UploadEvent> {
    return this.upload(2, file, ownKey || randomName(), types);
  }

  uploadDisk(file: File, types?: string[] | null, ownKey?: string): Observable<UploadEvent> {
    const ending = getFileSuffix(file.name).replace(UNFIT_FOR_ADDRESS, '');
    return this.upload(4, file, ownKey || randomName() + ending, types);
  }

  /** Whatever format the browser recorded, the key ends in ".m4a": iOS plays a stored note only then. */
  uploadVoiceWithFileTransfer(
    recording: Blob,
    onProgress?: (progress: UploadProgress) => void,
  ): Observable<{ code: 'OK'; key: string } | UploadFailure> {
    return this.upload(3, recording, randomName() + '.m4a').pipe(
      tap((event) => event.code === 'ING' && onProgress?.(event.result.total)),
      filter(isUploadEnd),
      map((end) => (end.code === 'OK' ? { code: end.code, ...end.result } : end)),
    );
  }

  /** Redraws a picture upright and within 1920 × 1920. Fails when the file is no picture. */
  compressImg(picture: Blob, type: string): Observable<Blob> {
    return defer(() => fitPicture({ picture, type, box: LARGEST_PICTURE }));
  }

  /** The bytes of a data address, or of bare Base64, which counts as JPEG. */
  convertBase64UrlToBlob(text: string): Blob {
    const type = /^data:(image\/[\w+.-]+)/.exec(text)?.[1] ?? 'image/jpeg';
    const binary = atob(text.slice(text.indexOf(',') + 1));
    const bytes = new Uint8Array(binary.length);
    for (let at = 0; at < bytes.length; at++) bytes[at] = binary.charCodeAt(at);
    return new Blob([bytes], { type });
  }

  /** Empties a file chooser, so that the same file counts as a new choice, and answers the first file that it held. */
  resetUploader(chooser: HTMLInputElement): File | undefined {
    const file = chooser.files?.[0];
    chooser.value = '';
    return file;
  }

  private upload(kind: UploadKind, file: Blob, name: string, types?: string[] | null): Observable<UploadEvent> {
    if (types?.length && !types.includes(file.type)) return of(uploadFailure('file type is not admitted'));
    return this.getUpToken(kind).pipe(
      switchMap((answer) =>
        'token' in answer ? directUpload(file, keyOfToday(name), answer.token) : of(uploadFailure(answer.msg)),
      ),
    );
  }
}
