import type { Page } from '@playwright/test';
import { PEOPLE, answerAlert, expect, expectAlert, expectToast, test, topModal } from '../support/fixtures';
import { devices, watchMedia } from '../support/media';
import { MEDIA_PAGE, control, openCropView, speakLongEnough, uploadedPicture } from '../support/media-workbench';
import { quarteredPicture } from '../support/sample-files';
import { button, uploadProgress } from '../support/screen';
import { dropRequests, holdRequests } from '../support/weak-line';

const ALLOWED = { path: MEDIA_PAGE, permissions: ['camera', 'microphone'], clock: true as const };
const FAILED = { header: '警示', message: '文件处理出错，请重试.' };
const NOTE_FAILED = { message: '录音保存失败,请重试' };
const TOKEN_OF_PICTURES = '**/system/oss/getToken/1';
const TOKEN_OF_VOICES = '**/system/oss/getToken/3';

async function drag(page: Page, selector: string, x: number, y: number): Promise<void> {
  const box = (await page.locator(selector).boundingBox())!;
  const from = { x: box.x + box.width / 2, y: box.y + box.height / 2 };
  await page.mouse.move(from.x, from.y);
  await page.mouse.down();
  await page.mouse.move(from.x + x, from.y + y, { steps: 3 });
  await page.mouse.up();
}

for (const device of ['phone', 'tablet'] as const) {
  test(`a photograph with a spoken note reaches a second user (${device})`, async ({ user }) => {
    const page = await user(PEOPLE.pupil, { ...ALLOWED, device, path: null });
    await watchMedia(page);
    await page.goto(MEDIA_PAGE);
    await page.getByText('拍照提问').click();
    await control(page, '拍照').click();
    await control(page, '旋转').click();
    await control(page, '旋转').click();
    await drag(page, '.cropper-face', 10, 5);
    await speakLongEnough(page);
    await control(page, '点击停止').click();
    await control(page, '裁剪').click();
    expect((await uploadedPicture(page)).width).toBe(1280);
    expect(await devices(page)).toEqual({ audio: ['ended'], video: ['ended'] });

    const voice = (await page.getByText('播放语音').getAttribute('data-voice'))!;
    expect(voice).toMatch(/\/velko-voices\/\d{4}\/\d\d\/\d\d\/\w{10}\.m4a$/);
    const teacher = await user(PEOPLE.teacher, { path: MEDIA_PAGE });
    const heard = await teacher.evaluate(async (url) => {
      const audio = new Audio(url);
      await audio.play();
      audio.pause();
      await new Promise((resolve) => Object.assign(audio, { onseeked: resolve, currentTime: audio.duration / 2 }));
      return { length: audio.duration, position: audio.currentTime };
    }, voice);
    expect(heard.position / heard.length).toBeCloseTo(0.5, 1);
  });
}

test('the cut holds what lies in the box, however picture and device were turned', async ({ user }) => {
  const page = await user(PEOPLE.pupil, { path: MEDIA_PAGE });
  const file = await quarteredPicture(800, 600);
  await openCropView(page, file);
  await control(page, '旋转').click();
  await control(page, '裁剪').click();
  expect(await uploadedPicture(page)).toMatchObject({
    width: 1280,
    height: 1707,
    corners: ['blue', 'red', 'yellow', 'green'],
  });

  await openCropView(page, file);
  await control(page, '旋转').click();
  await control(page, '旋转').click();
  await drag(page, '.point-nw', 200, 0);
  await page.setViewportSize({ width: 844, height: 390 });
  await expect(page.locator('.cropper-container')).toHaveCSS('width', '844px');
  await expect(page.locator('.cropper-canvas')).toBeInViewport({ ratio: 1 });
  await control(page, '裁剪').click();
  expect(await uploadedPicture(page, 2)).toMatchObject({ width: 1280, corners: ['blue', 'blue', 'red', 'red'] });

  await openCropView(page, file, '相册方图');
  await expect(control(page, '点击录音')).toHaveCount(0);
  await control(page, '裁剪').click();
  expect(await uploadedPicture(page, 3)).toMatchObject({ width: 1280, height: 1280 });
});

