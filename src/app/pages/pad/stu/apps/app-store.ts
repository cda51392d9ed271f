import { inject, signal } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { isOk } from '@/records/api-response';
import { NO_USAGE_LIMITS, type StoreAppInfo, type StoreQuery } from '@/records/apps';
import { AppsService } from '@/services/api/apps.service';
import type { Answer } from '@/services/core/http.service';
import { NativeService } from '@/services/native/native.service';
import { Utils } from '@/services/utils/utils';
import { LatestRead } from '@/shared/lists/latest-read';
import { AppListChanges } from '../shelf/app-list-changes';

/** The store's apps under a filter, and which of them are on the pupil's list. */
export class AppStore {
  private readonly apps = inject(AppsService);
  private readonly changes = inject(AppListChanges);
  private readonly native = inject(NativeService);
  private readonly utils = inject(Utils);
  private readonly mineRead = new LatestRead();
  private query: StoreQuery = { kinds: '', name: '', currentPage: 1, pageSize: 20, total: 0 };
  readonly read = new LatestRead();

  readonly storeList = signal<readonly StoreAppInfo[]>([]);
  /** The pupil's list. A row that was just added has no id until the list has been read again. */
  private readonly mine = signal<readonly { packageName: string; id?: string }[]>([]);
  private readonly busyIds = signal<readonly string[]>([]);

  isChosen(app: StoreAppInfo): boolean {
    return !!this.ownRow(app);
  }

  isBusy({ id }: StoreAppInfo): boolean {
    return this.busyIds().includes(id);
  }

  async loadStoreApps(filter: Partial<Pick<StoreQuery, 'kinds' | 'name'>> = {}): Promise<void> {
    this.query = { ...this.query, ...filter };
    this.storeList.set([]);
    const answer = await this.read.run(this.apps.loadAppsPage(this.query));
    if (!answer) return;
    this.query = { ...this.query, total: answer.total };
    this.storeList.set(answer.rows);
  }

  async loadUserApps(): Promise<void> {
    const answer = await this.mineRead.run(this.apps.loadUserApps({ pageSize: 100, currentPage: 1, total: 0 }));
    if (answer) this.mine.set(answer.rows);
  }

  async addOrRemoveApp(app: StoreAppInfo): Promise<void> {
    if (this.isBusy(app)) return;
    this.busyIds.update((ids) => [...ids, app.id]);
    await (this.isChosen(app) ? this.remove(app) : this.add(app));
    this.busyIds.update((ids) => ids.filter((id) => id !== app.id));
  }

  private async add(app: StoreAppInfo): Promise<void> {
    const request = this.apps.addMyApp({ ...app, appId: app.id, cfg: JSON.stringify(NO_USAGE_LIMITS) });
    if (!(await this.change(request))) return;
    this.mine.update((rows) => [...rows, { packageName: app.packageName }]);
    await this.loadUserApps();
  }

  private async remove(app: StoreAppInfo): Promise<void> {
    if (!(await this.utils.confirm('提醒', '您确认此操作吗？'))) return;
    if (!this.ownRow(app)?.id) await this.loadUserApps();
    const id = this.ownRow(app)?.id;
    if (!id || !(await this.change(this.apps.removeMyApp(id)))) return;
    this.mine.update((rows) => rows.filter((row) => row.id !== id));
    this.native.uninstallApp({ packageName: app.packageName }).subscribe(() => this.changes.next());
    await this.loadUserApps();
  }

  /** The shelf hears of a failure too, because only the answer may have been lost. */
  private async change(request: Answer<unknown>): Promise<boolean> {
    const answer = await firstValueFrom(request);
    this.changes.next();
    if (!isOk(answer)) this.utils.showToast(answer.msg);
    return isOk(answer);
  }

  private ownRow({ packageName }: StoreAppInfo) {
    return this.mine().find((row) => row.packageName === packageName);
  }
}
