import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { UserService } from '@/services/login/user.service';
import { Utils } from '@/services/utils/utils';
import { SmsGate } from './sms-gate';

/** A gate whose requests stay open until the test answers them. */
function createGate() {
  const open = () => vi.fn((_body?: object) => new Subject<object>());
  const users = { getCodeImg: open(), sendSMS: open() };
  TestBed.configureTestingModule({
    providers: [
      { provide: UserService, useValue: users },
      { provide: Utils, useValue: { showAlert: vi.fn() } },
    ],
  });
  const gate = TestBed.runInInjectionContext(() => new SmsGate());
  gate.answer.set('7');
  const answer = (operation: keyof typeof users, index: number, body: object) =>
    users[operation].mock.results[index].value.next(body);
  return { gate, users, answer };
}

describe('SmsGate', () => {
  beforeEach(() => vi.useFakeTimers());
  afterEach(() => vi.useRealTimers());

  it('keeps the captcha asked for last, whichever arrives last', async () => {
    const { gate, users, answer } = createGate();
    const fetches = [gate.getImgCode(), gate.getImgCode()];
    answer('getCodeImg', 1, { img: 'NEW', uuid: 'new' });
    answer('getCodeImg', 0, { code: 200, img: 'OLD', uuid: 'old' });
    await Promise.all(fetches);

    void gate.sendSMS({ uid: '13912345678', kinds: 'reg' });
    expect(gate.codeUrl()).toMatch(/,NEW$/);
    expect(users.sendSMS).toHaveBeenCalledWith({ uid: '13912345678', kinds: 'reg', uuid: 'new', code: '7' });
  });

  it('tells a failed captcha from one that is still on its way', async () => {
    const { gate, answer } = createGate();
    const fetch = gate.getImgCode();
    expect(gate.hasFailed()).toBe(false);
    answer('getCodeImg', 0, { code: 0 });
    await fetch;
    expect([gate.hasFailed(), gate.codeUrl()]).toEqual([true, '']);
  });

  it.each([
    { code: 200, outcome: 'sent', seconds: 60 },
    { code: 500, outcome: 'refused', seconds: 0 },
  ])('sends once on a double tap, and waits $seconds s when $outcome', async ({ code, outcome, seconds }) => {
    const { gate, users, answer } = createGate();
    const taps = [gate.sendSMS({ uid: '13912345678' }), gate.sendSMS({ uid: '13912345678' })];
    answer('sendSMS', 0, { code });
    expect(await Promise.all(taps)).toEqual([outcome, undefined]);
    expect(users.sendSMS).toHaveBeenCalledOnce();
    expect(gate.seconds()).toBe(seconds);
  });
});
