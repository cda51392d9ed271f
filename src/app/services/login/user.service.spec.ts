import type { TestRequest } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { firstValueFrom, type Observable } from 'rxjs';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { USER_AGENTS, setUpApp, useUserAgent } from '../../../testing/app-test-bed';
import { GlobalData } from '@/services/core/global-data';
import { NativeService } from '@/services/native/native.service';
import { MqttServiceImpl } from '@/services/push/mqtt.service';
import { PushService } from '@/services/push/push.service';
import { StateService } from '@/services/core/state.service';
import { UserService } from './user.service';

const REFRESH = '/velko/user/refreshToken';
const LOGIN = { code: 200, userId: '1', userName: '小满', avatar: '', userType: 'STU' } as const;

const storedToken = () => JSON.parse(localStorage.getItem(GlobalData.storageName)!).token;

function setUp() {
  const mqtt = { init: vi.fn(), destroyConnection: vi.fn() };
  const push = { addPushMessageListener: vi.fn(), removePushMessageListener: vi.fn() };
  const providers = [
    { provide: MqttServiceImpl, useValue: mqtt },
    { provide: PushService, useValue: push },
  ];
  const app = setUpApp({ stored: { token: 'old', userId: '1', cityCode: '3301' }, providers });
  return { ...app, mqtt, push, users: TestBed.inject(UserService), globalData: TestBed.inject(GlobalData) };
}

