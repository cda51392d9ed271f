import { NEVER } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { NativeService } from '@/services/native/native.service';
import { withScriptedServer } from '../../../../../testing/scripted-server';
import { AppStore } from './app-store';

const APP = { id: '7', name: '口算', logo: '', packageName: 'a.sums', url: '' };
const MINE = '/velko/appMine/list';

function openStore() {
  const uninstallApp = vi.fn(() => NEVER);
  const server = withScriptedServer(() => new AppStore(), [{ provide: NativeService, useValue: { uninstallApp } }]);
  const { confirm } = Object.assign(server.utils, { confirm: vi.fn(async () => true) });
  return { ...server, store: server.subject, confirm, uninstallApp };
}

it('keeps both filters, and shows only the answer to the latest', async () => {
  const { store, take } = openStore();
  const loads = [store.loadStoreApps({ kinds: 'study' }), store.loadStoreApps({ name: '口算' })];
  const [earlier, latest] = await take('/velko/appStore/list?kinds=study');
  latest.flush({ code: 200, rows: [APP] });
  earlier.flush({ code: 200, rows: [{ ...APP, id: '8' }] });
  await Promise.all(loads);
  expect(store.storeList()).toEqual([APP]);
});

it('takes no tap on a toggle until its request and the reload are done', async () => {
  const { store, agree, take, confirm } = openStore();
  const added = store.addOrRemoveApp(APP);
  await store.addOrRemoveApp(APP);
  expect(await agree('/velko/appMine')).toHaveLength(1);
  await store.addOrRemoveApp(APP);
  expect(confirm).not.toHaveBeenCalled();
  (await take(MINE))[0].flush({ code: 200, rows: [{ ...APP, id: '1' }] });
  await added;
  expect([store.isChosen(APP), store.isBusy(APP)]).toEqual([true, false]);
});

it('can remove an app after a failed reload, and uninstalls nothing when that is refused', async () => {
  const { store, agree, refuse, take, uninstallApp } = openStore();
  void store.addOrRemoveApp(APP);
  await agree('/velko/appMine');
  await refuse(MINE);
  void store.addOrRemoveApp(APP);
  (await take(MINE))[0].flush({ code: 200, rows: [{ ...APP, id: '1' }] });
  await refuse('/velko/appMine/1');
  expect(store.isChosen(APP)).toBe(true);
  expect(uninstallApp).not.toHaveBeenCalled();
});
