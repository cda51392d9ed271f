import type { Data, Page } from '@/records/api-response';
import type { MyAppInfo, StoreAppInfo } from '@/records/apps';
import { addMyApp, appsOf, removeMyApp, storeApps, whiteListEntries } from '../data/apps';
import { matches, text } from '../frame/fields';
import type { Fields, Routes } from '../frame/operation';
import { page } from '../frame/paging';

export const apps: Routes = {
  'GET /velko/appStore/list': ({ query }): Page<StoreAppInfo> => {
    const words = text(query['name']).trim().toLowerCase();
    const found = storeApps.filter(
      ({ kinds, name }) => matches(query['kinds'], kinds) && name.toLowerCase().includes(words),
    );
    return page(found, paging(query));
  },
  'GET /velko/appStore/whiteList': (): Data<{ contents: string }> => {
    const entries = whiteListEntries.all().map(({ id }) => id);
    // An empty entry would admit every app.
    return { data: { contents: entries.filter(Boolean).join() } };
  },
  'GET /velko/appMine/list': ({ userId, query }): Page<MyAppInfo> => page(appsOf(userId), paging(query)),
  'POST /velko/appMine': ({ userId, body }): void => addMyApp(userId, text(body['appId']), text(body['cfg'])),
  'DELETE /velko/appMine/:id': ({ userId, params }): void => removeMyApp(userId, params['id']),
};

/** The store page counts in `currentPage`. */
function paging(query: Fields): Fields {
  return { pageNum: query['currentPage'], ...query };
}
