import type { UploadFailure } from './upload';

/** An uploaded voice note and its length in seconds. Without `url` there is none. */
export type VoiceRecord = { code: 1; url: string | null; duration: number } | (UploadFailure & { url?: undefined });

/** What the crop view is opened with. */
export interface CropData {
  imageUrl: string;
  /** Whether a voice note is offered. */
  voiceReocrd: boolean;
  /** Width by height of the crop box; without it the box is free. */
  aspectRatio?: number;
}

export interface CropResult {
  /** A JPEG data address, 1280 pixels wide. */
  imageData: string;
  /** Empty when the note could not be stored. */
  voiceUrl?: string;
  /** The note's length. */
  voiceSeconds?: number;
}

export const RECORDING_FAILED_TEXT = '录音保存失败,请重试';
