import { TestBed } from '@angular/core/testing';
import { of } from 'rxjs';
import { afterEach, expect, it, vi } from 'vitest';
import { NativeService } from '@/services/native/native.service';
import { withScriptedServer } from '../../../../../testing/scripted-server';
import { AppShelf } from './app-shelf';

const app = (packageName: string, url = 'http://files/a.apk') => ({ packageName, name: packageName, logo: '', url });

afterEach(() => vi.useRealTimers());

async function loaded(chosen: object[], onDevice: object[] = []) {
  const native = {
    isMobile: () => of(true),
    loadApps: vi.fn(() => of({ apps: onDevice })),
    installApp: vi.fn(() => of({})),
  };
  const server = withScriptedServer(() => new AppShelf(), [{ provide: NativeService, useValue: native }]);
  const shelf = server.subject;
  shelf.load();
  (await server.take('/velko/appMine/list'))[0].flush({ code: 200, rows: chosen });
  await server.agree('/velko/appStore/whiteList', { contents: 'reading' });
  const tiles = () => shelf.appList().map(({ name, installed }) => [name, installed]);
  return { ...server, shelf, native, tiles };
}

it('shows the chosen apps, then each admitted one of the device once', async () => {
  const onDevice = ['a.readingbox', 'a.reading.box', 'a.words', 'a.readingbox'].map((name) => app(name));
  const { shelf, agree, tiles } = await loaded([app('a.sums'), app('a.words')], onDevice);
  const shown = [
    ['a.sums', false],
    ['a.words', true],
    ['a.readingbox', true],
  ];
  expect(tiles()).toEqual(shown);
  // A later answer may name nothing.
  shelf.load();
  await agree('/velko/appStore/whiteList', { contents: '' });
  expect(tiles()).toEqual(shown);
});

it.each(['', 'file:///sdcard/a.apk'])('installs nothing from the address %j', async (url) => {
  const { shelf, native, utils } = await loaded([app('a.sums', url)]);
  await shelf.installOrOpen(shelf.appList()[0]);
  expect(utils.showAlert).toHaveBeenCalledWith('提示', 'APP维护审核中，请稍候再试。');
  expect(native.installApp).not.toHaveBeenCalled();
});

it('watches the latest installation each minute, until it is there or the workspace is gone', async () => {
  const { shelf, native, tiles } = await loaded([app('a.sums'), app('a.words')]);
  native.loadApps.mockImplementation(() => of({ apps: [app('a.sums')] })).mockClear();
  vi.useFakeTimers();
  for (const tile of shelf.appList()) await shelf.installOrOpen(tile);
  await vi.advanceTimersByTimeAsync(60_000);
  native.loadApps.mockImplementation(() => of({ apps: [app('a.words')] }));
  await vi.advanceTimersByTimeAsync(180_000);
  expect(tiles()).toEqual([
    ['a.sums', false],
    ['a.words', true],
  ]);

  await shelf.installOrOpen(shelf.appList()[0]);
  TestBed.resetTestingModule();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(native.loadApps).toHaveBeenCalledTimes(2);
});
