import type { Page } from '@playwright/test';
import { PEOPLE, answerAlert, expect, test, topModal } from '../support/fixtures';
import { MEDIA_PAGE, control, uploadedPicture } from '../support/media-workbench';
import { filmedVideo, numberedPdf, quarteredPicture } from '../support/sample-files';
import { slideFingers } from '../support/screen';

const shownPicture = (page: Page) => topModal(page).getByAltText('图片');
const shownSize = (page: Page) =>
  shownPicture(page).evaluate((img: HTMLImageElement) => `${img.naturalWidth}×${img.naturalHeight}`);
const shownScale = async (page: Page) => (await shownPicture(page).boundingBox())!.width / page.viewportSize()!.width;

async function uploadPictures(page: Page, ...sizes: [number, number][]): Promise<string[]> {
  const urls: string[] = [];
  for (const size of sizes) {
    await page.getByLabel('相册原图').setInputFiles(await quarteredPicture(...size));
    urls.push((await uploadedPicture(page, urls.length + 1)).url);
  }
  return urls;
}

for (const [device, wide] of [
  ['phone', '300×400'],
  ['tablet', '400×300'],
] as const) {
  test(`three pictures with a strip, pinch and wheel (${device})`, async ({ user }) => {
    const page = await user(PEOPLE.pupil, { path: MEDIA_PAGE, device });
    const urls = await uploadPictures(page, [400, 300], [200, 500], [100, 100]);
    await page.evaluate((urls) => workbench.utils.previewPic(urls), urls.join());
    await expect.poll(() => shownSize(page)).toBe(wide);
    await expect(topModal(page).locator('nav img')).toHaveCount(3);
    await expect(topModal(page).locator('nav img').last()).toHaveAttribute('src', `${urls[2]}-zx200`);

    await shownPicture(page).hover();
    await slideFingers(page, [160, 80], [240, 320]);
    await expect.poll(() => shownScale(page)).toBeCloseTo(3, 1);

    await control(page, '第2项').click();
    await expect.poll(() => shownSize(page)).toBe('200×500');
    await expect.poll(() => shownScale(page)).toBeCloseTo(1);
    await shownPicture(page).hover();
    await page.mouse.wheel(0, -100);
    await expect.poll(() => shownScale(page)).toBeGreaterThan(1.1);
  });
}

test('a picture whose host forbids reading it is shown as stored', async ({ user, server }) => {
  const page = await user(PEOPLE.pupil, { path: MEDIA_PAGE });
  const { buffer: body } = await quarteredPicture(400, 300);
  const url = `${server.url.replace('127.0.0.1', 'localhost')}/foreign.jpg`;
  await page.route(url, (route) =>
    route.fulfill({ body, headers: { 'access-control-allow-origin': 'https://other.example' } }),
  );
  await expect(page.getByText('拍照提问')).toBeVisible();
  await page.evaluate((url) => workbench.utils.previewPic(url), url);
  await expect.poll(() => shownSize(page)).toBe('400×300');
  await expect(topModal(page).locator('nav')).toHaveCount(0);
});

test('only web addresses are shown or downloaded', async ({ visitor }) => {
  const page = await visitor({ path: MEDIA_PAGE });
  await expect(page.getByText('拍照提问')).toBeVisible();
  await page.evaluate(() => {
    const url = 'javascript:document.body.remove()//.pdf';
    workbench.utils.downloadFile(url);
    workbench.utils.previewPic('');
    workbench.utils.previewDoc({ url });
  });
  await expect(topModal(page)).toHaveText('访问地址异常');
  await expect(page.locator('ion-modal')).toHaveCount(1);
  expect(page.context().pages()).toHaveLength(1);
});

