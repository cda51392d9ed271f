import { expect, type Page } from '@playwright/test';
import { isOk, type Data } from '@/records/api-response';
import type { UserBalance } from '@/records/finance';
import { LABELS } from '../../server/seeds/catalogue';
import { QUESTION_PHOTO, type Person } from './dispatch';
import type { LocalServer } from './local-server';
import { control } from './media-workbench';

export const askSheet = (page: Page) => page.locator('question-edit');
export const askButton = (page: Page) => askSheet(page).locator('footer ion-button');
export const tapInSheet = (page: Page, name: string) =>
  askSheet(page).getByRole('button', { name, exact: true }).click();

export async function openAskSheet(page: Page): Promise<void> {
  await page.getByLabel('发布').click();
  await expect(askSheet(page)).toBeVisible();
}

/** Takes the photograph of a geometry problem from the album, through the crop view. */
export async function addPhoto(page: Page, file = QUESTION_PHOTO): Promise<void> {
  await askSheet(page).getByLabel('相册').setInputFiles(file);
  await control(page, '裁剪').click();
  await expect(askSheet(page).getByAltText('题目')).toBeVisible();
}

export async function walletOf(server: LocalServer, { id }: Person): Promise<UserBalance> {
  return (await server.ok<Data<UserBalance>>(id, 'GET /velko/finance/loadUserBalance')).data;
}

/** Other questions take all that the user has. */
export async function spendAll(server: LocalServer, { id }: Person): Promise<void> {
  for (const answererLevel of [3, 2, 1]) {
    const question = { kinds: '1', title: '任务', labelCode: LABELS.maths.labelCode, answererLevel };
    while (isOk(await server.api(id, 'POST /velko/questionsQueue/apply', question)));
  }
}

/** Answers the id of the question that this gesture posts. */
export async function posted(page: Page, gesture = () => askButton(page).click()): Promise<string> {
  const [answer] = await Promise.all([page.waitForResponse(/questions\/ask$|questionsQueue\/apply/), gesture()]);
  return (await answer.json()).data;
}

/**
 * Holds the date of a page opened with `clock: true` still while its timers run, and answers a way to move it on.
 * Without that option the page's earlier timers would fire even after the app has cleared them.
 */
export async function holdTime(page: Page): Promise<(seconds: number) => Promise<void>> {
  let now = Date.now();
  await page.clock.setFixedTime(now);
  return (seconds) => page.clock.setFixedTime((now += seconds * 1000));
}
