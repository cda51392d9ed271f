import { TestBed } from '@angular/core/testing';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { setUpApp } from '../../../testing/app-test-bed';
import { EventPool } from './event-pool';
import { GlobalData } from './global-data';

function startWith(stored?: object | string): GlobalData {
  setUpApp({ stored });
  return TestBed.inject(GlobalData);
}

describe('GlobalData', () => {
  it.each(['{"token":"abc', 'null', '7', '[]', '{"token":{"a":1}}'])('takes the stored text %s for nobody', (text) => {
    expect(new Set(Object.values(startWith(text).getUserProfile()))).toEqual(new Set([null]));
  });

  it('restores the login after a restart, but not the presence', () => {
    const globalData = startWith({ token: 't', userId: 13800000001, userType: 'TEA', state: '1', cityName: '杭州市' });
    expect(globalData.userProfile()).toMatchObject({ token: 't', userId: '13800000001', state: null, cityName: null });
    expect(globalData.logined).toBe(false);
  });

  it('ends the confirmed login together with its token', () => {
    const globalData = startWith({ token: 't' });
    globalData.logined = true;
    globalData.updateUserProfile({ token: null });
    expect([globalData.logined, globalData.getUserProfile().token]).toEqual([false, null]);
  });

  it.each([
    ['full', ['setItem']],
    ['blocked', ['getItem', 'setItem', 'removeItem']],
  ] as const)('goes on in memory while the storage is %s', (_, failing) => {
    setUpApp({ stored: { token: 'old' } });
    // Registered first, so that it runs when the storage works again.
    onTestFinished(() => GlobalData.removeStorageItem(GlobalData.storageName));
    for (const method of failing) {
      const spy = vi.spyOn(Storage.prototype, method).mockImplementation(() => {
        throw new DOMException('no');
      });
      onTestFinished(() => spy.mockRestore());
    }
    const globalData = TestBed.inject(GlobalData);
    globalData.updateUserProfile({ token: 'new' });
    expect(globalData.getUserProfile(true).token).toBe('new');
    GlobalData.removeStorageItem(GlobalData.storageName);
    expect(globalData.getUserProfile(true).token).toBeNull();
  });

  it('knows refused offers by their whole id', () => {
    const globalData = startWith();
    globalData.rejectOrder('123');
    expect(['123', '12', '23', ''].map((id) => globalData.isOrderRejected(id))).toEqual([true, false, false, false]);
  });
});

describe('EventPool', () => {
  it('runs only the last handler and reports it, even when it fails', () => {
    const warn = vi.spyOn(console, 'warn').mockReturnValue();
    onTestFinished(() => warn.mockRestore());
    const pool = new EventPool<{ solve: number }>();
    const first = vi.fn();
    pool.addEventListener('solve', first);
    pool.addEventListener('solve', () => {
      throw new Error('broken');
    });
    expect(pool.invokingEvent('solve', 1)).toBe(true);
    pool.removeEventListener('solve');
    expect(pool.invokingEvent('solve', 2)).toBe(false);
    expect(first).not.toHaveBeenCalled();
  });
});
