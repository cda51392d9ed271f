import { dateFormat } from '@/basics/dates';

export interface UploadProgress {
  /** The share sent so far, from 0 to 100. */
  percent: number;
}

export interface UploadError {
  /** The storage's status when it answered, else 0. */
  code: number;
  message: string;
}

/** One notification of an upload: any number of "ING", then one "OK" or "ERR". */
export type UploadEvent = { code: 'ING'; result: { total: UploadProgress } } | UploadEnd;
export type UploadEnd = { code: 'OK'; result: { key: string } } | UploadFailure;
export type UploadFailure = { code: 'ERR'; result: UploadError };

/** The storage's status for a file beyond its own bound, or beyond what its owner has left. */
export const TOO_LARGE = 413;

/** The storage's status for a key that is taken. */
export const KEY_EXISTS = 614;

export const UPLOAD_FAILED_ALERT = ['警示', '文件处理出错，请重试.'] as const;

/** The storage files everything under the day of its upload. */
export function keyOfToday(name: string): string {
  return `${dateFormat(new Date(), 'yyyy/MM/dd')}/${name}`;
}

export function uploadFailure(message: string, code = 0): UploadFailure {
  return { code: 'ERR', result: { code, message } };
}

export function isUploadEnd(event: UploadEvent): event is UploadEnd {
  return event.code !== 'ING';
}
