import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { Data } from '@/records/api-response';
import type { CaptchaImage, LoginResult } from '@/records/user';
import { api } from '../api';
import { drawCaptcha } from '../data/login/captcha-picture';
import { captchas } from '../data/login/captchas';
import { setPassword } from '../data/login/passwords';
import { startSession, userOfToken } from '../data/login/sessions';
import { useSmsCode } from '../data/login/sms-codes';
import { users } from '../data/users';
import { PEOPLE } from '../seeds/people';
import { call, callWithToken, smsCodeFor, useSeededServer } from '../testing';
import type { Refused, Routes } from '../frame/operation';
import { MINUTE } from '../frame/time';

useSeededServer();
beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'] }));

const { pupil, teacher } = PEOPLE;
const NEW_NUMBER = '13900001234';

const logIn = (mobile: string, code: string, spreadCode = '', address = '') =>
  call<Data<Required<LoginResult>>>(null, 'POST /velko/login/mobile', { mobile, code, spreadCode }, address);

describe('a captcha', () => {
  async function shownCaptcha() {
    const { uuid } = await call<CaptchaImage>(null, 'GET /captchaImage');
    const answer = captchas.get(uuid)?.answer;
    return async (code = answer, uid = NEW_NUMBER) =>
      (await call(null, 'POST /velko/login/sendSms', { uid, uuid, code })).msg;
  }

  it('waits for a form to be filled in, and outlives slips and codes', async () => {
    const send = await shownCaptcha();
    vi.advanceTimersByTime(29 * MINUTE);
    for (let round = 0; round < 3; round++) {
      for (let slip = 0; slip < 9; slip++) expect(await send('99')).toBe('算式结果不正确');
      expect(await send()).toBe('操作成功');
      vi.advanceTimersByTime(29 * MINUTE);
    }
    vi.advanceTimersByTime(MINUTE);
    expect(await send()).toBe('算式已失效，请重新获取');
  });

  it('is good for eight messages', async () => {
    const send = await shownCaptcha();
    for (let count = 0; count < 8; count++) expect(await send()).toBe('操作成功');
    expect(await send()).toBe('算式已失效，请重新获取');
  });

  it('can’t be guessed with the help of new pictures or other numbers', async () => {
    const guess = async (uid: string) => (await shownCaptcha())('99', uid);
    for (let count = 0; count < 20; count++) expect(await guess(`1390000123${count % 2}`)).toBe('算式结果不正确');
    expect(await guess(teacher.id)).toBe('算式错误次数过多，请60分钟后再试');
  });

  it('can draw every sum', () => expect(() => drawCaptcha('1234567890+=?')).not.toThrow());
});

it('knows each by his own address behind a proxy on this machine, which alone is believed', async () => {
  const body = JSON.stringify({ mobile: NEW_NUMBER, code: smsCodeFor(NEW_NUMBER, '192.168.1.5') });
  const logInFrom = async (remoteAddress: string, from: string) => {
    const sent = { method: 'POST', headers: { 'x-forwarded-for': from }, body };
    const response = await api.request('/velko/login/mobile', sent, { incoming: { socket: { remoteAddress } } });
    return (await response.json()).code;
  };
  expect(await logInFrom('192.168.1.9', '192.168.1.5')).toBe(500);
  // A proxy puts the address that it sees behind what was sent.
  expect(await logInFrom('127.0.0.1', '192.168.1.5, 192.168.1.9')).toBe(500);
  expect(await logInFrom('127.0.0.1', '192.168.1.9, 192.168.1.5')).toBe(200);
});

