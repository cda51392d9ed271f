import type { Page } from '@playwright/test';
import { strokeThrough } from '@/records/board/stroke';
import {
  PHONE_SCREEN,
  TABLET_SCREEN,
  boardObjects,
  documentShown,
  drawStroke,
  expectCount,
  expectMapped,
  hook,
  inkOf,
  joinBoard,
  scrollTop,
} from '../support/board';
import { PEOPLE, expect, test } from '../support/fixtures';
import { numberedPdf, quarteredPicture } from '../support/sample-files';
import { press } from '../support/screen';

const RED: [number, number, number] = [255, 0, 0];
const BLUE: [number, number, number] = [0, 0, 255];

const ids = async (page: Page) => (await boardObjects(page)).map(({ id }) => id);
const picture = (page: Page) => page.getByAltText('白板上的图片');

async function useFolded(page: Page, tool: string): Promise<void> {
  await press(page, '更多工具');
  await press(page, tool);
}

test('strokes, moves, a turned group, eraser, undo, paper and clearing agree on unequal screens', async ({ user }) => {
  const both = await Promise.all([joinBoard(user, 'teacher'), joinBoard(user, 'pupil')]);
  const [teacher, pupil] = both;
  const agree = () => expectMapped(teacher, pupil, TABLET_SCREEN, PHONE_SCREEN);

  await drawStroke(teacher, hook(300, 300));
  await press(teacher, '画笔');
  await press(teacher, '蓝色');
  await drawStroke(teacher, hook(500, 380));
  await expectCount(both, 2);
  await agree();
  const [red, blue] = await boardObjects(pupil);
  expect((await inkOf(pupil, RED)).x).toBeCloseTo(red.x, -1);
  expect((await inkOf(pupil, BLUE)).x).toBeCloseTo(blue.x, -1);

  await press(teacher, '删除');
  await drawStroke(teacher, [
    { x: 370, y: 330 },
    { x: 390, y: 300 },
  ]);
  expect((await boardObjects(teacher))[0].x).toBeCloseTo(390, 0);
  await agree();

  await drawStroke(teacher, [
    { x: 200, y: 150 },
    { x: 800, y: 600 },
  ]);
  const middle = { x: 480, y: 360 };
  for (const handle of ['mtr', 'br', 'mtr']) {
    const { x, y } = await teacher.evaluate((name) => {
      const { x, y } = boardBench.sketchpad.GLOBAL_CANVAS!.getActiveObject()!.oCoords[name];
      return { x, y };
    }, handle);
    await drawStroke(teacher, [
      { x, y },
      { x: x + 50, y: y + 40 },
    ]);
    await agree();
    await drawStroke(teacher, [middle, { x: (middle.x += 25), y: middle.y }]);
    await agree();
  }
  expect((await boardObjects(pupil))[0].angle).not.toBe(0);

  await press(teacher, '删除');
  await expectCount(both, 0);
  await expect(teacher.getByRole('button', { name: '删除' })).toHaveAttribute('aria-pressed', 'false');
  await useFolded(pupil, '恢复');
  await expectCount(both, 1);
  await agree();

  await drawStroke(pupil, hook(300, 100));
  await expectCount(both, 2);
  await useFolded(teacher, '后退');
  await expectCount(both, 1);
  expect([await ids(teacher), await ids(pupil)]).toEqual([[blue.id], [blue.id]]);
  await expect.poll(async () => (await inkOf(teacher, RED)).pixels).toBe(0);

  await useFolded(pupil, '背景白纸');
  await expectCount(both, 0);
  await drawStroke(teacher, hook(300, 300));
  await expectCount(both, 1);
  await press(teacher, '清除');
  await expectCount(both, 0);
  for (const page of both)
    await expect.poll(async () => (await inkOf(page, [255, 255, 255])).pixels).toBeGreaterThan(1e5);
});

