import type { Locator, Page } from '@playwright/test';
import { postTask, storeText } from '../e2e/support/chat';
import { PEOPLE, expect, test } from '../e2e/support/fixtures';
import { labelRows, questionRows } from '../e2e/support/workspace';
import { report, watchFor, watchTap } from './measure';

const RUNS = 9;
const MESSAGES = 30;
const { pupil, teacher } = PEOPLE;

test.use({ appDir: 'dist/app/browser' });

test('tablet workspace', async ({ user, server }) => {
  const talked = await postTask(server, pupil, teacher);
  for (let number = 1; number <= MESSAGES; number++) await storeText(server, teacher, talked, `第${number}句`);
  await postTask(server, pupil, teacher);
  const page = await user(pupil, { device: 'tablet' });
  const openBox = () => page.getByRole('button', { name: '选择标签' }).click();
  const [lastRow, lastMessage] = ['app-question-card:nth-of-type(20)', `app-chat-message:nth-of-type(${MESSAGES})`];

  const [toList, toMessages] = [[] as number[], [] as number[]];
  for (let run = 0; run < RUNS; run++) {
    await openBox();
    await labelRows(page).filter({ hasText: '英语' }).click();
    await expect(page.locator(lastRow)).toHaveCount(0);
    await openBox();
    toList.push(await timeOf(page, labelRows(page).filter({ hasText: '数学' }), lastRow));
    toMessages.push(await timeOf(page, questionRows(page).nth(1), lastMessage));
    await questionRows(page).first().click();
    await expect(page.locator(lastMessage)).toHaveCount(0);
  }

  report('The pupil’s workspace on a tablet', [
    { name: 'tap on a label → its 20 rows', values: toList, unit: 'ms', aim: 100 },
    { name: `tap on a row → its ${MESSAGES} messages`, values: toMessages, unit: 'ms', aim: 100 },
  ]);
});

test('a phone loads nothing of the workspaces', async ({ user }) => {
  const page = await user(pupil, { path: null });
  const scripts: Promise<string>[] = [];
  page.on('response', (answer) => answer.url().endsWith('.js') && scripts.push(answer.text()));
  await page.goto('/', { waitUntil: 'networkidle' });
  expect(scripts).not.toHaveLength(0);
  expect((await Promise.all(scripts)).filter((code) => code.includes('app-workspace-frame'))).toHaveLength(0);
});

async function timeOf(page: Page, tapped: Locator, shown: string): Promise<number> {
  const [isShown, tap] = [await watchFor(page, shown), await watchTap(page)];
  await tapped.click();
  return (await isShown()) - (await tap());
}
