import type { Page } from '@playwright/test';
import type { Point } from '@/records/board/stroke';
import {
  PHONE_SCREEN,
  TABLET_SCREEN,
  boardObjects,
  documentShown,
  drawStroke,
  expectCount,
  expectMapped,
  hook,
  joinBoard,
  scrollTop,
} from '../support/board';
import { PEOPLE, expect, test } from '../support/fixtures';
import { quarteredPicture } from '../support/sample-files';
import { press } from '../support/screen';

async function penAndHand(page: Page) {
  const devtools = await page.context().newCDPSession(page);
  const pen = (type: 'mousePressed' | 'mouseMoved' | 'mouseReleased', x: number, y: number) => {
    const held = { button: 'left', buttons: type === 'mouseReleased' ? 0 : 1, clickCount: 1 } as const;
    return devtools.send('Input.dispatchMouseEvent', { type, x, y, pointerType: 'pen', ...held });
  };
  const hand = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: Point[]) =>
    devtools.send('Input.dispatchTouchEvent', { type, touchPoints });
  return { pen, hand };
}

test('a hand beside the pen draws nothing, and a finger draws once the pen is lifted', async ({ user }) => {
  const page = await user(PEOPLE.teacher, { device: 'tablet', path: '/#/workbench/board' });
  await page.getByText('未进入房间').waitFor();
  await page.evaluate(() =>
    addEventListener('touchmove', (move) => (document.body.dataset['claimed'] = String(move.defaultPrevented))),
  );
  const { pen, hand } = await penAndHand(page);

  await hand('touchStart', { x: 700, y: 600 });
  await hand('touchMove', { x: 710, y: 600 });
  await pen('mousePressed', 300, 300);
  for (let step = 1; step < 6; step++) {
    await pen('mouseMoved', 300 + 20 * step, 300);
    await hand('touchMove', { x: 710 + step, y: 600 + step });
  }
  // Lifted over the tools.
  const tools = (await page.getByRole('button', { name: '清除' }).boundingBox())!;
  await pen('mouseMoved', tools.x + 5, tools.y + 5);
  await pen('mouseReleased', tools.x + 5, tools.y + 5);
  // Only now another part of it comes to rest.
  await hand('touchStart', { x: 710, y: 600 }, { x: 750, y: 650 });
  await hand('touchMove', { x: 730, y: 620 }, { x: 750, y: 650 });
  await hand('touchEnd');
  await expectCount([page], 1);
  const [{ x, width }] = await boardObjects(page);
  expect(x + width / 2).toBeLessThan(410);

  const drag = async () => {
    await hand('touchStart', { x: 500, y: 500 });
    for (let x = 510; x < 600; x += 10) await hand('touchMove', { x, y: 500 });
    await hand('touchEnd');
  };
  await drag();
  await expectCount([page], 2);
  // Only so does a tablet leave every stroke of its pencil to the page.
  await expect(page.locator('body')).toHaveAttribute('data-claimed', 'true');
  await press(page, '删除');
  await drag();
  await expect(page.locator('body')).toHaveAttribute('data-claimed', 'false');
});

test('a line stays level while the other one scrolls, and then the view follows', async ({ user }) => {
  const both = await Promise.all([joinBoard(user, 'teacher'), joinBoard(user, 'pupil', { clock: true })]);
  const [teacher, pupil] = both;
  await teacher.getByLabel('图片', { exact: true }).setInputFiles(await quarteredPicture(400, 1200));
  await documentShown(teacher, pupil);
  const { pen, hand } = await penAndHand(pupil);
  /** Comes back once it has arrived, for so has the stroke after it. */
  async function scroll(top: number, strokes: number): Promise<void> {
    await teacher.evaluate((top) => boardBench.viewer.sendPdfScroll(0, top), top);
    await drawStroke(teacher, hook(300, 300));
    await expectCount([pupil], strokes);
  }

  await pen('mousePressed', 300, 150);
  await hand('touchStart', { x: 600, y: 250 });
  await hand('touchEnd');
  await pen('mouseMoved', 400, 150);
  await scroll(400, 1);
  await pen('mouseMoved', 500, 150);
  await pen('mouseReleased', 500, 150);
  await expectCount(both, 2);
  expect((await boardObjects(pupil))[1]).toMatchObject({ x: 400, y: 150 });
  await expectMapped(pupil, teacher, PHONE_SCREEN, TABLET_SCREEN);
  await expect.poll(() => scrollTop(pupil)).toBeCloseTo(189, -0.5);

  // Who only rests a finger on the board follows too, though it trembles and the other one scrolls again and again.
  await hand('touchStart', { x: 600, y: 250 });
  const rest = async () => {
    await teacher.evaluate(() => boardBench.viewer.sendPdfScroll(0, 0));
    for (const x of [601, 600]) await hand('touchMove', { x, y: 250 });
    await pupil.clock.fastForward(1000);
    return scrollTop(pupil);
  };
  await expect.poll(rest).toBe(0);
  await hand('touchEnd');
});