test('a text is written and changed for both, and who joins late gets board and members', async ({ user }) => {
  const teacher = await joinBoard(user, 'teacher');
  await drawStroke(teacher, hook(300, 300));
  await drawStroke(teacher, hook(500, 300));
  await teacher.evaluate(() =>
    boardBench.sketchpad.onEvent({ code: 'pic', src: `${location.origin}/assets/icon/share.png`, w: 90 }),
  );
  await press(teacher, '删除');
  await teacher.mouse.dblclick(700, 520);
  await teacher.getByPlaceholder('文字输入...').fill('算了');
  await teacher.goBack();
  await expect(teacher.getByPlaceholder('文字输入...')).toBeHidden();
  await teacher.mouse.dblclick(420, 520);
  await teacher.getByPlaceholder('文字输入...').fill('EF 是中位线');
  await press(teacher, '添加文字');
  // Selected strokes count their places from the selection's middle.
  await drawStroke(teacher, [
    { x: 200, y: 200 },
    { x: 800, y: 450 },
  ]);

  const pupil = await joinBoard(user, 'pupil');
  for (const page of [teacher, pupil]) {
    await expect(page.getByRole('listitem')).toHaveText([PEOPLE.teacher.name, PEOPLE.pupil.name]);
  }
  expect((await boardObjects(pupil)).map(({ type }) => type)).toEqual(['path', 'path', 'image', 'i-text']);
  await expect.poll(async () => (await boardObjects(pupil))[2].width).toBeCloseTo(PHONE_SCREEN.sw);
  await teacher.evaluate(() => {
    const { sketchpad } = boardBench;
    sketchpad.GLOBAL_CANVAS!.setActiveObject(sketchpad.GLOBAL_CANVAS!.getObjects()[2]);
    sketchpad.onEvent({ code: 'eraser' });
  });
  await expectMapped(teacher, pupil, TABLET_SCREEN, PHONE_SCREEN);

  await teacher.mouse.click(470, 530);
  await teacher.mouse.click(470, 530);
  await teacher.keyboard.press('End');
  await teacher.keyboard.type('\nEF = 4');
  await teacher.mouse.click(900, 200);
  await expect.poll(async () => (await boardObjects(pupil))[2].text).toBe('EF 是中位线\nEF = 4');
});

test('a picture, its turn, zoom, scroll and hiding follow on the other side', async ({ user }) => {
  const both = await Promise.all([joinBoard(user, 'teacher'), joinBoard(user, 'pupil')]);
  const [teacher, pupil] = both;
  const box = async (page: Page) => (await picture(page).boundingBox())!;
  const expectBox = (page: Page, expected: Record<string, unknown>) =>
    expect.poll(() => box(page)).toMatchObject(expected);

  await teacher.getByLabel('图片', { exact: true }).setInputFiles(await quarteredPicture(800, 400));
  await documentShown(teacher, pupil);
  // Stood upright it is taller than A4, and the sender too keeps the margins for the other's screen.
  await expectBox(teacher, { x: 0, y: 68, width: 1180, height: 2360 });
  await expectBox(pupil, { x: 70, y: 0, width: 704, height: 1408 });
  await expect(pupil.locator('.upper-canvas')).toHaveCSS('height', '1408px');

  await press(pupil, '旋转');
  await expectBox(teacher, { width: 1180, height: 590 });
  await expectBox(pupil, { x: 70, width: 704, height: 352 });

  await drawStroke(teacher, hook(300, 300));
  await expectCount(both, 1);
  await press(pupil, '隐藏文档');
  await expectCount(both, 0);
  await expect(picture(teacher)).toBeHidden();
  await press(teacher, '显示文档');
  await expectCount(both, 1);

  await press(teacher, '放大');
  await expectCount(both, 0);
  await expectBox(pupil, { width: expect.closeTo(704 * 1.1, 0) });
  await expect(teacher.locator('.upper-canvas')).toHaveCSS('width', '1298px');

  await teacher.mouse.move(600, 400);
  await teacher.mouse.wheel(0, 400);
  await expect.poll(() => scrollTop(pupil)).toBeCloseTo(189, -0.5);
  await drawStroke(teacher, hook(300, 300));
  await expectMapped(teacher, pupil, TABLET_SCREEN, PHONE_SCREEN);
  expect((await boardObjects(teacher))[0].y).toBeGreaterThan(700);
  // A followed scroll that was reported back would have moved the teacher's page by now.
  await teacher.waitForTimeout(1000);
  expect(await scrollTop(teacher)).toBe(400);
});

