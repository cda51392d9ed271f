import { TestBed } from '@angular/core/testing';
import { expect, it, onTestFinished, vi } from 'vitest';
import { setUpApp } from '../../testing/app-test-bed';
import { isCodeMissing } from './missing-code';
import { MqttServiceImpl } from './mqtt.service';
import { PushService } from './push.service';

it('says that the code for pushes is missing, and asks for it again until the logout', async () => {
  const prepare = vi.fn().mockRejectedValue(new TypeError('Importing a module script failed.'));
  setUpApp({ providers: [{ provide: PushService, useValue: { prepare } }] });
  const mqtt = TestBed.inject(MqttServiceImpl);
  // Otherwise it would still be loading when the test is over.
  await import('mqtt');
  vi.useFakeTimers();
  onTestFinished(() => {
    vi.useRealTimers();
    isCodeMissing.set(false);
  });

  mqtt.init({ userId: 'me', token: 'token' });
  await vi.advanceTimersByTimeAsync(4000);
  mqtt.destroyConnection();
  await vi.advanceTimersByTimeAsync(60_000);

  expect(prepare).toHaveBeenCalledTimes(2);
  expect(isCodeMissing()).toBe(true);
});
