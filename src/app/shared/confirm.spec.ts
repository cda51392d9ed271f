import { TestBed } from '@angular/core/testing';
import { defer, of } from 'rxjs';
import { describe, expect, it, vi } from 'vitest';
import { Utils } from '@/services/utils/utils';
import { Confirm } from './confirm';

describe('Confirm', () => {
  it.each([
    { saysYes: false, code: 200, requests: 0, toasts: [], isDone: false },
    { saysYes: true, code: 200, requests: 1, toasts: ['操作成功'], isDone: true },
    { saysYes: true, code: 500, requests: 1, toasts: ['不行'], isDone: false },
    { message: null, saysYes: false, code: 200, requests: 1, toasts: ['操作成功'], isDone: true },
  ])('acts once on a double tap: %o', async ({ message, saysYes, code, requests, toasts, isDone }) => {
    const utils = { confirm: async () => saysYes, showToast: vi.fn() };
    TestBed.configureTestingModule({ providers: [{ provide: Utils, useValue: utils }] });
    const confirm = TestBed.runInInjectionContext(() => new Confirm());
    const send = vi.fn(() => of({ code, msg: '不行' }));

    const tap = () => confirm.run(defer(send), { message });
    const answers = await Promise.all([tap(), tap()]);

    expect(answers.map(Boolean)).toEqual([isDone, false]);
    expect(send).toHaveBeenCalledTimes(requests);
    expect(utils.showToast.mock.calls.flat()).toEqual(toasts);
  });
});