test('each page of a PDF keeps its own drawing', async ({ user }) => {
  const both = await Promise.all([joinBoard(user, 'teacher'), joinBoard(user, 'pupil')]);
  const [teacher, pupil] = both;
  async function turn(page: Page, arrow: string, indicator: string): Promise<void> {
    await press(page, arrow);
    for (const each of both) await expect(each.getByText(indicator)).toBeVisible();
  }

  await teacher.getByLabel('PDF').setInputFiles(numberedPdf(2));
  await documentShown(teacher, pupil);
  await drawStroke(teacher, hook(300, 300));
  await expectCount(both, 1);
  const onFirst = await ids(teacher);

  await turn(pupil, '下一页', '2/2');
  await expectCount(both, 0);
  await drawStroke(pupil, hook(300, 100));
  await drawStroke(pupil, hook(400, 150));
  await expectMapped(pupil, teacher, PHONE_SCREEN, TABLET_SCREEN);

  await turn(teacher, '上一页', '1/2');
  expect([await ids(teacher), await ids(pupil)]).toEqual([onFirst, onFirst]);
  await turn(teacher, '下一页', '2/2');
  await expectCount(both, 2);
});

test('commands act in their order, bad ones change nothing, and a new visit brings nothing back', async ({ user }) => {
  const page = await user(PEOPLE.teacher, { device: 'tablet', path: '/#/workbench/board' });
  await page.getByText('未进入房间').waitFor();
  const apply = (...commands: object[]) =>
    page.evaluate((all) => all.forEach((one) => boardBench.board.apply(one)), commands);
  const svg = strokeThrough(hook(100, 100), '#FF0000', 2);
  const stroke = (id: string, more = {}) => ({ code: '201', id, svg, ...TABLET_SCREEN, ...more });
  const src = new URL('/assets/icon/share.png', page.url()).href;
  const place = { left: 400, top: 300 };

  await apply(
    stroke('cleared'),
    { code: '315', id: 'cleared picture', src, ...TABLET_SCREEN },
    { code: '206' },
    stroke('moved', { code: 201 }),
    stroke('moved'),
    { code: '202', id: 'moved', ...place, ...TABLET_SCREEN },
    stroke('erased'),
    { code: '203', id: 'erased' },
    stroke('undone'),
    { code: 'syncRevert', type: 'undo' },
    { code: '204', id: 'text', text: 'a', ...place },
    { code: '205', id: 'text', modifytype: 'color', value: '#0000FF' },
    { code: '401', id: 'line', ...place, x2: 50, y2: 50, stroke: '#00FF00' },
    { code: '402', id: 'rect', ...place, width: 20, height: 20 },
    { code: '403', id: 'circle', ...place, radius: 20 },
    { code: '404', id: 'triangle', ...place, width: 20, height: 20 },
  );
  const board = await boardObjects(page);
  expect(board.map(({ id }) => id)).toEqual(['moved', 'text', 'line', 'rect', 'circle', 'triangle']);
  expect(board.slice(0, 2)).toMatchObject([{ x: 471 }, { color: '#0000FF' }]);

  await apply(
    stroke('no screen', { sh: 0 }),
    stroke('no path', { svg: { type: 'Image', src } }),
    { code: '202', id: 'moved', left: 0, top: 0 },
    { code: '204', id: 'text without screen', text: 'b', ...place, sw: 0, sh: 0 },
    { code: '209', group: place, subs: 'all', ...TABLET_SCREEN },
    { code: '315', id: 'local file', src: 'file:///etc/hosts', ...TABLET_SCREEN },
    { code: '403', id: 'inside out', ...place, radius: -20 },
    { code: '999', id: 'unknown' },
    {},
  );
  expect(await boardObjects(page)).toEqual(board);

  await page.evaluate(() => boardBench.board.start());
  await apply({ code: 'syncRevert', type: 'redo' });
  await drawStroke(page, hook(300, 300));
  await expectCount([page], 1);
});