describe('UserService', () => {
  it('refreshes once in a run, keeps the token and starts push with it', async () => {
    const { users, requestTo, network, mqtt } = setUp();
    const first = firstValueFrom(users.checkLogin());
    requestTo(REFRESH).flush(LOGIN);
    expect([await first, await firstValueFrom(users.checkLogin())]).toEqual([true, true]);
    network.verify();
    await vi.waitFor(() => expect(mqtt.init.mock.calls).toEqual([[{ userId: '1', token: 'old' }]]));
  });

  it('hears no push before the login page has gone, whose way home would lead out of a room', async () => {
    const { users, mqtt, push } = setUp();
    const router = TestBed.inject(Router);
    const heardAt: string[] = [];
    for (const start of [mqtt.init, push.addPushMessageListener])
      start.mockImplementation(() => heardAt.push(router.url));
    await router.navigateByUrl('/login-pad');
    users.loginedPro({ ...LOGIN, token: 'new' });
    await firstValueFrom(TestBed.inject(NativeService).isMobile());
    await router.navigateByUrl('/login');
    await router.navigateByUrl('/pad/stu');
    await vi.waitFor(() => expect(heardAt).toEqual(['/pad/stu', '/pad/stu']));
  });

  it('answers what a page had asked before the refresh brought another token', async () => {
    const { users, requestTo, globalData } = setUp();
    const [city, mine] = [firstValueFrom(users.locationCity()), firstValueFrom(users.loadAddress())];
    const [running, late] = [requestTo('/velko/user/locationCity'), requestTo('/velko/address/loadMine')];
    users.confirmLogin({ inBackground: true }).subscribe();
    requestTo(REFRESH).flush({ ...LOGIN, token: 'new' });
    running.flush({ code: 200, cityCode: '3301', cityName: '杭州市' });
    late.flush({ code: 401, msg: '过期' });
    const again = requestTo('/velko/address/loadMine');
    expect(again.request.headers.get('Authorization')).toBe('Bearer new');
    again.flush({ code: 200, data: [] });
    expect([await city, await mine]).toMatchObject([{ cityName: '杭州市' }, { data: [] }]);
    expect([globalData.logined, globalData.userProfile().token]).toEqual([true, 'new']);
  });

  it.each([
    ['phone', '/login'],
    ['tablet', '/login-pad'],
  ] as const)('sends a %s whose refresh fails to %s and keeps the way back', async (device, route) => {
    useUserAgent(USER_AGENTS[device]);
    const { users, requestTo, globalData } = setUp();
    const check = firstValueFrom(users.checkLogin());
    requestTo(REFRESH).flush({ code: 500, msg: '出错' });
    expect(String(await check)).toBe(route);
    expect(globalData).toMatchObject({ logined: false, targetUrl: '/' });
  });

  describe('while the line is silent', () => {
    beforeEach(() => {
      vi.useFakeTimers();
      vi.spyOn(console, 'warn').mockReturnValue();
    });
    afterEach(() => void vi.useRealTimers());

    const lose = (request: TestRequest) => request.error(new ProgressEvent('error'));

    it.each([
      { lost: 1, inBackground: false },
      { lost: 10, inBackground: false },
      { lost: 1, inBackground: true },
      { lost: 10, inBackground: true },
    ])('keeps the login and goes on asking: %j', async ({ lost, inBackground }) => {
      const { users, requestTo, globalData, mqtt } = setUp();
      const answers: unknown[] = [];
      const ask: Observable<unknown> = inBackground ? users.confirmLogin({ inBackground }) : users.checkLogin();
      ask.subscribe((answer) => answers.push(answer));
      for (let time = 0; time < lost; time++) {
        lose(requestTo(REFRESH));
        await vi.advanceTimersByTimeAsync(2000);
      }
      expect([answers, users.isUnanswered(), storedToken()]).toEqual([[], !inBackground, 'old']);
      requestTo(REFRESH).flush(LOGIN);
      await vi.advanceTimersByTimeAsync(0);
      expect([answers, users.isUnanswered(), globalData.logined]).toEqual([[true], false, true]);
      expect(mqtt.init).toHaveBeenCalled();
    });

    it.each([404, 500])('takes HTTP %i for an answer, but not for the end of the stored login', async (status) => {
      const { users, requestTo, network } = setUp();
      const check = firstValueFrom(users.checkLogin());
      requestTo(REFRESH).flush('', { status, statusText: 'No' });
      expect(String(await check)).toBe('/login');
      await vi.advanceTimersByTimeAsync(60_000);
      network.verify();
      expect(storedToken()).toBe('old');
    });

    it.each([1000, 3000, 6500])('lets nobody in later who taps every %i ms', async (pause) => {
      const { users, network } = setUp();
      let isIn = false;
      users.checkLogin().subscribe((answer) => (isIn = answer === true));
      const tries: TestRequest[] = [];
      // The line is so slow that an answer takes 7 seconds.
      for (let time = 0; time < 7000; time += 500) {
        tries.push(...network.match(({ url }) => url.endsWith(REFRESH)));
        if (time && time % pause === 0) users.askAgain();
        await vi.advanceTimersByTimeAsync(500);
      }
      tries[0].flush(LOGIN);
      expect(isIn).toBe(true);
      expect(tries.length).toBeLessThanOrEqual(2);
    });

    it('asks again at once for a tap between two tries or after a long silence, and not after a logout', async () => {
      const { users, requestTo, network } = setUp();
      users.checkLogin().subscribe();
      lose(requestTo(REFRESH));
      users.askAgain();
      requestTo(REFRESH);
      await vi.advanceTimersByTimeAsync(6000);
      users.askAgain();
      lose(requestTo(REFRESH));
      users.logoutProc();
      requestTo('/logout');
      await vi.advanceTimersByTimeAsync(60_000);
      network.verify();
    });
  });

  describe('beside another tab', () => {
    /** What the other tab stores. This one hears of it, unless it was asleep. */
    function storeElsewhere(profile: object, isHeard: boolean) {
      localStorage.setItem(GlobalData.storageName, JSON.stringify(profile));
      if (isHeard) window.dispatchEvent(new StorageEvent('storage', { key: GlobalData.storageName }));
    }

    it.each([true, false])('goes on with the newer login of its user (heard of it: %s)', async (isHeard) => {
      const { users, requestTo, globalData, mqtt } = setUp();
      users.loginedPro(LOGIN);
      const mine = firstValueFrom(users.loadAddress());
      storeElsewhere({ token: 'newer', userId: '1' }, isHeard);
      requestTo('/velko/address/loadMine').flush({ code: 401, msg: '过期' });
      const again = requestTo('/velko/address/loadMine');
      expect(again.request.headers.get('Authorization')).toBe('Bearer newer');
      again.flush({ code: 200, data: [] });
      expect(await mine).toMatchObject({ data: [] });
      expect([globalData.logined, storedToken()]).toEqual([true, 'newer']);
      await vi.waitFor(() => expect(mqtt.init).toHaveBeenLastCalledWith({ userId: '1', token: 'newer' }));
    });

    it.each([
      ['a newer login', { token: 'newer', userId: '1', avatar: 'new.png' }],
      ['another user’s login', { token: 'other', userId: '2' }],
      ['a logout', { token: null, userId: null }],
    ])('writes no old profile over %s', (_, stored) => {
      const { users, requestTo } = setUp();
      users.loginedPro(LOGIN);
      users.locationCity().subscribe();
      users.refreshToken().subscribe();
      storeElsewhere(stored, false);
      requestTo('/velko/user/locationCity').flush({ code: 200, cityCode: '4403', cityName: '深圳市' });
      requestTo(REFRESH).flush({ ...LOGIN, avatar: undefined });
      expect(JSON.parse(localStorage.getItem(GlobalData.storageName)!)).toMatchObject(stored);
    });
  });

  it('logs out with the token that ends, and leaves nothing of the user running', async () => {
    const { users, requestTo, network, mqtt, globalData } = setUp();
    const state = TestBed.inject(StateService);
    users.loginedPro(LOGIN);
    localStorage.setItem('velko_tea_state', '1');
    state.holdBusying();
    await vi.waitFor(() => requestTo('/velko/user/updateState'));
    users.refreshToken().subscribe();

    users.logoutProc();
    requestTo(REFRESH).flush(LOGIN);

    expect(requestTo('/logout').request.headers.get('Authorization')).toBe('Bearer old');
    network.verify();
    expect(globalData.getUserProfile(true)).toMatchObject({
      token: null,
      userId: null,
      userType: null,
      cityCode: '3301',
    });
    expect([globalData.logined, state.isUserBusying()]).toEqual([false, false]);
    expect(localStorage.getItem('velko_tea_state')).toBeNull();
    expect(localStorage.getItem(GlobalData.storageName)).not.toContain(LOGIN.userName);
    expect(mqtt.destroyConnection).toHaveBeenCalled();
  });

  it('keeps what its user has chosen on the device when she binds a number, until she closes the account', () => {
    const { users, requestTo } = setUp();
    users.loginedPro(LOGIN);
    localStorage.setItem('currentLabelName', '英语');
    users.bindingMobile({ mobile: '13912345678', code: '1' }).subscribe();
    requestTo('/velko/user/bindingMobile').flush({ ...LOGIN, userId: '13912345678', token: 'new' });
    expect(localStorage.getItem('currentLabelName')).toBe('英语');
    users.logoff({ userId: '', code: '', pwd: '', pwd2: '', times: 0, timeInfo: '' }).subscribe();
    requestTo('/velko/user/logoff').flush({ code: 200 });
    expect(localStorage.getItem('currentLabelName')).toBeNull();
  });

  it.each([
    [200, 'TEA'],
    [500, null],
  ])('after a role change answered with %d the stored role is %s', (code, userType) => {
    const { users, requestTo, globalData } = setUp();
    users.updateUserType('TEA').subscribe();
    requestTo('/velko/user/updateKinds').flush({ code, msg: '' });
    expect(globalData.getUserProfile(true).userType).toBe(userType);
  });
});
