import { expect, type Page } from '@playwright/test';
import { PageMapping, drawingMapping } from '@/records/board/page-mapping';
import type { ScreenSize } from '@/records/board/screen-mapping';
import type { Point } from '@/records/board/stroke';
import { TEST_CHANNEL } from '@/records/signalling';
import { PEOPLE } from '../../server/seeds/people';
import type { VisitOptions } from './fixtures';

type OpenApp = (person: { id: string }, options?: VisitOptions) => Promise<Page>;

export const TABLET_SCREEN = { sw: 1180, sh: 820 };
export const PHONE_SCREEN = { sw: 844, sh: 390 };
/** A phone on its side. */
export const LYING_PHONE: VisitOptions = { viewport: { width: 844, height: 390 }, screen: { width: 844, height: 390 } };

const SEATS = {
  teacher: { initiator: 1, options: { device: 'tablet' } as VisitOptions },
  pupil: { initiator: 0, options: LYING_PHONE },
};

/**
 * Opens the workbench's board, the teacher's on a tablet and the pupil's on a phone, and waits for the own join.
 */
export async function joinBoard(user: OpenApp, who: keyof typeof SEATS, more?: VisitOptions): Promise<Page> {
  const { initiator, options } = SEATS[who];
  const path = `/#/workbench/board?roomId=${TEST_CHANNEL}&initiator=${initiator}`;
  const page = await user(PEOPLE[who], { ...options, ...more, path, storage: { velko_workbench_pop: '3' } });
  await expectJoined(page, who);
  return page;
}

export async function expectJoined(page: Page, who: keyof typeof SEATS): Promise<void> {
  await expect(page.getByRole('list', { name: '成员' })).toContainText(PEOPLE[who].name);
}

/** A stroke that starts here. */
export const hook = (x: number, y: number): Point[] => [
  { x, y },
  { x: x + 60, y: y + 70 },
  { x: x + 140, y: y + 10 },
];

/** Drags through these points of the window: a stroke with the brush, else a frame, a move or a turn. */
export async function drawStroke(page: Page, [first, ...rest]: Point[]): Promise<void> {
  await page.mouse.move(first.x, first.y);
  await page.mouse.down();
  for (const { x, y } of rest) await page.mouse.move(x, y, { steps: 4 });
  await page.mouse.up();
}

/** What stands on the workbench's board, from the bottom up, with each object's middle on the sheet. */
export function boardObjects(page: Page) {
  return page.evaluate(() =>
    boardBench.sketchpad.GLOBAL_CANVAS!.getObjects().map((object) => ({
      id: object.id,
      type: object.type,
      color: String(object.stroke ?? object.fill),
      text: Reflect.get(object, 'text') as string | undefined,
      x: object.getCenterPoint().x,
      y: object.getCenterPoint().y,
      angle: Math.round(object.getTotalAngle()),
      width: object.width * object.getObjectScaling().x,
    })),
  );
}

export const scrollTop = (page: Page) => page.locator('app-board').evaluate((area) => area.scrollTop);

export async function expectCount(pages: Page[], count: number): Promise<void> {
  for (const page of pages) await expect.poll(async () => (await boardObjects(page)).length).toBe(count);
}

const pageUnder = (page: Page) =>
  page.evaluate(() => (boardBench.viewer.showLockCtrl() ? boardBench.viewer.page() : null));

/** Waits until the receiver has the sender's objects where the mapping puts them. */
export async function expectMapped(sender: Page, receiver: Page, from: ScreenSize, to: ScreenSize): Promise<void> {
  const [there, here] = [await pageUnder(sender), await pageUnder(receiver)];
  const mapping = there && here ? new PageMapping(to, from, here, there) : drawingMapping(to, from);
  const near = (value: number) => expect.closeTo(value, -0.5);
  const expected = (await boardObjects(sender)).map(({ x, y, width, ...same }) => ({
    ...same,
    x: near(mapping.translationX(x)),
    y: near(mapping.translationY(y)),
    width: near(mapping.translationScale(width)),
  }));
  await expect.poll(() => boardObjects(receiver)).toEqual(expected);
}

/** How many pixels of any page's board are painted in about this colour, and where their middle is on the sheet. */
export function inkOf(page: Page, color: [number, number, number]): Promise<Point & { pixels: number }> {
  return page.locator('app-board .lower-canvas').evaluate((canvas: HTMLCanvasElement, color) => {
    const { data, width } = canvas.getContext('2d')!.getImageData(0, 0, canvas.width, canvas.height);
    let [pixels, x, y] = [0, 0, 0];
    for (let at = 0; at < data.length; at += 4) {
      if (data[at + 3] < 64 || color.some((part, index) => Math.abs(data[at + index] - part) > 100)) continue;
      pixels++;
      x += (at / 4) % width;
      y += Math.floor(at / 4 / width);
    }
    const density = width / canvas.clientWidth;
    return { pixels, x: x / pixels / density, y: y / pixels / density };
  }, color);
}

export async function documentShown(...pages: Page[]): Promise<void> {
  for (const page of pages) {
    await expect(page.locator('app-document-view').locator('img, canvas')).toBeVisible();
    await expect(page.locator('ion-loading')).toHaveCount(0);
  }
}
