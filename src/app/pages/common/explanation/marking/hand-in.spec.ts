import { HttpEventType } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { of } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { setUpApp, silence } from '../../../../../testing/app-test-bed';
import { MediaService } from '@/services/media/media.service';
import { Utils } from '@/services/utils/utils';
import { HandIn } from './hand-in';

const REPLY = '/velko/questionsReply/loadWithQuestionId';

it('shows how much of voice and strokes has been sent, also in the next try', async () => {
  const seen: number[] = [];
  const media = {
    recordedSound: async () => new Blob(['v'.repeat(300)]),
    uploadRecord: (onProgress: (progress: { percent: number }) => void) => {
      seen.push(handIn.percent());
      onProgress({ percent: 50 });
      seen.push(handIn.percent());
      return of({ code: 1, url: 'voice.m4a', duration: 1 });
    },
  };
  const providers = [
    { provide: MediaService, useValue: media },
    { provide: Utils, useValue: { showToast: () => undefined } },
  ];
  const { requestTo } = setUpApp({ providers });
  const handIn = TestBed.runInInjectionContext(() => new HandIn());
  for (const status of [500, 200]) {
    const saving = handIn.save({ duration: 1, imgUrl: null, questionId: '7', content: 's'.repeat(100) });
    const request = await vi.waitFor(() => requestTo('/velko/questionsQueue/complete'));
    request.event({ type: HttpEventType.UploadProgress, loaded: 60_000, total: 120_000 });
    seen.push(handIn.percent());
    request.flush({ code: status, msg: '不行' });
    if (status !== 200) (await vi.waitFor(() => requestTo(REPLY))).flush({ code: 200 });
    expect(await saving).toBe(status === 200);
  }
  expect(seen).toEqual([0, 37, 87, 0, 37, 87]);
});

it.each([
  ['the same recording', 1, true],
  ['another one', 2, false],
])('knows its silent first try by the voice when the server refuses %s', async (_, duration, isSaved) => {
  const voices = ['first.m4a', 'second.m4a'];
  const uploadRecord = () => of({ code: 1, url: voices.shift(), duration: 1 });
  const showToast = vi.fn();
  const providers = [
    { provide: MediaService, useValue: { recordedSound: async () => new Blob(), uploadRecord } },
    { provide: Utils, useValue: { showToast } },
  ];
  const { requestTo } = setUpApp({ providers });
  const handIn = TestBed.runInInjectionContext(() => new HandIn());
  const answer = async (path: string, answer: object) => (await vi.waitFor(() => requestTo(path))).flush(answer);
  const tries = [
    [1, silence('超时'), silence()],
    [duration, { code: 500, msg: '已提交' }, { code: 200, data: { voiceUrl: 'first.m4a' } }],
  ] as const;
  const saved = [];
  for (const [length, completed, reply] of tries) {
    const saving = handIn.save({ duration: length, imgUrl: null, questionId: '7', content: '' });
    await answer('/velko/questionsQueue/complete', completed);
    await answer(REPLY, reply);
    saved.push(await saving);
  }
  expect([saved, showToast.mock.calls]).toEqual([[false, isSaved], isSaved ? [['超时']] : [['超时'], ['已提交']]]);
});