test('only the last recording counts, and of three seconds the user hears that they are no note', async ({ user }) => {
  const page = await user(PEOPLE.pupil, ALLOWED);
  await openCropView(page, await quarteredPicture(800, 600));
  let now = Date.now();
  await page.clock.setFixedTime(now);
  for (const seconds of [10, 3]) {
    await control(page, '点击录音').click();
    await expect(control(page, '点击停止')).toBeVisible();
    await page.clock.setFixedTime((now += seconds * 1000));
    await expect(page.getByRole('timer')).toHaveText(`${seconds}秒`);
    await control(page, '点击停止').click();
  }
  const tooShort = { header: '录音太短', message: '录音不足5秒，不会发送。' };
  await control(page, '裁剪').click();
  await answerAlert(page, tooShort, '重新录音');
  await expect(control(page, '点击录音')).toBeEnabled();
  await control(page, '裁剪').click();
  await answerAlert(page, tooShort, '不带录音');
  await uploadedPicture(page);
  await expect(page.getByText('播放语音')).toHaveCount(0);
});

test('without camera and microphone a file is chosen instead, and nothing is counted', async ({ user }) => {
  const page = await user(PEOPLE.pupil, { path: MEDIA_PAGE, clock: true });
  await page.getByText('拍照提问').click();
  const chooser = page.getByLabel('拍照或选择图片');
  await expect(chooser).toHaveAttribute('capture', 'environment');
  await chooser.setInputFiles(await quarteredPicture(800, 600));
  await control(page, '点击录音').click();
  await expectToast(page, '请设置摄像头及麦克风权限后重试');
  await page.clock.setFixedTime(Date.now() + 10_000);
  await expect(control(page, '点击录音')).toHaveText('点击录音');
  const line = await holdRequests(page, TOKEN_OF_PICTURES);
  await control(page, '裁剪').click();
  await expect(uploadProgress(page)).toBeVisible();
  await line.mend();
  await uploadedPicture(page);
  await expect(uploadProgress(page)).toHaveCount(0);
  await expect(page.getByText('播放语音')).toHaveCount(0);
});

test('a double tap opens one camera, and going back gives it up', async ({ user }) => {
  const page = await user(PEOPLE.pupil, { ...ALLOWED, path: null });
  await watchMedia(page);
  await page.goto('/#/phone/home');
  await expect(page.locator('ion-tab-bar')).toBeVisible();
  await page.goto(MEDIA_PAGE);
  await page.getByText('拍照提问').evaluate((button: HTMLElement) => [button.click(), button.click()]);
  await expect(control(page, '拍照')).toBeEnabled();
  await page.goBack();
  await expect(page.locator('ion-modal')).toHaveCount(0);
  expect((await devices(page)).video).toEqual(['ended']);
});

test('a note that can’t be stored does not cost the picture', async ({ user }) => {
  const page = await user(PEOPLE.pupil, ALLOWED);
  await dropRequests(page, TOKEN_OF_VOICES);
  await openCropView(page, await quarteredPicture(800, 600));
  await speakLongEnough(page);
  await control(page, '裁剪').click();
  await answerAlert(page, NOTE_FAILED, '不带录音');
  await uploadedPicture(page);
  await expect(page.getByText('播放语音')).toHaveCount(0);
});

test('a note that met a broken line is sent again without being spoken again', async ({ user }) => {
  const page = await user(PEOPLE.pupil, ALLOWED);
  const line = await dropRequests(page, TOKEN_OF_VOICES);
  await openCropView(page, await quarteredPicture(800, 600));
  await speakLongEnough(page);
  await control(page, '裁剪').click();
  const question = await expectAlert(page, NOTE_FAILED);
  await page.keyboard.press('Escape');
  await expect(question).toHaveCount(0);
  await control(page, '裁剪').click();
  await expectAlert(page, NOTE_FAILED);
  await line.mend();
  await answerAlert(page, NOTE_FAILED, '重试');
  await uploadedPicture(page);
  await expect(page.getByText('播放语音')).toBeVisible();
});

