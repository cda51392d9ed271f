import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { GlobalData } from '@/services/core/global-data';
import { OssService } from '@/services/media/oss.service';
import type { UploadEvent } from '@/services/media/upload';
import { withScriptedServer } from '../../../testing/scripted-server';
import { MediaDraft } from './media-draft';

const chooserOf = (name: string, type: string, size = 0) =>
  ({ files: [Object.defineProperty(new File([''], name, { type }), 'size', { value: size })] }) as never;
const film = () => chooserOf('film.mp4', 'video/mp4');

function setUp() {
  const { subject: media, utils } = withScriptedServer(() => new MediaDraft());
  const uploads: Subject<UploadEvent>[] = [];
  for (const method of ['uploadVideo', 'uploadDisk'] as const)
    vi.spyOn(TestBed.inject(OssService), method).mockImplementation(() => (uploads[uploads.length] = new Subject()));
  const arrive = (index: number, key: string) => uploads[index].next({ code: 'OK', result: { key } });
  return { media, utils, uploads, arrive };
}

it('lets a save wait for every upload, also for one that starts meanwhile', async () => {
  const { media, arrive } = setUp();
  media.addVideo(film());
  const saved = media.settled().then((isWhole) => isWhole && [media.video(), media.docs()[0]?.name]);
  media.addDocument(chooserOf('讲义.pdf', 'application/pdf'));
  arrive(0, 'film');
  await vi.waitFor(() => expect(media.video()).not.toBe(''));
  arrive(1, 'notes');
  expect(await saved).toEqual([`${GlobalData.videosCloudUrl}film`, '讲义.pdf']);
});

it('drops what is on its way when another record is shown', async () => {
  const { media, uploads } = setUp();
  media.addVideo(film());
  const waiting = media.settled();
  media.show({});
  expect([await waiting, uploads[0].observed, media.isBlank()]).toEqual([false, false, true]);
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
