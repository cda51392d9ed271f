import { expect, type Locator, type Page } from '@playwright/test';

/** The button of exactly this name. */
export const button = (within: Page | Locator, name: string | RegExp) =>
  within.getByRole('button', { name, exact: true });

/** The button whose name holds this text, as that of a row or a card does. */
export const buttonWith = (within: Page | Locator, name: string | RegExp) => within.getByRole('button', { name });

/** How far an upload is, in the place of its file. */
export const uploadProgress = (page: Page) => page.getByRole('progressbar', { name: '上传中' });

/** Taps buttons one after the other, each once it is the only one of its name: a screen that slides away may show another. */
export async function press(within: Page | Locator, ...names: (string | RegExp)[]): Promise<void> {
  for (const name of names) {
    await expect(button(within, name)).toHaveCount(1);
    await button(within, name).click();
  }
}

/**
 * Taps twice on the spot where this stands, the second time as soon as something else is there. `share` tells how far that
 * is from its left edge. The page needs a clock of its own, which stands still at the first tap.
 */
export async function doubleTap(control: Locator, share = 0.5): Promise<void> {
  const page = control.page();
  const tapped = (await control.elementHandle())!;
  const { x, y, width, height } = (await tapped.boundingBox())!;
  const spot = { left: x + width * share, top: y + height / 2 };
  const tap = () => page.touchscreen.tap(spot.left, spot.top);
  const isThere = () => tapped.evaluate((it, at) => it.contains(document.elementFromPoint(at.left, at.top)), spot);
  await page.clock.pauseAt(await page.evaluate(() => Date.now() + 1000));
  await tap();
  await page.clock.runFor(200);
  // Animations and answers take real time, so that of the page passes in small steps.
  while (await isThere()) await page.clock.runFor(1);
  await tap();
  await page.clock.resume();
}

/** Moves fingers sideways, each from its first place to its second. The first slides in before the others land. */
export async function slideFingers(page: Page, ...fingers: [from: number, to: number][]): Promise<void> {
  const session = await page.context().newCDPSession(page);
  const at = (share: number) => fingers.map(([from, to], id) => ({ id, x: from + (to - from) * share, y: 400 }));
  const [first] = at(0);
  await session.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [{ ...first, x: first.x + 25 }] });
  await session.send('Input.dispatchTouchEvent', { type: 'touchMove', touchPoints: [first] });
  if (fingers.length > 1) await session.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: at(0) });
  for (const share of [0.25, 0.5, 0.75, 1])
    await session.send('Input.dispatchTouchEvent', { type: 'touchMove', touchPoints: at(share) });
  await session.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
}

/** Waits until the app shows this route. A text is the whole path, such as "/phone/home"; the query may be any. */
export async function expectRoute(page: Page, route: string | RegExp): Promise<void> {
  const current = () => new URL(page.url()).hash.slice(1);
  if (typeof route === 'string') await expect.poll(() => current().split('?')[0]).toBe(route);
  else await expect.poll(current).toMatch(route);
}

/** Waits for a toast with this text. It looks at every frame, because a toast may stay for less than a second. */
export async function expectToast(page: Page, text: string | RegExp): Promise<void> {
  await page.locator('ion-toast').getByText(text).last().waitFor();
}

export interface AlertTexts {
  header?: string | RegExp;
  message?: string | RegExp;
}

/** Waits for an alert with these texts and gives it, for instance to fill in its inputs. */
export async function expectAlert(page: Page, { header, message }: AlertTexts): Promise<Locator> {
  let alert = page.locator('ion-alert:not(.overlay-hidden)');
  if (header) alert = alert.filter({ has: page.locator('.alert-head', { hasText: header }) });
  if (message) alert = alert.filter({ has: page.locator('.alert-message', { hasText: message }) });
  await expect(alert).toBeVisible();
  return alert;
}

/** Waits for an alert with these texts, presses one of its buttons and waits until it has gone. */
export async function answerAlert(page: Page, texts: AlertTexts, answer: string): Promise<void> {
  const id = await (await expectAlert(page, texts)).getAttribute('id');
  const alert = page.locator(`#${id}`);
  await press(alert, answer);
  await expect(alert).toBeHidden();
}

/** The uppermost open modal. */
export function topModal(page: Page): Locator {
  return page.locator('ion-modal:not(.overlay-hidden)').last();
}

/** Pulls the list that is on screen down from its top, as for a refresh. */
export async function pullDown(page: Page): Promise<void> {
  const content = page.locator('ion-content:visible');
  const top = await content.evaluate(async (list: HTMLIonContentElement) => {
    await list.scrollToTop();
    return list.getBoundingClientRect().top;
  });
  await page.mouse.move(195, top + 5);
  await page.mouse.down();
  await page.mouse.move(195, top + 440, { steps: 20 });
  await page.mouse.up();
}

/** Shows the page on the narrowest phone, with the largest letters that phones and browsers offer. */
export async function enlargeLetters(page: Page): Promise<void> {
  await page.setViewportSize({ width: 320, height: 844 });
  await page.addStyleTag({ content: 'html { font-size: 160% }' });
}

/** Scrolls the list that is on screen to its end, again and again, until it has this many rows. */
export async function scrollUntil(rows: Locator, count: number): Promise<void> {
  await expect(async () => {
    await rows
      .page()
      .locator('app-list-end:visible')
      .evaluate((end) => end.scrollIntoView(), null, { timeout: 1000 });
    await expect(rows).toHaveCount(count, { timeout: 500 });
  }).toPass();
}