test('the crop view can be closed while its note is on the way', async ({ user }) => {
  const page = await user(PEOPLE.pupil, ALLOWED);
  const line = await holdRequests(page, TOKEN_OF_VOICES);
  await openCropView(page, await quarteredPicture(800, 600));
  await speakLongEnough(page);
  await control(page, '裁剪').click();
  await line.met;
  await expect(control(page, '裁剪')).toBeDisabled();
  await control(page, '关闭').click();
  await expect(page.locator('app-cropper')).toHaveCount(0);
  await line.mend();
  await page.getByLabel('相册原图').setInputFiles(await quarteredPicture(80, 60));
  expect((await uploadedPicture(page, 1)).width).toBe(80);
});

test('a double tap on the cut leaves the screen beneath and its recording alone', async ({ user }) => {
  const page = await user(PEOPLE.pupil, ALLOWED);
  await expect(page.getByText('拍照提问')).toBeVisible();
  await page.evaluate(async () => {
    workbench.utils.previewPic(`${location.origin}/assets/icon/favicon.png`);
    await workbench.media.startReocrd();
  });
  await expect(topModal(page).getByAltText('图片')).toBeVisible();
  await openCropView(page, await quarteredPicture(800, 600), '相册方图');
  await control(page, '裁剪').evaluate((button: HTMLElement) => [button.click(), button.click()]);
  await uploadedPicture(page, 1);
  await expect(topModal(page).getByAltText('图片')).toBeVisible();
  expect(await page.evaluate(() => workbench.media.isRecording())).toBe(true);
});

test('a large photograph is stored upright and fitted', async ({ user }) => {
  const page = await user(PEOPLE.pupil, { path: MEDIA_PAGE });
  await page.getByLabel('相册原图').setInputFiles(await quarteredPicture(4000, 3000, 6));
  expect(await uploadedPicture(page)).toEqual({
    url: expect.stringMatching(/\/velko-images\/\d{4}\/\d\d\/\d\d\/\w{10}$/),
    width: 1440,
    height: 1920,
    corners: ['blue', 'red', 'yellow', 'green'],
  });
});

test('whatever keeps a picture from being stored is told', async ({ user }) => {
  const page = await user(PEOPLE.pupil, { path: MEDIA_PAGE });
  const file = await quarteredPicture(800, 600);
  await page.getByLabel('相册原图').setInputFiles({ ...file, mimeType: 'text/plain' });
  await answerAlert(page, { header: '提示', message: '请选择正确格式的图片上传,如JPEG,PNG等' }, '确认');
  for (const row of ['相册原图', '相册裁剪']) {
    await page.getByLabel(row).setInputFiles({ ...file, buffer: Buffer.from('no picture') });
    await answerAlert(page, FAILED, '确认');
  }

  await page.route(TOKEN_OF_PICTURES, (route) => route.fulfill({ json: { code: 200, token: 'expired' } }));
  await openCropView(page, file);
  await control(page, '裁剪').click();
  await expect(button(page, '重试')).toBeVisible();
  await expect(page.getByAltText('已上传')).toHaveCount(0);
});

test('an upload reports its progress, a taken key and a type that is not admitted', async ({ user }) => {
  const page = await user(PEOPLE.pupil, { path: MEDIA_PAGE, clock: new Date(2030, 0, 2, 12) });
  await expect(page.getByText('拍照提问')).toBeVisible();
  const [stored, taken, refused] = await page.evaluate(async () => {
    const film = new Blob(['film'], { type: 'video/mp4' });
    const uploads: unknown[][] = [];
    for (const types of [['video/mp4'], null, ['audio/x-mpeg']]) {
      const events: unknown[] = [];
      await workbench.oss.uploadVideo(film, types, 'own').forEach((event) => events.push(event));
      uploads.push(events);
    }
    return uploads;
  });
  expect(stored.slice(-2)).toEqual([
    { code: 'ING', result: { total: { percent: 100 } } },
    { code: 'OK', result: { key: '2030/01/02/own' } },
  ]);
  expect(taken.at(-1)).toMatchObject({ code: 'ERR', result: { code: 614 } });
  expect(refused).toMatchObject([{ code: 'ERR' }]);
});
