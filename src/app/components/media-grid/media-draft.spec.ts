import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { GlobalData } from '@/services/core/global-data';
import { OssService } from '@/services/media/oss.service';
import { UPLOAD_FAILED_ALERT, uploadFailure, type UploadEvent } from '@/services/media/upload';
import { withScriptedServer } from '../../../testing/scripted-server';
import { MediaDraft } from './media-draft';

const chooserOf = (name: string, type: string, size = 0) =>
  ({ files: [Object.defineProperty(new File([''], name, { type }), 'size', { value: size })] }) as never;
const film = () => chooserOf('film.mp4', 'video/mp4');

function setUp() {
  const { subject: media, utils } = withScriptedServer(() => new MediaDraft({ withProgress: true }));
  const uploads: Subject<UploadEvent>[] = [];
  for (const method of ['uploadVideo', 'uploadDisk'] as const)
    vi.spyOn(TestBed.inject(OssService), method).mockImplementation(() => (uploads[uploads.length] = new Subject()));
  const arrive = (index: number, key: string) => uploads[index].next({ code: 'OK', result: { key } });
  return { media, utils, uploads, arrive };
}

it('lets a save wait for every upload, also for one that starts meanwhile', async () => {
  const { media, uploads, arrive } = setUp();
  media.addVideo(film());
  const saved = media.settled().then((isWhole) => isWhole && [media.video(), media.docs()[0]?.name]);
  uploads[0].next({ code: 'ING', result: { total: { percent: 41.9 } } });
  expect(media.percentage()).toBe(41);

  media.addDocument(chooserOf('讲义.pdf', 'application/pdf'));
  arrive(0, 'film');
  await vi.waitFor(() => expect(media.video()).not.toBe(''));
  arrive(1, 'notes');
  expect(await saved).toEqual([`${GlobalData.videosCloudUrl}film`, '讲义.pdf']);
  expect(media.percentage()).toBeUndefined();
});

it('holds back the waiting save when an upload fails, but not the next one', async () => {
  const { media, utils, uploads } = setUp();
  media.addDocument(chooserOf('讲义.pdf', 'application/pdf'));
  const waiting = media.settled();
  uploads[0].next(uploadFailure('no answer'));
  expect([await waiting, await media.settled(), media.percentage()]).toEqual([false, true, undefined]);
  expect(utils.showAlert).toHaveBeenCalledWith(...UPLOAD_FAILED_ALERT);
});

it.each([
  ['a later video', (media: MediaDraft) => media.addVideo(film())],
  ['another record', (media: MediaDraft) => media.show({})],
])('drops a video that %s has overtaken', async (_, overtake) => {
  const { media, arrive } = setUp();
  media.addVideo(film());
  const waiting = media.settled();
  overtake(media);
  arrive(0, 'late');
  expect([await waiting, media.video()]).toEqual([false, '']);
});

it.each([
  ['Setup.EXE', 1, ['不支持的文件格式']],
  ['讲义.pdf', 52_428_801, ['文件不能超过50M']],
  ['讲义.exe.pdf', 52_428_800, []],
])('answers the document %s of %i bytes with %j', (name, size, refusals) => {
  const { media, utils, uploads } = setUp();
  media.addDocument(chooserOf(name, '', size));
  expect(utils.showToast.mock.calls.flat()).toEqual(refusals);
  expect(uploads).toHaveLength(refusals.length ? 0 : 1);
});

it('refuses a seventh picture and a video that is none', () => {
  const { media, utils, uploads } = setUp();
  media.show({ pictures: [...'abcdef'] });
  media.addPicture(chooserOf('g.jpg', 'image/jpeg'));
  media.addVideo(chooserOf('g.jpg', 'image/jpeg'));
  expect(utils.showToast).toHaveBeenCalledWith('最多只能上传6张图片');
  expect(utils.showAlert).toHaveBeenCalledWith('提示', '请选择正确格式的视频上传');
  expect(uploads).toEqual([]);
});
