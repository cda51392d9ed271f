import { TestBed } from '@angular/core/testing';
import { describe, expect, it, vi } from 'vitest';
import { setUpPush, signal } from '../../../testing/push-test-bed';
import { LiveRooms } from './live-rooms';

/** "friend" has taken the user's call. */
async function enterCall() {
  const app = setUpPush();
  app.screens.open('outgoing', 'friend');
  await app.receive({ ...signal('accept', 'friend'), callId: 4 });
  return { ...app, rooms: TestBed.inject(LiveRooms) };
}

describe('the room of a call', () => {
  it('ends for the caller when the callee gives the call up after all', async () => {
    const { receive, rooms } = await enterCall();
    const endRoom = vi.fn();
    rooms.hangUpIn('C4').subscribe(endRoom);
    for (const userId of ['stranger', 'friend']) await receive(signal('hangup', userId));
    expect(endRoom).toHaveBeenCalledTimes(1);
  });

  it('ends for the other side by a push too, of which a refusal is nothing to tell', async () => {
    const { requestTo, rooms, seen } = await enterCall();
    for (const room of [undefined, 'A4', 'C4']) rooms.hangUp(room);
    const relayed = requestTo('/system/oss/sendPtpMessage');
    const { to, data } = relayed.request.body;
    expect([to, JSON.parse(data)]).toMatchObject(['friend', signal('hangup', 'me')]);
    relayed.flush({ code: 500, msg: '对方不在线' });
    expect(seen).toEqual(['CALL']);
  });
});
