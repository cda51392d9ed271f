import { TestBed } from '@angular/core/testing';
import { afterEach, expect, it, vi } from 'vitest';
import { setUpApp } from '../../../testing/app-test-bed';
import { GlobalData } from './global-data';
import { StateService } from './state.service';

afterEach(() => void vi.useRealTimers());

/** Steps: the user's state changes, the oldest running request succeeds, fails or has an HTTP status, the newest succeeds, time passes. */
it.each([
  ['busy ok free ok wait', '2 1'],
  ['free busy busy ok free free ok', '2 1'],
  ['busy ok free fail wait fail wait ok wait', '2 1 1* 1*'],
  ['busy ok busy free wait', '2'],
  ['busy ok handOver wait', '2'],
  ['busy ok logout free wait', '2'],
  ['busy fail wait ok wait', '2 2'],
  ['busy fail free ok wait', '2 1*'],
  ['busy free ok ok wait', '2 1*'],
  ['busy free overtake ok ok wait', '2 1* 1*'],
  ['busy ok free fail rest ok wait ok ok wait', '2 1 3 1* 3'],
  ['busy 404 wait', '2'],
  ['busy ok free 500 wait wait', '2 1'],
  ['busy ok free fail logout wait', '2 1'],
  ['busy ok free fail expiry wait', '2 1'],
])('after "%s" the server has been sent "%s", where * must end no rest', (steps, expected) => {
  vi.useFakeTimers();
  const { network } = setUpApp({ stored: { userId: 'me', token: 'token' } });
  const state = TestBed.inject(StateService);
  const running: ReturnType<typeof network.match> = [];
  const sent: string[] = [];
  const holds: (() => void)[] = [];
  const actions: Record<string, () => unknown> = {
    busy: () => holds.push(state.holdBusying()),
    free: () => holds.shift()?.(),
    handOver: () => [actions['free'](), actions['busy']()],
    rest: () => state.updateState({ state: '3' }).subscribe(),
    ok: () => running.shift()?.flush({ code: 200 }),
    fail: () => running.shift()?.error(new ProgressEvent('error')),
    404: () => running.shift()?.flush('', { status: 404, statusText: 'No' }),
    500: () => running.shift()?.flush('', { status: 500, statusText: 'No' }),
    overtake: () => running.pop()?.flush({ code: 200 }),
    wait: () => vi.advanceTimersByTime(5000),
    logout: () => state.forgetBusying(),
    expiry: () => TestBed.inject(GlobalData).updateUserProfile({ token: null }),
  };
  for (const step of steps.split(' ')) {
    actions[step]();
    vi.advanceTimersByTime(0);
    const requests = network.match(() => true);
    running.push(...requests);
    sent.push(...requests.map(({ request: { body } }) => body.state + (body.keepsRest ? '*' : '')));
  }
  expect(sent.join(' ')).toBe(expected);
});
