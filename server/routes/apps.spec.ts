import { expect, it } from 'vitest';
import type { Page } from '@/records/api-response';
import type { MyAppInfo, StoreAppInfo } from '@/records/apps';
import { closeAccount } from '../data/accounts';
import { appsOf, whiteListEntries } from '../data/apps';
import { APPS, WHITE_LIST } from '../seeds/app-table';
import { PEOPLE } from '../seeds/people';
import { call, useSeededServer } from '../testing';

useSeededServer();

const [user, stranger] = [PEOPLE.blankPupil.id, PEOPLE.pupil.id];

const add = (body: object) => call(user, 'POST /velko/appMine', body);
const mine = async (query = {}) => (await call<Page<MyAppInfo>>(user, 'GET /velko/appMine/list', query)).rows;

it.each([
  [{ kinds: 'reading', name: '' }, [APPS.poems, APPS.stories]],
  [{ kinds: '', name: '英语' }, [APPS.words, APPS.listening]],
  [{ kinds: 'language', name: '听力' }, [APPS.listening]],
  [{ kinds: 'tools', name: '英语' }, []],
  [{ kinds: '', name: '', currentPage: 2, pageSize: 2 }, [APPS.lab, APPS.words]],
])('finds the apps for %j', async (query, found) => {
  expect((await call<Page<StoreAppInfo>>(user, 'GET /velko/appStore/list', query)).rows).toMatchObject(found);
});

it('names no empty entry in the white list', async () => {
  whiteListEntries.add({ id: '' });
  expect(await call(user, 'GET /velko/appStore/whiteList')).toMatchObject({ data: { contents: WHITE_LIST.join() } });
});

it("adds the store's app once, whatever else is sent, and no unknown one", async () => {
  const { id: appId, name, packageName, url } = APPS.poems;
  const forged = { appId, cfg: '{"minute":5}', name: '别的', packageName: 'a.b', url: 'http://a.b/', userId: stranger };
  expect(await Promise.all([add(forged), add(forged)])).toMatchObject([{ code: 200 }, { code: 200 }]);
  expect((await add({ ...forged, appId: '1' })).msg).toBe('应用不存在');
  expect(await mine({ userId: stranger })).toMatchObject([{ appId, name, packageName, url, cfg: forged.cfg }]);
});

it('lets only its owner remove a row, and drops the list with the account', async () => {
  await add({ appId: APPS.poems.id });
  await add({ appId: APPS.notes.id });
  const [{ id }, kept] = await mine();
  expect((await call(stranger, `DELETE /velko/appMine/${id}`)).msg).toBe('应用不存在');
  expect((await call(user, `DELETE /velko/appMine/${id}`)).code).toBe(200);
  expect(await mine()).toEqual([kept]);
  closeAccount(user);
  expect(appsOf(user)).toEqual([]);
});
