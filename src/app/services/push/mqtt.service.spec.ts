import { TestBed } from '@angular/core/testing';
import mqtt, { type MqttClient } from 'mqtt';
import { expect, it, onTestFinished, vi } from 'vitest';
import { environment } from '@env/environment';
import { setUpApp } from '../../../testing/app-test-bed';
import { setUpPush } from '../../../testing/push-test-bed';
import { FirstCards } from '@/services/core/first-cards';
import { forgetMissingCode, isCodeMissing } from '@/services/core/missing-code';
import { MqttServiceImpl } from './mqtt.service';
import { PushService } from './push.service';

/** Answers how the first connection signs in. */
function signIn(pushPassword: string, use: (service: MqttServiceImpl) => void): Promise<unknown> {
  setUpPush();
  const service = TestBed.inject(MqttServiceImpl);
  const before = { ...environment };
  environment.pushPassword = pushPassword;
  const connect = vi.spyOn(mqtt, 'connect');
  onTestFinished(() => {
    Object.assign(environment, before);
    connect.mockRestore();
    service.destroyConnection();
  });
  return new Promise((resolve) => {
    connect.mockImplementation((options) => {
      resolve(options);
      return { on: vi.fn(), removeAllListeners: () => ({ end: vi.fn() }) } as unknown as MqttClient;
    });
    use(service);
  });
}

it.each([
  ['', { username: 'me', password: 'token' }],
  ['12345678', { username: 'dravelon', password: '12345678' }],
])('with the broker password %j signs in as %o', async (pushPassword, account) => {
  expect(await signIn(pushPassword, (service) => service.init({ userId: 'me', token: 'token' }))).toMatchObject(
    account,
  );
});

it('never connects for a login that ended while the library was loading', async () => {
  const first = await signIn('', (service) => {
    service.init({ userId: 'former', token: 'ended' });
    service.destroyConnection();
    service.init({ userId: 'me', token: 'token' });
  });
  expect(first).toMatchObject({ username: 'me' });
});

it('says that the code for pushes is missing, and asks for it again until the logout', async () => {
  const prepare = vi.fn().mockRejectedValue(new TypeError('Importing a module script failed.'));
  setUpApp({ providers: [{ provide: PushService, useValue: { prepare } }] });
  const service = TestBed.inject(MqttServiceImpl);
  vi.useFakeTimers();
  onTestFinished(() => {
    vi.useRealTimers();
    forgetMissingCode();
  });

  service.init({ userId: 'me', token: 'token' });
  await vi.advanceTimersByTimeAsync(4000);
  service.destroyConnection();
  await vi.advanceTimersByTimeAsync(60_000);

  expect(prepare).toHaveBeenCalledTimes(2);
  expect(isCodeMissing()).toBe(true);
});

it.each([
  ['as soon as the first cards are on screen', (cards: FirstCards) => cards.noteArrival(), 1950],
  ['after two seconds where none come', () => undefined, 2000],
])('fetches the library %s', async (_, act, ms) => {
  const prepare = vi.fn().mockReturnValue(new Promise(() => undefined));
  setUpApp({ providers: [{ provide: PushService, useValue: { prepare } }] });
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const cards = TestBed.inject(FirstCards);

  cards.expect();
  TestBed.inject(MqttServiceImpl).init({ userId: 'me', token: 'token' });
  await vi.advanceTimersByTimeAsync(1900);
  expect(prepare).not.toHaveBeenCalled();
  act(cards);
  await vi.advanceTimersByTimeAsync(ms - 1900);
  expect(prepare).toHaveBeenCalledOnce();
});
