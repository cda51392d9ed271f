import { expect, type Page } from '@playwright/test';
import type { Data } from '@/records/api-response';
import type { QuestionReply } from '@/records/question';
import { PEOPLE } from '../../server/seeds/people';
import type { VisitOptions } from './fixtures';
import type { LocalServer } from './local-server';
import { answerAlert, press } from './screen';

/** A teacher's tablet with a microphone, on which the tips have been seen. */
export const RECORDING_TABLET: VisitOptions = {
  device: 'tablet',
  permissions: ['microphone'],
  storage: { velko_marking_pop: '3' },
};

export const boardPicture = (page: Page) => page.getByAltText('白板上的图片');

/** Waits until the board shows a picture, or this one, and nothing lies over it. */
export async function expectBoardPicture(page: Page, url?: string | null): Promise<void> {
  if (url) await expect(boardPicture(page)).toHaveAttribute('src', url);
  await expect(boardPicture(page)).toBeVisible();
  await expect(page.locator('ion-loading')).toHaveCount(0);
}

export async function startRecording(page: Page): Promise<void> {
  await press(page, '开讲');
  await expect(page.getByRole('timer')).toBeVisible();
}

/** Not before the microphone has given a second of sound: a take without any can't be saved. */
export async function stopRecording(page: Page): Promise<void> {
  await expect(page.getByRole('timer')).not.toHaveText(/^[01]秒$/);
  await press(page, '结束');
  await answerAlert(page, { header: '提示', message: '确认停止录音记录吗？' }, '确认');
}

export async function replyTo(server: LocalServer, questionId: string): Promise<QuestionReply> {
  const route = 'POST /velko/questionsReply/loadWithQuestionId';
  return (await server.ok<Data<QuestionReply>>(PEOPLE.teacher.id, route, { questionId })).data;
}

/** Lets go of the replay's knob at this tick. */
export async function dragKnobTo(page: Page, tick: number): Promise<void> {
  const range = page.locator('app-replay ion-range');
  const length = await range.evaluate((element: HTMLIonRangeElement) => element.max);
  const { x, y, width, height } = (await range.locator('.range-slider').boundingBox())!;
  await page.mouse.move(x + width / 2, y + height / 2);
  await page.mouse.down();
  await page.mouse.move(x + (width * (tick < length / 2 ? 3 : 1)) / 4, y + height / 2, { steps: 2 });
  await page.mouse.move(x + (width * tick) / length, y + height / 2, { steps: 2 });
  await page.mouse.up();
}
