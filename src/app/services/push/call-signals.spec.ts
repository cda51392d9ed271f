import { TestBed } from '@angular/core/testing';
import { expect, it, onTestFinished, vi } from 'vitest';
import { setUpApp, silence } from '../../../testing/app-test-bed';
import { StateService } from '../core/state.service';
import { Utils } from '../utils/utils';
import { CallSignals } from './call-signals';

/** Answers how often the signal has gone out by now. The line stays silent until the last of these tries. */
function sendSilently(act: (signals: CallSignals) => unknown) {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const { network } = setUpApp({
    stored: { userId: 'me', token: 'token' },
    providers: [{ provide: Utils, useValue: { showAlert: vi.fn() } }],
  });
  act(TestBed.inject(CallSignals));
  const ids = new Set<string>();
  return async (ms: number, answer: object = silence()) => {
    let tries = 0;
    for (let passed = 0; passed <= ms; passed += 1000) {
      for (const relayed of network.match(({ url }) => url.endsWith('/sendPtpMessage'))) {
        ids.add(relayed.request.body.requestId);
        relayed.flush(answer);
        tries++;
      }
      await vi.advanceTimersByTimeAsync(1000);
    }
    expect(ids.size).toBe(1);
    return tries;
  };
}

it('a hang-up goes on over a silent line until the server has it, for the callee may wait in the room', async () => {
  const triesWithin = sendSilently((signals) => signals.hangUp('friend', {}));
  expect(await triesWithin(120_000)).toBeGreaterThan(10);
  expect(await triesWithin(10_000, { code: 200 })).toBe(1);
});

it.each([
  ['once the user is busy again, also afterwards', 0],
  ['after some minutes', 600_000],
])('a hang-up that would end a later call is no longer sent: %s', async (_, ms) => {
  const triesWithin = sendSilently((signals) => signals.hangUp('friend', {}));
  await triesWithin(ms);
  const letGo = ms ? () => undefined : TestBed.inject(StateService).holdBusying();
  await vi.advanceTimersByTimeAsync(5000);
  letGo();
  expect(await triesWithin(60_000)).toBe(0);
});

it('a call rings as soon as the line is back, if its caller still waits', async () => {
  let isWaiting = true;
  const triesWithin = sendSilently((signals) => signals.send('friend', { code: 'call' }, () => isWaiting));
  expect(await triesWithin(10_000)).toBeGreaterThan(1);
  isWaiting = false;
  await triesWithin(3000);
  expect(await triesWithin(60_000)).toBe(0);
});