describe('an SMS code', () => {
  it('logs in once', async () => {
    const code = smsCodeFor(teacher.id);
    const { data } = await logIn(teacher.id, code);
    expect(data).toMatchObject({ userId: teacher.id, userName: teacher.name, userType: 'TEA' });
    expect((await callWithToken(data.token, 'GET /velko/userProfile/self')).code).toBe(200);
    expect((await logIn(teacher.id, code)).code).toBe(500);
  });

  it('is of no use to another number', async () => {
    expect((await logIn('13900009999', smsCodeFor(pupil.id))).code).toBe(500);
  });

  it.each([
    { wrongTries: 4, minutes: 4.9, outcome: 200 },
    { wrongTries: 5, minutes: 0, outcome: 500 },
    { wrongTries: 0, minutes: 5, outcome: 500 },
  ])(
    'answers $outcome after $wrongTries wrong tries and $minutes minutes',
    async ({ wrongTries, minutes, outcome }) => {
      const code = smsCodeFor(pupil.id);
      for (let count = 0; count < wrongTries; count++) expect((await logIn(pupil.id, 'nope')).code).toBe(500);
      vi.advanceTimersByTime(minutes * MINUTE);
      expect((await logIn(pupil.id, code)).code).toBe(outcome);
    },
  );
});

describe('a number', () => {
  async function guess(times: number): Promise<void> {
    for (let count = 0; count < times; count++) {
      if (count % 3 === 0) smsCodeFor(pupil.id);
      expect((await logIn(pupil.id, 'nope')).msg).toBe('验证码不正确');
    }
  }
  const logInRightly = async (mobile: string = pupil.id) => (await logIn(mobile, smsCodeFor(mobile))).msg;

  it('takes no code for an hour after ten wrong ones, however many were sent', async () => {
    await guess(10);
    expect(await logInRightly(teacher.id)).toBe('操作成功');
    vi.advanceTimersByTime(59 * MINUTE);
    expect(await logInRightly()).toBe('验证码错误次数过多，请1分钟后再试');
    vi.advanceTimersByTime(MINUTE);
    expect(await logInRightly()).toBe('操作成功');
  });

  it('gets ten codes in ten minutes', () => {
    for (let count = 0; count < 10; count++) smsCodeFor(pupil.id);
    vi.advanceTimersByTime(8 * MINUTE);
    expect(() => smsCodeFor(pupil.id)).toThrow('验证码发送过于频繁，请2分钟后再试');
    vi.advanceTimersByTime(2 * MINUTE);
    expect(smsCodeFor(pupil.id)).toHaveLength(4);
  });

  it('starts both counts anew with every accepted code', async () => {
    for (let round = 0; round < 3; round++) {
      await guess(9);
      expect(await logInRightly()).toBe('操作成功');
    }
  });
});

