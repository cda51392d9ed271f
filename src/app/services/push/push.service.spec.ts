import { TestBed } from '@angular/core/testing';
import { of } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { offer, setUpPush } from '../../../testing/push-test-bed';
import { PushService } from './push.service';

const packet = (message: object) => ({ message: JSON.stringify(message), time: Date.now() });

async function setUp() {
  const app = setUpPush();
  const push = TestBed.inject(PushService);
  await push.prepare();
  vi.useRealTimers();
  vi.useFakeTimers();
  const result = JSON.stringify([packet({ type: 'urge', title: 'stored' })]);
  Object.assign(app.native, { loadPushMessage: () => of({ result }) });
  return { ...app, push };
}

it('replays stored pushes half a second later, after the live ones', async () => {
  const { push, seen } = await setUp();
  push.loadPushMessage();
  await vi.advanceTimersByTimeAsync(499);
  push.onPushMessageProc(packet({ type: 'urge', title: 'live' }));
  await vi.advanceTimersByTimeAsync(1);
  expect(seen).toEqual(['URGE', 'toast live', 'URGE', 'toast stored']);
});

it('stops the ring at logout and drops the pushes that are on their way', async () => {
  const { push, seen, receive } = await setUp();
  await receive(offer('7'));
  push.loadPushMessage();
  push.onPushMessageProc(packet({ type: 'urge', title: 'live' }));
  push.removePushMessageListener();
  await vi.advanceTimersByTimeAsync(500);
  expect(seen).toEqual(['ring', 'modal', 'silence']);
});
