import { TestBed } from '@angular/core/testing';
import { describe, expect, it, vi } from 'vitest';
import { setUpPush, signal } from '../../../testing/push-test-bed';
import { UserService } from '@/services/login/user.service';
import { LiveRooms } from './live-rooms';
import { MqttServiceImpl } from './mqtt.service';

it('keeps in mind which rooms were left until somebody logs in: other data may name theirs alike', async () => {
  const { router, requestTo } = setUpPush();
  const [rooms, users] = [TestBed.inject(LiveRooms), TestBed.inject(UserService)];
  vi.spyOn(TestBed.inject(MqttServiceImpl), 'init').mockReturnValue();
  for (const page of ['/tutor?roomId=A1', '/']) await router.navigateByUrl(page);
  const login = { userId: 'me', userName: '我', avatar: '', userType: 'STU' } as const;
  users.refreshToken().subscribe();
  requestTo('/velko/user/refreshToken').flush({ ...login, code: 200, token: 'renewed' });
  expect(rooms.hasLeft('1')).toBe(true);
  users.loginWithMobile({ mobile: 'me', code: '1234', spreadCode: '', tenantId: '', requestId: '1' }).subscribe();
  requestTo('/velko/login/mobile').flush({ code: 200, data: { ...login, token: 'new' } });
  expect(rooms.hasLeft('1')).toBe(false);
});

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
