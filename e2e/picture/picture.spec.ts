import { readFile } from 'node:fs/promises';
import type { Page } from '@playwright/test';
import sharp from 'sharp';
import { addPhoto, openAskSheet } from '../support/asking';
import { LYING_PHONE, drawStroke } from '../support/board';
import { QUESTION_PHOTO, ask, expectOnline, uploadQuestionPhoto } from '../support/dispatch';
import { PEOPLE, expect, test, type VisitOptions } from '../support/fixtures';
import { standStill } from '../support/inspection';
import { WITHOUT_TIPS, roomOf } from '../support/lesson';
import { expectPicture } from '../support/media';
import { button } from '../support/screen';
import { chooseLabel, questionRows } from '../support/workspace';

const { pupil, teacher } = PEOPLE;
const SHARP: VisitOptions = { deviceScaleFactor: 2 };
const IN_CLASS: VisitOptions = {
  ...SHARP,
  ...LYING_PHONE,
  permissions: ['camera', 'microphone'],
  storage: WITHOUT_TIPS,
};
// prettier-ignore
const TRIANGLE = [{ x: 199, y: 181 }, { x: 338, y: 178 }, { x: 272, y: 277 }, { x: 199, y: 181 }];
// prettier-ignore
const ANSWER = [{ x: 584, y: 196 }, { x: 564, y: 226 }, { x: 598, y: 225 }, { x: 587, y: 225 }, { x: 585, y: 198 }, { x: 587, y: 240 }];

const dataUrl = (picture: Buffer) => `data:image/webp;base64,${picture.toString('base64')}`;

/** Lets the camera see a person's avatar in place of the browser's test pattern. */
async function sitBeforeCamera(page: Page, avatar: string): Promise<void> {
  await page.addInitScript(
    (src) => {
      const { getUserMedia } = MediaDevices.prototype;
      MediaDevices.prototype.getUserMedia = async function (wanted) {
        const sound = wanted?.audio ? (await getUserMedia.call(this, { audio: true })).getTracks() : [];
        const face = Object.assign(new Image(), { src });
        const canvas = Object.assign(document.createElement('canvas'), { width: 320, height: 240 });
        setInterval(() => canvas.getContext('2d')!.drawImage(face, 0, -30, 320, 320), 100);
        return new MediaStream([...sound, ...(wanted?.video ? canvas.captureStream().getTracks() : [])]);
      };
    },
    dataUrl(await readFile(`server/seeds/pictures/avatar-${avatar}.webp`)),
  );
  await page.goto('/');
}

async function shot(page: Page): Promise<string> {
  await standStill(page);
  const picture = await page.screenshot();
  await page.context().close();
  return dataUrl(picture);
}

test('picture: four screens for the README', async ({ user, visitor, server }) => {
  const phone = await user(pupil, SHARP);
  await expect(phone.locator('app-goods-card img').nth(5)).toBeVisible();
  await phone.waitForLoadState('networkidle');
  const home = await shot(phone);

  const asker = await user(pupil, SHARP);
  await openAskSheet(asker);
  await addPhoto(asker, 'server/seeds/pictures/problem-triangle.webp');
  const sheet = await shot(asker);

  const tablet = await user(pupil, { ...SHARP, device: 'tablet' });
  await chooseLabel(tablet, '物理');
  await questionRows(tablet).filter({ hasText: '待评价' }).click();
  await expect(tablet.getByText('答疑完毕')).toBeVisible();
  const workspace = await shot(tablet);

  const [she, he] = await Promise.all(
    [pupil, teacher].map((one) => user(one, { ...IN_CLASS, clock: true, path: null })),
  );
  await Promise.all([sitBeforeCamera(she, 'xiaoman'), sitBeforeCamera(he, 'chen')]);
  await expectOnline(server, pupil, teacher);
  // The lower end of her page. It stays taller than wide, or the room would turn it.
  const figure = sharp(QUESTION_PHOTO).extract({ left: 0, top: 1360, width: 888, height: 560 }).extend({ bottom: 400 });
  await ask(server, pupil, { imgUrl: await uploadQuestionPhoto(server, pupil, await figure.toBuffer()) });
  await button(he, '抢 答').click();
  await expectPicture(she.locator(`[id="${teacher.id}"]`));
  await he.clock.fastForward(30_000);
  await expect(roomOf(she).getByRole('timer')).toHaveText(/^\d+秒$/);
  await button(he, '显示文档').click();
  await expect(she.getByAltText('白板上的图片')).toBeVisible();
  await drawStroke(he, TRIANGLE);
  await button(he, '画笔').click();
  await button(he, '蓝色').click();
  await drawStroke(he, ANSWER);
  await button(she, '画笔').click();
  await expect(she.locator('ion-toast')).toHaveCount(0);
  await expectPicture(she.locator(`[id="${teacher.id}"]`));
  const lesson = await shot(she);

  const board = await visitor({ device: 'desktop', path: null, viewport: { width: 1660, height: 924 } });
  await board.setContent(`
    <style>
      body { display: grid; grid: auto auto / auto auto 732px; gap: 24px; margin: 24px; background: #e3f1ed; }
      img { width: 100%; border-radius: 20px; box-shadow: 0 4px 18px #0f3d3533; }
      .phone { grid-row: span 2; width: auto; height: 872px; }
    </style>
    <img class="phone" src="${sheet}"><img class="phone" src="${home}"><img src="${lesson}"><img src="${workspace}">`);
  await sharp(await board.screenshot())
    .webp({ quality: 88 })
    .toFile('.run/tour/screens.webp');
});
