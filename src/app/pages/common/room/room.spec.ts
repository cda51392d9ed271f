import { of } from 'rxjs';
import { describe, expect, it, vi } from 'vitest';
import { silence } from '../../../../testing/app-test-bed';
import { LINE_MS, pass, setUpRoom } from '../../../../testing/room-test-bed';

const QUERY = { roomId: 'C4', type: 'call', key: '4', initiator: 1, backUrl: '/' };

type Member = ReturnType<ReturnType<typeof setUpRoom>['enter']>;

describe('leaving', () => {
  it('is locked for 3 s, asks once, and takes the other member along, whose own question goes', async () => {
    const { enter } = setUpRoom();
    const [one, other] = [enter('one', QUERY), enter('other', { ...QUERY, backUrl: '/velko/' })];
    await pass(2999);
    void one.room.exitConfirm();
    expect(one.confirmations).toEqual([]);

    await pass(1);
    for (const { room } of [one, one, other]) void room.exitConfirm();
    expect(one.confirmations).toHaveLength(1);
    one.confirmations[0].answer(true);
    await pass(LINE_MS);
    expect(other.confirmations[0].withdrawal.aborted).toBe(true);
    other.confirmations[0].answer(true);
    await pass(500);
    expect([one.sent, other.sent]).toEqual([[{ code: 'exit', type: 'call', key: '4' }], []]);
    expect([one.seen, other.seen]).toEqual([['go /'], ['go back']]);
  });

  it('is possible all the same once the device’s clock has been set back', async () => {
    const { room, confirmations } = setUpRoom().enter('one', QUERY);
    await pass(3000);
    vi.setSystemTime(Date.now() - 3_600_000);
    void room.exitConfirm();
    expect(confirmations).toHaveLength(1);
  });

  const ROADS: [road: string, take: (member: Member) => unknown, seen: string[]][] = [
    ['the other’s exit', ({ room }) => room.receiveMessage({ code: 'exit', msg: '再见' }), ['toast 再见', 'go /']],
    [
      'a cancelled question',
      ({ events }) => events.invokingEvent('EVNET_SOLVE_CANCEL', undefined!),
      ['提示 用户订单取消', 'go /'],
    ],
    ['a hang-up that crossed the acceptance', ({ hangUp }) => hangUp.next(), ['toast 对方挂断', 'go /']],
    ['another navigation', ({ room }) => room.exitProc(), []],
    ['a navigation just after the exit', ({ room }) => [room.goBack(false), room.exitProc()], []],
  ];

  // While the call waits for its token, and for its delay.
  describe.each([5, 200])('%i ms after entering', (ms) => {
    it.each(ROADS)('by %s, even twice, leaves once and nothing behind', async (_, take, seen) => {
      const member = setUpRoom().enter('one', QUERY);
      await pass(ms);
      take(member);
      take(member);
      await pass(500);
      expect([member.seen, member.sent, vi.getTimerCount()]).toEqual([seen, [], 0]);
      expect(member.native['call']).not.toHaveBeenCalled();
      expect(member.native['hangup']).toHaveBeenCalledWith({ roomId: 'C4' });
    });
  });
});

it('goes with the user to another device, and the first one says so and takes nobody along', async () => {
  const { enter } = setUpRoom();
  const [first, other] = [enter('one', QUERY), enter('other', QUERY)];
  await pass(5000);
  const second = enter('one', QUERY);
  await pass(5000);
  expect([first, other, second].map(({ seen }) => seen)).toEqual([['toast 您已在其他设备上进入答疑', 'go /'], [], []]);
});

it('stays with the later device when the line of the earlier one was dead at its entry', async () => {
  const { enter } = setUpRoom();
  const first = enter('one', QUERY);
  const toOthers = first.sketchpad.sendMessage;
  first.sketchpad.sendMessage = () => undefined;
  await pass(5000);
  const second = enter('one', QUERY);
  const heard = vi.spyOn(first.room, 'receiveMessage').mockReturnValue();
  await pass(5000);
  heard.mockRestore();
  first.sketchpad.sendMessage = toOthers;
  first.openings.next();
  await pass(5000);
  expect([first, second].map(({ seen }) => seen)).toEqual([['toast 您已在其他设备上进入答疑', 'go /'], []]);
});

describe('the call', () => {
  it.each([
    ['is placed with its token', 200, { code: 200, token: 'T' }, 1, []],
    ['is not placed without permission', -1, { code: 200, token: 'T' }, 0, []],
    ['is not placed without a token', 200, { code: 500, msg: '不行' }, 0, ['toast 不行']],
  ])('%s, and the room stays', async (_, code, getRtcToken, calls, seen) => {
    const call = vi.fn(() => of({}));
    const member = setUpRoom({ getRtcToken }).enter('one', QUERY, { call, requestPermissions: () => of({ code }) });
    await pass(499);
    expect(call).not.toHaveBeenCalled();
    await pass(1);
    const options = { roomId: 'C4', localId: 'one', initiator: '1', videoEnable: true, type: 'fast', token: 'T' };
    expect(call.mock.calls).toEqual(Array(calls).fill([options]));
    expect([member.seen, member.room.hasLeft]).toEqual([seen, false]);
  });

  it('is placed as soon as a silent line gives its token', async () => {
    const { answers, enter } = setUpRoom({ getRtcToken: silence() });
    const { native, seen } = enter('one', QUERY);
    await pass(10_000);
    expect(native['call']).not.toHaveBeenCalled();
    expect(seen).toEqual([]);
    answers['getRtcToken'] = { code: 200, token: 'T' };
    await pass(3000);
    expect(native['call']).toHaveBeenCalledOnce();
  });

  it('ends the meeting for both when a device is occupied', async () => {
    const { enter } = setUpRoom();
    const [one, other] = [enter('one', QUERY, { call: () => of({ code: 0 }) }), enter('other', QUERY)];
    await pass(2000);
    expect([one.seen, other.seen]).toEqual([['提示 设备被占用，请检查后重试！', 'go /'], ['go /']]);
  });

  it.each([
    [true, [true, false], ['board cleared', 'toast 开始屏幕共享', 'board cleared']],
    [false, [false, false], ['toast 当前设备不支持此操作', 'toast 当前设备不支持此操作']],
  ])('shares the screen only in the shell (%s)', (isShell, looks, seen) => {
    const shell = { isMobile: () => of(isShell), screenShare: () => of({}) };
    const { call, sketchpad, ...member } = setUpRoom().enter('one', QUERY, shell);
    const tap = () => (call.screenShare(), call.isScreenShare());
    expect([[tap(), tap()], member.seen]).toEqual([looks, seen]);
    expect(sketchpad.setDisablePath.mock.calls.flat()).toEqual(isShell ? looks : []);
  });
});
