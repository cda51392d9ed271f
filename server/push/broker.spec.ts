import { once } from 'node:events';
import type { Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import mqtt, { type IClientOptions, type MqttClient } from 'mqtt';
import { afterAll, beforeAll, expect, it, onTestFinished, vi } from 'vitest';
import { TOPIC_ROOT } from '@/records/push-messages';
import { BUCKETS } from '@env/buckets';
import { endSession, startSession } from '../data/login/sessions';
import { addressOf } from '../files/storage';
import { settings } from '../frame/settings';
import { PEOPLE } from '../seeds/people';
import { useSeededServer } from '../testing';
import { createBroker } from './broker';
import { isOnline } from './presence';
import { publish } from './publish';

const [victim, stranger] = [PEOPLE.teacher.id, PEOPLE.pupil.id];
const WAIT = { timeout: 15_000 };

useSeededServer();

let broker: Server;
beforeAll(async () => {
  broker = await createBroker();
  await once(broker.listen(0, '127.0.0.1'), 'listening');
});
afterAll(() => once(broker.close(), 'close'));

async function signIn(username?: string, password?: string, options: IClientOptions = {}) {
  const url = `ws://127.0.0.1:${(broker.address() as AddressInfo).port}`;
  const client = await mqtt.connectAsync(url, { username, password, reconnectPeriod: 0, ...options }, false);
  const texts: string[] = [];
  client.on('message', (_topic, payload) => texts.push(payload.toString()));
  onTestFinished(async () => {
    await client.endAsync(true);
  });
  return { client, texts };
}

async function listen(userId: string, options: IClientOptions = {}, token = startSession(userId)) {
  const device = await signIn(userId, token, options);
  await device.client.subscribeAsync(TOPIC_ROOT + userId);
  return device;
}

const closing = (client: MqttClient) => new Promise<void>((resolve) => client.once('close', resolve));

/** Pushes keep their order, so whatever else was to come has come before this one. */
async function expectOnly(text: string, userId: string, { texts }: { texts: string[] }): Promise<void> {
  publish(userId, text);
  await vi.waitFor(() => expect(texts).toContain(text), WAIT);
  expect(texts).toEqual([text]);
}

it.each([
  ['nothing', () => signIn()],
  ['the token of another user', () => signIn(victim, startSession(stranger))],
  ['a made-up token', () => signIn(victim, 'secret')],
])('refuses who signs in with %s', (_, connect) => expect(connect()).rejects.toThrow(/Not authorized/));

it.each([TOPIC_ROOT + victim, '#', '+', '$SYS/#'])('refuses a stranger the topic %s', async (topic) => {
  const spy = await listen(stranger);
  await expect(spy.client.subscribeAsync(topic)).rejects.toThrow(/Subscribe error/);
  publish(victim, 'private');
  await expectOnly('own', stranger, spy);
});

it('refuses a foreign topic that is smuggled into a kept session beside the own one', async () => {
  const kept = { clientId: 'kept', clean: false };
  const { client } = await signIn(stranger, startSession(stranger), kept);
  await expect(client.subscribeAsync([TOPIC_ROOT + stranger, TOPIC_ROOT + victim], { qos: 1 })).rejects.toThrow();
  await client.endAsync();
  publish(victim, 'while away');
  const spy = await listen(stranger, kept);
  publish(victim, 'private');
  await expectOnly('own', stranger, spy);
});

it('lets nobody publish, not as a last will either, nor take the place of another user’s connection', async () => {
  const topic = TOPIC_ROOT + victim;
  const device = await listen(victim, { clientId: 'same' });
  const { client } = await listen(stranger, { clientId: 'same', will: { topic, payload: 'will' } });
  await Promise.all([closing(client), client.publish(topic, 'forged')]);
  await expectOnly('真的', victim, device);
});

it('leaves out the login that a push is not meant for', async () => {
  const token = startSession(victim);
  const [acting, other] = [await listen(victim, {}, token), await listen(victim)];
  publish(victim, 'for the others', { except: token });
  await expectOnly('for all', victim, acting);
  await vi.waitFor(() => expect(other.texts).toEqual(['for the others', 'for all']), WAIT);
});

it('names files by the host under which the device knows the server', async () => {
  const { texts } = await listen(victim);
  publish(victim, addressOf(BUCKETS[1], 'face'));
  await vi.waitFor(() => expect(texts).toEqual([`http://127.0.0.1:${settings.filesPort}/${BUCKETS[1]}/face`]), WAIT);
});

it('drops the connection of a token that ends, and keeps the user’s other device', async () => {
  const token = startSession(victim);
  const [ending, other] = [await listen(victim, {}, token), await listen(victim)];
  await Promise.all([closing(ending.client), endSession(token)]);
  await expect(signIn(victim, token)).rejects.toThrow(/Not authorized/);
  await expectOnly('still here', victim, other);

  expect(isOnline(victim)).toBe(true);
  other.client.end(true);
  await vi.waitFor(() => expect(isOnline(victim)).toBe(false), WAIT);
});
