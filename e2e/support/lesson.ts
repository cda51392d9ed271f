import { expect, type Page } from '@playwright/test';
import { PURCHASE_CHANNEL, type NewQuestion } from '@/records/question';
import { GOODS } from '../../server/seeds/goods-table';
import { ask, connectPushes, type Person } from './dispatch';
import type { LocalServer } from './local-server';
import { answerAlert } from './screen';

/** For a visit's `storage`: somebody who has seen the room's tips often enough. */
export const WITHOUT_TIPS = { velko_tutor_pop: '3' };

export const roomOf = (page: Page) => page.locator('app-tutor, app-seebuy');

/** A live question that this teacher has taken. Answers the query with which its asker enters the room. */
export async function takenQuestion(
  server: LocalServer,
  asker: Person,
  teacher: Person,
  details?: Partial<NewQuestion>,
) {
  // Only who has been offered a question can take it.
  const device = await connectPushes(server, teacher.id);
  const id = await ask(server, asker, details);
  await server.ok(teacher.id, 'POST /velko/questions/grab', { id });
  await device.endAsync();
  return { roomId: `A${id}`, type: 'answer', key: id, initiator: '0', backUrl: '/' };
}

/** The same for a video purchase of the seeded product, which its owner has taken. */
export async function takenPurchase(server: LocalServer, buyer: Person) {
  const { id, owner } = GOODS.product;
  const entry = await takenQuestion(server, buyer, owner, { kinds: '-3', channelCode: PURCHASE_CHANNEL + id });
  return { ...entry, roomId: entry.key, type: 'buy', key: id };
}

/** Taps "退出" until its first seconds are over, and confirms. */
export async function exitRoom(page: Page): Promise<void> {
  const message = '您确认退出吗?';
  await expect(async () => {
    // A confirmation that comes late hides the room from the next try.
    await roomOf(page).getByRole('button', { name: '退出', includeHidden: true }).dispatchEvent('click');
    await expect(page.getByText(message)).toBeVisible({ timeout: 500 });
  }).toPass();
  await answerAlert(page, { header: '确认退出', message }, '确认');
}
