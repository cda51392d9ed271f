import { randomUUID } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { expect, type Page } from '@playwright/test';
import mqtt, { type MqttClient } from 'mqtt';
import { LABELS } from '../../server/seeds/catalogue';
import type { Data } from '@/records/api-response';
import { TOPIC_ROOT } from '@/records/push-messages';
import type { NewQuestion, QuestionInfo } from '@/records/question';
import type { OnlineUser } from '@/records/user';
import { BUCKETS } from '@env/buckets';
import type { LocalServer } from './local-server';

/** The broker's answer to a subscription. */
const SUBACK = 0x90;

export const QUESTION_PHOTO = 'e2e/support/question.webp';

export interface Person {
  id: string;
  name?: string;
}

/** Waits until pushes can reach all these people. */
export async function expectOnline(server: LocalServer, ...people: Person[]): Promise<void> {
  const body = { ids: people.map(({ id }) => id).join() };
  const online = async () =>
    (await server.ok<Data<OnlineUser[]>>(people[0].id, 'POST /velko/user/whoOnline', body)).data;
  // Their apps may all be starting still, side by side.
  await expect.poll(online, { timeout: 60_000 }).toHaveLength(people.length);
}

/** Being online says nothing about a user's second device, so this opens the app and waits for the broker's own answer. */
export async function openAndSubscribe(page: Page, path = '/'): Promise<void> {
  const subscribed = new Promise<void>((resolve) =>
    page.on('websocket', (line) => line.on('framereceived', ({ payload }) => payload[0] === SUBACK && resolve())),
  );
  await Promise.all([subscribed, page.goto(path)]);
}

/** Makes a user online without a browser. */
export async function connectPushes(server: LocalServer, userId: string): Promise<MqttClient> {
  const { token } = await server.login(userId);
  const client = await mqtt.connectAsync(`ws://127.0.0.1:${server.port + 2}`, { username: userId, password: token });
  await client.subscribeAsync(TOPIC_ROOT + userId);
  return client;
}

/** Uploads the photograph of a geometry problem, and answers its address. */
export async function uploadQuestionPhoto(server: LocalServer, asker: Person, photo?: Buffer): Promise<string> {
  const { token } = await server.ok<{ token: string }>(asker.id, 'GET /system/oss/getToken/1');
  const [files, key] = [`http://127.0.0.1:${server.port + 1}/`, randomUUID()];
  const body = new FormData();
  body.set('token', token);
  body.set('key', key);
  body.set('file', new Blob([new Uint8Array(photo ?? (await readFile(QUESTION_PHOTO)))], { type: 'image/webp' }));
  expect((await fetch(files, { method: 'POST', body })).status).toBe(200);
  return `${files}${BUCKETS[1]}/${key}`;
}

/** Posts a live question, by default on the label of all three teachers, and answers its id. */
export async function ask(server: LocalServer, asker: Person, details: Partial<NewQuestion> = {}): Promise<string> {
  const question = { kinds: '0', title: '请求答疑', labelCode: LABELS.maths.labelCode, ...details };
  return (await server.ok<Data<string>>(asker.id, 'POST /velko/questions/ask', question)).data;
}

export async function questionOf(server: LocalServer, reader: Person, id: string): Promise<QuestionInfo> {
  return (await server.ok<Data<QuestionInfo>>(reader.id, `GET /velko/questions/${id}`)).data;
}

/** Opens the call screen, as a page with a list of people does. */
export async function call(page: Page, { id, name }: Person, avatar?: string): Promise<void> {
  await page.evaluate((callee) => void workbench.links.modal('call', callee, 'fullscreen-modal'), {
    userId: id,
    userName: name,
    avatar,
  });
}
