import { expect, type Page } from '@playwright/test';
import { io } from 'socket.io-client';
import { PURCHASE_CHANNEL, type NewQuestion } from '@/records/question';
import { roomName } from '@/records/room-name';
import { GOODS } from '../../server/seeds/goods-table';
import { PEOPLE } from '../../server/seeds/people';
import { LYING_PHONE } from './board';
import { ask, connectPushes, expectOnline, type Person } from './dispatch';
import type { VisitOptions } from './fixtures';
import type { LocalServer } from './local-server';
import { watchMedia } from './media';
import { answerAlert, button } from './screen';

type Open = (person: Person, options?: VisitOptions) => Promise<Page>;

export const TABLET: VisitOptions = { device: 'tablet' };

/** For a visit's `storage`: somebody who has seen the room's tips often enough. */
export const WITHOUT_TIPS = { velko_tutor_pop: '3' };

export const roomOf = (page: Page) => page.locator('app-tutor, app-seebuy');
export const time = (page: Page) => roomOf(page).getByRole('timer', { includeHidden: true });

/** Camera and microphone are allowed, and watched. */
export async function openWithCamera(
  user: Open,
  person: Person,
  { path = '/', ...options }: VisitOptions = {},
): Promise<Page> {
  const permissions = ['camera', 'microphone'];
  const page = await user(person, { permissions, storage: WITHOUT_TIPS, clock: true, ...options, path: null });
  await watchMedia(page);
  if (path) await page.goto(path);
  return page;
}

/** The pupil on a phone, and the teacher on a tablet that rings for her question. */
export async function ring(
  user: Open,
  server: LocalServer,
  details = {},
  asker: Person = PEOPLE.pupil,
  hers: VisitOptions = {},
  his = TABLET,
) {
  const [she, he] = await Promise.all([
    openWithCamera(user, asker, { ...LYING_PHONE, ...hers }),
    openWithCamera(user, PEOPLE.teacher, his),
  ]);
  await expectOnline(server, asker, PEOPLE.teacher);
  const id = await ask(server, asker, details);
  await expect(button(he, '抢 答')).toBeVisible();
  return { she, he, id };
}

export async function expectMeeting({ she, he }: { she: Page; he: Page }): Promise<void> {
  await Promise.all([expect(time(she)).toHaveText('审题中'), expect(time(he)).toHaveText(/审题\(\d+\)/)]);
}

/** The same once he has taken it, which has brought both into its room. */
export async function meet(...args: Parameters<typeof ring>): ReturnType<typeof ring> {
  const both = await ring(...args);
  await button(both.he, '抢 答').click();
  await expectMeeting(both);
  return both;
}

/** Lets the review pass on the side that runs it, once the other side is there to hear the start. */
export async function startClocks(reviewer: Page, other: Page): Promise<void> {
  await expect(reviewer.locator('.pop-view')).toBeVisible();
  await reviewer.clock.fastForward(30_000);
  await Promise.all([reviewer, other].map((page) => expect(time(page)).toHaveText(/^\d+秒$/)));
}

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
  return { roomId: roomName('lesson', id), type: 'answer', key: id, initiator: '0', backUrl: '/' };
}

/** The same for a video purchase of the seeded product, which its owner has taken. */
export async function takenPurchase(server: LocalServer, buyer: Person) {
  const { id, owner } = GOODS.product;
  const entry = await takenQuestion(server, buyer, owner, { kinds: '-3', channelCode: PURCHASE_CHANNEL + id });
  return { ...entry, roomId: entry.key, type: 'buy', key: id };
}

/** Has these people in a room without a browser, until the answered function is called. */
export async function attend(server: LocalServer, roomId: string, ...people: Person[]): Promise<() => void> {
  const sockets = await Promise.all(
    people.map(async ({ id }) => {
      const { token } = await server.login(id);
      return io(server.url, { auth: { token, roomId }, forceNew: true, transports: ['websocket'] });
    }),
  );
  await expect.poll(() => sockets.every(({ connected }) => connected)).toBe(true);
  return () => sockets.forEach((socket) => socket.disconnect());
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
