import { Injectable, inject } from '@angular/core';
import type { Data, Page, PageQuery } from '@/records/api-response';
import { type AppsQuery, type MyAppInfo, type NewMyApp, type StoreAppInfo, type StoreQuery } from '@/records/apps';
import { HttpService, path } from '@/services/core/http.service';

/** The app store of a pupil's tablet, and the pupil's own list of apps. */
@Injectable({ providedIn: 'root' })
export class AppsService {
  private readonly http = inject(HttpService);

  loadAppsPage = (query: StoreQuery) => this.http.get<Page<StoreAppInfo>>('/velko/appStore/list', query);
  /** `contents` holds the entries, joined by commas. */
  loadWhiteList = () => this.http.get<Data<{ contents: string }>>('/velko/appStore/whiteList');

  loadUserApps = (query: PageQuery | AppsQuery) => this.http.get<Page<MyAppInfo>>('/velko/appMine/list', query);
  addMyApp = (body: NewMyApp) => this.http.post('/velko/appMine', body);
  removeMyApp = (id: string) => this.http.delete(path`/velko/appMine/${id}`);
}