describe('a stranger who guesses', () => {
  const HOME = '192.168.1.2';
  const numbered = (start: string, count: number) => Array.from({ length: count }, (_, at) => `${start}${at + 10}`);
  const guessCode = async (mobile: string, address: string) => {
    smsCodeFor(mobile, address);
    return (await logIn(mobile, 'nope', '', address)).msg;
  };

  it.each([
    ['at one number', 10, [pupil.id], ['192.168.1.66']],
    ['at many', 20, [pupil.id, ...numbered('139000012', 19)], ['192.168.1.66']],
  ])('%s is stopped after %i codes, and keeps nobody out at home', async (_, most, numbers, addresses) => {
    const logInAtHome = async () => (await logIn(pupil.id, smsCodeFor(pupil.id, HOME), '', HOME)).msg;
    await logInAtHome();
    const ownersCode = smsCodeFor(pupil.id, HOME);
    for (let at = 0; at < most; at++)
      expect(await guessCode(numbers[at % numbers.length], addresses[at % addresses.length])).toBe('验证码不正确');
    expect((await logIn(pupil.id, 'nope', '', addresses[0])).msg).toContain('验证码错误次数过多');
    expect((await logIn(pupil.id, ownersCode, '', HOME)).msg).toBe('操作成功');
  });

  it('wins no tries back by slips at an own number', async () => {
    const [own, ownHome] = ['13900001234', '192.168.1.66'];
    const logInRightly = async () => (await logIn(own, smsCodeFor(own, ownHome), '', ownHome)).msg;
    await logInRightly();
    for (let at = 0; at < 100; at++) await guessCode(pupil.id, `192.168.2.${at}`);
    for (let at = 0; at < 9; at++) await guessCode(own, ownHome);
    expect(await logInRightly()).toBe('操作成功');
    expect((await logIn(pupil.id, smsCodeFor(pupil.id, HOME), '', HOME)).msg).toContain('再验证一次');
  });

  // A code is one of 9,000, and two in a row are one of 81 million.
  it.each([
    { addresses: 1, tries: 480, odds: 0.0112 },
    { addresses: 5, tries: 2400, odds: 0.0112 },
    { addresses: 50, tries: 24_000, odds: 0.0115 },
  ])('from $addresses addresses has $tries tries a day, and odds of $odds', ({ addresses, tries, odds }) => {
    vi.spyOn(console, 'log').mockReturnValue();
    const enter = (mobile: string, code: string, address: string) => {
      try {
        return useSmsCode(mobile, code, address);
      } catch (error) {
        return (error as Refused).message;
      }
    };
    const needsSecondCode = (visitor: string) => !!enter(visitor, smsCodeFor(visitor, visitor), visitor);
    let [made, chance] = [0, 0];
    for (let batch = 0; batch < 24 * addresses; batch++) {
      const [address, before] = [`192.168.2.${batch % addresses}`, made];
      const share = needsSecondCode(`visitor${batch}`) ? 1 / 9000 ** 2 : 1 / 9000;
      for (let number = 0; made === before + 5 * number; number++) {
        smsCodeFor(`victim${number}`, address);
        while (enter(`victim${number}`, 'nope', address) === '验证码不正确') made++;
      }
      chance += share * (made - before);
      if (batch % addresses === addresses - 1) vi.advanceTimersByTime(60 * MINUTE);
    }
    expect(made).toBe(tries);
    expect(chance).toBeLessThan(odds);
  });

  it('locks nobody out, though all strangers are suspect: a new address needs two codes', async () => {
    const guessed = numbered('139000012', 20).flatMap((mobile) => numbered('192.168.1.1', 5).map((at) => [mobile, at]));
    for (const [mobile, address] of guessed) expect(await guessCode(mobile, address)).toBe('验证码不正确');
    const enter = async (code = smsCodeFor(pupil.id, HOME)) => (await logIn(pupil.id, code, '', HOME)).msg;
    expect(await enter()).toContain('再验证一次');
    expect(await enter('nope')).toContain('请重新获取');
    expect(await enter()).toBe('操作成功');
    expect(await enter()).toBe('操作成功');
  });

  it('leaves everybody a referral by letters, and one message at a time for each captcha', async () => {
    const refer = (spreadCode: string, address: string) =>
      call(null, 'POST /velko/login/checkSpreadCode', { spreadCode }, address);
    for (let at = 0; at < 100; at++) await refer('nobody', `192.168.2.${at % 10}`);
    expect((await refer(pupil.id, HOME)).msg).toContain('请填写对方的推荐码');
    expect((await refer('8kq2m7', HOME)).code).toBe(200);

    for (let at = 0; at < 300; at++) smsCodeFor(`visitor${at}`, `192.168.2.${at % 10}`);
    const { uuid } = await call<CaptchaImage>(null, 'GET /captchaImage');
    const sent = { uid: NEW_NUMBER, uuid, code: captchas.get(uuid)?.answer };
    const send = async () => (await call(null, 'POST /velko/login/sendSms', sent, HOME)).msg;
    expect([await send(), await send()]).toEqual(['操作成功', '请等上一条验证码失效后再获取']);
    vi.advanceTimersByTime(5 * MINUTE);
    expect(await send()).toBe('操作成功');
  });

  it.each<[string, string | null, keyof Routes, object]>([
    ['password', pupil.id, 'POST /velko/user/changePwd', { userPwd: 'nope', userPwd2: 'secret2', userPwd3: 'secret2' }],
    ['referral code', null, 'POST /velko/login/checkSpreadCode', { spreadCode: '13900001234' }],
  ])('has ten tries at a %s', async (_, userId, route, sent) => {
    setPassword(pupil.id, 'secret1', 'secret1');
    const refusals = [];
    for (let count = 0; count < 11; count++) refusals.push((await call(userId, route, sent, '192.168.1.66')).msg);
    expect(refusals.filter((msg) => msg.includes('次数过多'))).toEqual(refusals.slice(10));
    const rightly = { spreadCode: pupil.id, userPwd: 'secret1' };
    expect((await call(userId, route, { ...sent, ...rightly }, HOME)).code).toBe(200);
  });
});

