import { isDeepStrictEqual } from 'node:util';
import type { Page } from '@playwright/test';
import {
  PHONE_SCREEN,
  TABLET_SCREEN,
  boardObjects,
  documentShown,
  drawStroke,
  expectJoined,
  expectMapped,
  hook,
  joinBoard,
} from '../support/board';
import { expect, test } from '../support/fixtures';
import { quarteredPicture } from '../support/sample-files';
import { press } from '../support/screen';
import { dropRequests, holdRequests } from '../support/weak-line';

test('after a dead line, a server restart and a reload, on either side, both see the same', async ({
  user,
  server,
  newLine,
}) => {
  const lines = [await newLine(), await newLine()];
  const both = [
    await joinBoard(user, 'teacher', { baseURL: lines[0].url }),
    await joinBoard(user, 'pupil', { baseURL: lines[1].url }),
  ];
  const [teacher, pupil] = both;
  const seen = (page: Page) =>
    page.evaluate(() => {
      const { sketchpad, viewer } = boardBench;
      const document = [viewer.imageUrl(), viewer.imageAngle(), viewer.viewerZoom(), viewer.showLockCtrl()];
      return { ids: sketchpad.GLOBAL_CANVAS!.getObjects().map(({ id }) => id), document };
    });
  async function agree(count: number): Promise<void> {
    for (const page of both) await expect.poll(async () => (await seen(page)).ids.length).toBe(count);
    await expect.poll(async () => isDeepStrictEqual(await seen(teacher), await seen(pupil))).toBe(true);
  }
  async function eraseLast(page: Page): Promise<void> {
    await page.evaluate(() => {
      const { sketchpad } = boardBench;
      sketchpad.GLOBAL_CANVAS!.setActiveObject(sketchpad.GLOBAL_CANVAS!.getObjects().at(-1)!);
      sketchpad.onEvent({ code: 'eraser' });
      sketchpad.onEvent({ code: 'brush' });
    });
  }

  await teacher.getByLabel('图片', { exact: true }).setInputFiles(await quarteredPicture(800, 400));
  await documentShown(teacher, pupil);
  await press(teacher, '旋转');
  await press(teacher, '放大');
  await drawStroke(teacher, hook(300, 200));
  await drawStroke(pupil, hook(400, 100));
  await agree(2);

  for (const [index, page] of both.entries()) {
    lines[index].fallSilent();
    await drawStroke(page, hook(200, 100));
    await eraseLast(both[1 - index]);
    await drawStroke(both[1 - index], hook(500, 150));
    lines[index].comeBack();
    await agree(3 + index);
  }

  await server.stop();
  for (const page of both) await drawStroke(page, hook(300, 150));
  await eraseLast(teacher);
  await server.start();
  await agree(5);

  await press(teacher, '隐藏文档');
  await agree(0);
  await drawStroke(teacher, hook(250, 120));
  for (const [index, who] of (['teacher', 'pupil'] as const).entries()) {
    await both[index].reload();
    await expectJoined(both[index], who);
    await agree(1);
  }
  await press(pupil, '显示文档');
  await documentShown(teacher, pupil);
  await agree(6);
});

test('a picture that broke off comes by itself, while she draws on', async ({ user }) => {
  const both = [await joinBoard(user, 'teacher'), await joinBoard(user, 'pupil', { clock: true })];
  const [teacher, pupil] = both;
  const address = /velko-images/;
  const dead = await dropRequests(pupil, address);
  await teacher.getByLabel('图片', { exact: true }).setInputFiles(await quarteredPicture(800, 400));
  await documentShown(teacher);
  await dead.met;
  await drawStroke(teacher, hook(300, 200));

  await Promise.all([pupil.waitForRequest(address), pupil.clock.runFor(5000)]);
  await expect(pupil.locator('ion-loading')).toHaveCount(0);
  const slow = await holdRequests(pupil, address);
  await dead.mend();
  await pupil.clock.runFor(5000);
  await slow.met;
  await pupil.clock.runFor(1000);
  // An indicator would take her stroke.
  await drawStroke(pupil, hook(300, 100));
  for (const page of both) await expect.poll(async () => (await boardObjects(page)).length).toBe(2);
  await slow.mend();
  await documentShown(pupil);
  await expectMapped(teacher, pupil, TABLET_SCREEN, PHONE_SCREEN);
});

test('a word that is written and a drag go on while the other moves a stroke and reloads', async ({ user }) => {
  const [teacher, pupil] = await Promise.all([joinBoard(user, 'teacher'), joinBoard(user, 'pupil')]);
  const agree = () => expectMapped(teacher, pupil, TABLET_SCREEN, PHONE_SCREEN);
  async function moveLastStroke(): Promise<void> {
    const place = async () => (await boardObjects(teacher))[2].x;
    const before = await place();
    await pupil.evaluate(() => {
      const canvas = boardBench.sketchpad.GLOBAL_CANVAS!;
      const target = canvas.getObjects()[2];
      canvas.fire('object:modified', { target: target.set({ left: target.left + 20 }) });
    });
    await expect.poll(place).toBeGreaterThan(before + 10);
  }
  async function reload(): Promise<void> {
    await pupil.reload();
    await expectJoined(pupil, 'pupil');
    await expect.poll(async () => (await boardObjects(pupil)).length).toBe(4);
  }

  for (const x of [200, 400, 800]) await drawStroke(teacher, hook(x, 300));
  await teacher.evaluate(() => boardBench.sketchpad.sendTxt({ left: 420, top: 520, fontSize: 20, text: 'EF' }));
  await agree();
  for (let tap = 0; tap < 2; tap++) await teacher.mouse.click(430, 530);
  await teacher.keyboard.press('End');
  await teacher.keyboard.type(' = ');
  await moveLastStroke();
  await reload();
  await teacher.keyboard.type('4');
  await teacher.mouse.click(900, 700);
  await expect.poll(async () => (await boardObjects(pupil))[3].text).toBe('EF = 4');
  await agree();

  await drawStroke(teacher, [
    { x: 150, y: 250 },
    { x: 600, y: 400 },
  ]);
  const [{ x }] = await boardObjects(teacher);
  await teacher.mouse.move(400, 330);
  await teacher.mouse.down();
  await teacher.mouse.move(420, 330, { steps: 4 });
  await moveLastStroke();
  await teacher.mouse.move(460, 330, { steps: 4 });
  // Who comes back needs the strokes' own places, so a drag of several ends there, for both.
  await reload();
  await teacher.mouse.move(500, 330, { steps: 4 });
  await teacher.mouse.up();
  expect((await boardObjects(teacher))[0].x).toBeCloseTo(x + 60, -0.5);
  await agree();
});

test("a phone's line under a word lies under it on the tablet", async ({ user }) => {
  const [teacher, pupil] = await Promise.all([joinBoard(user, 'teacher'), joinBoard(user, 'pupil')]);
  await teacher.evaluate(() => boardBench.sketchpad.sendTxt({ left: 120, top: 120, fontSize: 20, text: '中位线' }));
  await expect.poll(async () => (await boardObjects(pupil)).length).toBe(1);
  const [{ x, y, width }] = await boardObjects(pupil);
  await drawStroke(pupil, [
    { x: x - width / 2, y },
    { x: x + width / 2, y },
  ]);
  await expect.poll(async () => (await boardObjects(teacher)).length).toBe(2);
  const [word, line] = await boardObjects(teacher);
  for (const part of ['x', 'y', 'width'] as const) expect(Math.abs(line[part] - word[part])).toBeLessThan(5);
});
