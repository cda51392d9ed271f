import type { Locator, Page } from '@playwright/test';
import { LABELS } from '../../server/seeds/catalogue';
import type { Data } from '@/records/api-response';
import type { Person } from './dispatch';
import type { LocalServer } from './local-server';
import type { SampleFile } from './sample-files';
import { press } from './screen';

const FIFTY_MB = 50 * 1024 * 1024;

export const chatPath = (questionId: string) => `/#/chat?questionId=${questionId}`;

/** Posts a task at 2 yuan, held from the start by the answerer if there is one, and answers its id. */
export async function postTask(
  server: LocalServer,
  asker: Person,
  answerer?: Person,
  content = '第二问怎么做？',
): Promise<string> {
  const task = { labelCode: LABELS.maths.labelCode, answererId: answerer?.id, content };
  return (await server.ok<Data<string>>(asker.id, 'POST /velko/questionsQueue/apply', task)).data;
}

/** Puts a message into the log without telling anybody, and answers its id. */
export async function storeText(server: LocalServer, sender: Person, relationId: string, txt: string): Promise<string> {
  const message = { relationId, content: JSON.stringify({ txt }) };
  return (await server.ok<Data<string>>(sender.id, 'POST /velko/questionsChat/push', message)).data;
}

export const textBox = (page: Page): Locator => page.getByPlaceholder('请输入您的消息');

export const messages = (page: Page): Locator => page.locator('app-chat-message');

export async function say(page: Page, text: string): Promise<void> {
  await textBox(page).fill(text);
  await page.getByRole('button', { name: '发送', exact: true }).click();
}

export async function attach(page: Page, kind: '相册' | '视频' | '文件', file: SampleFile): Promise<void> {
  await press(page, '附件');
  await page.getByLabel(kind, { exact: true }).setInputFiles(file);
}

/** A file that only claims its size, which is all that the app looks at before it refuses. */
export async function attachOversized(page: Page, kind: '视频' | '文件'): Promise<void> {
  await press(page, '附件');
  await page.getByLabel(kind, { exact: true }).evaluate((chooser: HTMLInputElement, size) => {
    const transfer = new DataTransfer();
    transfer.items.add(new File([new ArrayBuffer(size)], 'long.mp4'));
    chooser.files = transfer.files;
    chooser.dispatchEvent(new Event('change'));
  }, FIFTY_MB + 1);
}

export async function speak(page: Page): Promise<void> {
  await page.getByRole('button', { name: /点击(录音|重录)/ }).click();
  await page.getByRole('button', { name: /点击停止 \d+秒/ }).waitFor();
}
