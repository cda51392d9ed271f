import { isDeepStrictEqual } from 'node:util';
import type { Page } from '@playwright/test';
import { documentShown, drawStroke, expectJoined, hook, joinBoard } from '../support/board';
import { expect, test } from '../support/fixtures';
import { quarteredPicture } from '../support/sample-files';
import { press } from '../support/screen';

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