it.each([
  ['8KQ2M7', pupil.id],
  ['unknown', ''],
])('opens an account at the first login, invited by %s and by nobody later', async (spreadCode, referrerId) => {
  expect((await logIn(NEW_NUMBER, smsCodeFor(NEW_NUMBER), spreadCode)).data.userType).toBe('NEW');
  await logIn(NEW_NUMBER, smsCodeFor(NEW_NUMBER), teacher.id);
  expect(users.get(NEW_NUMBER)?.referrerId).toBe(referrerId);
});

describe('registration', () => {
  const form = { userName: NEW_NUMBER, nickName: '王小明', passwd: 'secret1', passwd2: 'secret1', referralCode: '' };
  const register = (changes: object) => call(null, 'POST /velko/login/reg', { ...form, ...changes });

  it.each(['8kq2m7', pupil.id])('checks the referral %s with "P" before it, and takes it without', async (typed) => {
    expect((await call(null, 'POST /velko/login/checkSpreadCode', { spreadCode: `P${typed}` })).code).toBe(200);
    await register({ smsCode: smsCodeFor(NEW_NUMBER), referralCode: typed });
    expect(users.get(NEW_NUMBER)).toMatchObject({ name: '王小明', referrerId: pupil.id });
  });

  it.each([
    [{ passwd2: 'other' }, '两次密码输入不一致'],
    [{ passwd: '12345', passwd2: '12345' }, '请至少输入6位的密码'],
    [{ referralCode: 'P' }, '推荐码不存在'],
  ])('refuses %o, and leaves number and code free for another try', async (changes, msg) => {
    const smsCode = smsCodeFor(NEW_NUMBER);
    expect((await register({ smsCode, ...changes })).msg).toBe(msg);
    expect((await register({ smsCode })).code).toBe(200);
  });

  it('never replaces an account', async () => {
    expect((await register({ userName: pupil.id, smsCode: smsCodeFor(pupil.id) })).msg).toContain('已注册');
  });
});

it('resets a password by SMS code, and changes it only for who knows it', async () => {
  const reset = (code: string) =>
    call(null, 'POST /velko/login/resetPwd', { userId: pupil.id, code, userPwd: 'first1', userPwd2: 'first1' });
  const change = (userPwd: string) =>
    call(pupil.id, 'POST /velko/user/changePwd', { userPwd, userPwd2: 'second2', userPwd3: 'second2' });
  expect((await reset('nope')).code).toBe(500);
  expect((await change('')).msg).toContain('还没有设置密码');
  await reset(smsCodeFor(pupil.id));
  expect((await change('first1')).code).toBe(200);
  expect((await change('first1')).msg).toBe('原密码不正确');
});

it.each<[string, boolean, (token: string) => Promise<{ code: number }>]>([
  [
    'changed',
    true,
    (token) =>
      callWithToken(token, 'POST /velko/user/changePwd', {
        userPwd: 'first1',
        userPwd2: 'second2',
        userPwd3: 'second2',
      }),
  ],
  [
    'reset',
    false,
    () =>
      call(null, 'POST /velko/login/resetPwd', {
        userId: pupil.id,
        code: smsCodeFor(pupil.id),
        userPwd: 'second2',
        userPwd2: 'second2',
      }),
  ],
])('a %s password ends the other logins', async (_, keepsOwn, renew) => {
  setPassword(pupil.id, 'first1', 'first1');
  const [own, other] = [startSession(pupil.id), startSession(pupil.id)];
  expect((await renew(own)).code).toBe(200);
  expect([own, other].map(userOfToken)).toEqual([keepsOwn ? pupil.id : undefined, undefined]);
});