test('a video plays at the chosen speed, and closing ends its sound', async ({ user }) => {
  const page = await user(PEOPLE.pupil, { path: MEDIA_PAGE, permissions: ['camera', 'microphone'] });
  await page.getByLabel('视频').setInputFiles(await filmedVideo(page));
  const video = await page.locator('video').evaluateHandle((video: HTMLVideoElement) => video);
  await expect.poll(() => video.evaluate(({ currentTime }) => currentTime)).toBeGreaterThan(0);
  await video.evaluate((video) => Object.assign(video, { loop: true }).play());

  await control(page, '1 X').click();
  const rates = page.getByRole('menuitemradio');
  await expect(rates).toHaveText(['3 X', '2.5 X', '2 X', '1.5 X', '1.25 X', '1 X', '0.75 X', '0.5 X']);
  await rates.last().click();
  await expect(control(page, '0.5 X')).toBeVisible();
  await expect(rates).toHaveCount(0);
  expect(await video.evaluate(({ playbackRate, paused }) => ({ playbackRate, paused }))).toEqual({
    playbackRate: 0.5,
    paused: false,
  });

  await control(page, '关闭').click();
  await expect.poll(() => video.evaluate(({ paused }) => paused)).toBe(true);
});

test('a PDF of twelve pages is paged through and zoomed, also after its reader once failed to arrive', async ({
  user,
}) => {
  const page = await user(PEOPLE.pupil, { path: MEDIA_PAGE });
  const sheet = page.locator('app-pdf-view canvas');
  const drawing = () => sheet.evaluate((canvas: HTMLCanvasElement) => canvas.toDataURL());
  await page.context().route('**/worker-*.js', (route) => route.abort(), { times: 1 });
  await page.getByLabel('文档').setInputFiles(numberedPdf(12));
  await expect(control(page, '下载文档')).toBeVisible();
  await control(page, '关闭').click();

  await page.getByLabel('文档').setInputFiles(numberedPdf(12));
  await expect(page.getByText('1/12', { exact: true })).toBeVisible();
  const first = await drawing();

  await control(page, '下一页').click();
  await expect(page.getByText('2/12', { exact: true })).toBeVisible();
  await expect.poll(drawing).not.toBe(first);
  await control(page, '上一页').click({ clickCount: 3 });
  await expect(page.getByText('1/12', { exact: true })).toBeVisible();
  await expect.poll(drawing).toBe(first);

  await control(page, '放大').click({ clickCount: 3 });
  await expect.poll(async () => (await sheet.boundingBox())!.width).toBeCloseTo(390 * 1.3, 0);
  await control(page, '下一页').click({ clickCount: 13 });
  await expect(page.getByText('12/12')).toBeVisible();
});

test('an office file that the storage does not convert is offered for download', async ({ user }) => {
  const page = await user(PEOPLE.pupil, { path: MEDIA_PAGE });
  const conversion = page.waitForRequest(/\/\w{10}\.docx\?doc-convert\/preview$/);
  await page
    .getByLabel('文档')
    .setInputFiles({ name: '讲义.DOCX', mimeType: 'application/zip', buffer: Buffer.from('PK') });
  await conversion;
  await expect(page.getByText('此文档无法在线预览')).toBeVisible();
  const download = page.context().waitForEvent('request', (request) => request.url().endsWith('.docx'));
  await control(page, '下载文档').click();
  await download;
});

test('pictures from the round uploader are swiped through in the gallery', async ({ user }) => {
  const page = await user(PEOPLE.pupil, { path: MEDIA_PAGE });
  await page.getByText('小组件').click();
  for (const count of [1, 2]) {
    await page.getByLabel('上传文件').setInputFiles(await quarteredPicture(400, 300));
    await uploadedPicture(page, count);
  }
  await page.getByRole('button', { name: '查看' }).click();
  await expect(page.getByText('1/2')).toBeVisible();
  await shownPicture(page).first().hover();
  await slideFingers(page, [360, 20]);
  await expect(page.getByText('2/2')).toBeVisible();
});

test('the cloud disk says that it is retired and lists nothing', async ({ user }) => {
  const page = await user(PEOPLE.pupil, { path: MEDIA_PAGE });
  await expect(page.getByText('拍照提问')).toBeVisible();
  const picked = page.evaluate(() => workbench.links.modal('cloudDisk', { model: 'multi' }));
  await answerAlert(page, { message: '此方法已作废' }, '确认');
  await expect(page.getByText('哎呀，您还没有任何文件记录...')).toBeVisible();
  await control(page, '关闭').click();
  expect(await picked).toEqual({ fileList: [] });
});
