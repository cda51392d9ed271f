import { TestBed } from '@angular/core/testing';
import { firstValueFrom, of } from 'rxjs';
import { afterEach, describe, expect, it, vi } from 'vitest';
import { setUpApp } from '../../../testing/app-test-bed';
import { GlobalData } from '@/services/core/global-data';
import { MediaService } from './media.service';
import { OssService } from './oss.service';
import { Overlays } from '@/services/core/overlays';
import { uploadFailure } from './upload';

const NOTHING = { code: 1, url: null, duration: 0 };

/** Like the real one, it delivers its sound only some time after the stop. */
class FakeRecorder {
  static isTypeSupported = () => true;
  state = 'inactive';
  ondataavailable?: (event: { data: Blob }) => void;
  onstop?: () => void;

  constructor(readonly stream: MediaStream) {}

  start = () => (this.state = 'recording');
  pause = () => (this.state = 'paused');
  resume = this.start;

  stop(): void {
    this.state = 'inactive';
    queueMicrotask(() => {
      this.ondataavailable?.({ data: new Blob(['sound'], { type: 'audio/mp4;codecs=opus' }) });
      this.onstop?.();
    });
  }
}

function setUp() {
  vi.useFakeTimers({ toFake: ['Date'] });
  const track = { stop: vi.fn() };
  const getUserMedia = vi.fn(async () => ({ getTracks: () => [track] }));
  const upload = vi.fn<OssService['uploadVoiceWithFileTransfer']>(() => of({ code: 'OK', key: 'note.m4a' }));
  const showToast = vi.fn();
  vi.stubGlobal('navigator', { userAgent: '', mediaDevices: { getUserMedia } });
  vi.stubGlobal('MediaRecorder', FakeRecorder);
  setUpApp({
    providers: [
      { provide: OssService, useValue: { uploadVoiceWithFileTransfer: upload } },
      { provide: Overlays, useValue: { showToast } },
    ],
  });
  return { media: TestBed.inject(MediaService), track, getUserMedia, upload, showToast };
}

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

describe('recording', () => {
  it.each([
    [7400, 7],
    [7600, 8],
  ])('counts %i ms by the clock as %i seconds, pauses included', async (ms, duration) => {
    const { media, track, upload } = setUp();
    await media.startReocrd();
    media.pauseRecord();
    vi.advanceTimersByTime(ms);
    media.resumeRecord();
    media.stopRecord();
    expect(track.stop).toHaveBeenCalled();
    vi.advanceTimersByTime(60_000);
    const url = `${GlobalData.voicesCloudUrl}note.m4a`;
    expect(await firstValueFrom(media.stopAndUploadRecord())).toEqual({ code: 1, url, duration });
    expect(upload.mock.calls[0][0].type).toBe('audio/mp4');
  });

  it.each([
    ['NotAllowedError', '请设置摄像头及麦克风权限后重试'],
    ['NotReadableError', '录音保存失败,请重试'],
  ])('does not send the former note after a start that failed with %s', async (name, toast) => {
    const { media, getUserMedia, upload, showToast } = setUp();
    await media.startReocrd();
    getUserMedia.mockRejectedValue(new DOMException('', name));
    expect(await media.startReocrd()).toBe(false);
    expect(showToast).toHaveBeenCalledExactlyOnceWith(toast);
    expect(media.isRecording()).toBe(false);
    expect(await firstValueFrom(media.stopAndUploadRecord())).toEqual(NOTHING);
    expect(upload).not.toHaveBeenCalled();
  });

  it('gives the microphone back when it is granted only after the stop', async () => {
    const { media, track } = setUp();
    const starting = media.startReocrd();
    media.stopRecord();
    expect(await starting).toBe(false);
    expect(track.stop).toHaveBeenCalled();
    expect(await firstValueFrom(media.uploadRecord())).toEqual(NOTHING);
  });

  it('keeps a note whose upload failed for the next try', async () => {
    const { media, upload } = setUp();
    await media.startReocrd();
    upload.mockReturnValueOnce(of(uploadFailure('offline')));
    expect(await firstValueFrom(media.stopAndUploadRecord())).toEqual(uploadFailure('offline'));
    expect((await firstValueFrom(media.uploadRecord())).url).toContain('note.m4a');
  });
});

it('plays one sound at a time', () => {
  const { media } = setUp();
  const playing = new Set<HTMLMediaElement>();
  vi.spyOn(HTMLMediaElement.prototype, 'load').mockReturnValue();
  vi.spyOn(HTMLMediaElement.prototype, 'play').mockImplementation(async function (this: HTMLMediaElement) {
    playing.add(this);
  });
  vi.spyOn(HTMLMediaElement.prototype, 'pause').mockImplementation(function (this: HTMLMediaElement) {
    playing.delete(this);
  });
  for (const url of ['http://files/first', 'http://files/second', '']) media.playMedia(url);
  expect([...playing].map(({ src }) => src)).toEqual(['http://files/second']);
  media.stopMedia();
  media.resumeMedia();
  expect(playing.size).toBe(0);
});