test('at the largest zoom the canvas stays within what a device holds, and the pen on its spot', async ({ user }) => {
  const page = await user(PEOPLE.teacher, { device: 'tablet', path: '/#/workbench/board' });
  await page.getByText('未进入房间').waitFor();
  await page.evaluate(() => {
    boardBench.board.apply({ code: 'syncImage', url: `${location.origin}/assets/icon/share.png`, showLockCtrl: true });
    boardBench.board.apply({ code: 'syncViewerZoom', zoom: 5 });
  });
  await documentShown(page);
  const canvas = page.locator('app-board .lower-canvas');
  await expect(canvas).toHaveCSS('width', `${5 * TABLET_SCREEN.sw}px`);
  expect(await canvas.evaluate(({ width, height }: HTMLCanvasElement) => width * height)).toBeLessThanOrEqual(16e6);

  await drawStroke(page, [
    { x: 600, y: 500 },
    { x: 800, y: 500 },
  ]);
  expect(await inkOf(page, RED)).toMatchObject({ x: expect.closeTo(700, -1), y: expect.closeTo(500, -1) });
});

test('a scroll and a hidden drawing wait for a picture that loads late', async ({ user }) => {
  const page = await user(PEOPLE.teacher, { device: 'tablet', path: '/#/workbench/board' });
  await page.getByText('未进入房间').waitFor();
  const url = 'https://example.com/late.jpg';
  const { buffer } = await quarteredPicture(400, 1200);
  const asked = new Promise<() => Promise<void>>((resolve) => {
    void page.route(url, (route) => resolve(() => route.fulfill({ body: buffer, contentType: 'image/jpeg' })));
  });
  await press(page, '删除');
  await page.mouse.dblclick(700, 520);
  const text = page.getByPlaceholder('文字输入...');
  await expect(text).toBeFocused();
  await page.evaluate(
    (commands) => commands.forEach((command) => boardBench.board.apply(command)),
    [
      { code: 'syncImage', url, showLockCtrl: true },
      { code: '201', id: 'kept', svg: strokeThrough(hook(100, 100), '#FF0000', 2), ...TABLET_SCREEN },
      { code: 'syncHideViewer', showFlag: false },
      { code: 'syncHideViewer', showFlag: false },
      { code: 'syncHideViewer', showFlag: true },
      { code: 'syncViewerScroll', scrollTop: 2000, scrollLeft: 0, ...TABLET_SCREEN },
    ],
  );
  // Nothing takes the field away from who is writing.
  await page.keyboard.type('中位线 EF', { delay: 100 });
  await expect(text).toHaveValue('中位线 EF');
  await press(page, '取消');
  await expect(page.getByText('文档同步中...')).toBeVisible();
  await (
    await asked
  )();
  await documentShown(page);
  expect([await scrollTop(page), await ids(page)]).toEqual([2000, ['kept']]);
});

test('the tips follow each other on the first three visits only', async ({ user }) => {
  const page = await user(PEOPLE.pupil, { path: null, clock: true, storage: { velko_workbench_pop: '2' } });
  await page.clock.pauseAt(Date.now() + 60_000);
  await page.goto('/#/workbench/board');
  const seen = new Set<string>();
  await expect
    .poll(
      async () => {
        await page.clock.runFor(1000);
        const [tip] = await page.getByRole('note').allInnerTexts();
        if (tip) seen.add(tip);
        return !tip && seen.size;
      },
      { intervals: [20], timeout: 30_000 },
    )
    .toBe(3);

  await page.clock.resume();
  await page.reload();
  await page.getByText('未进入房间').waitFor();
  await page.clock.runFor(2000);
  expect(await page.getByRole('note').count()).toBe(0);
});
