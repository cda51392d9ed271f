import { computed, inject, linkedSignal, signal } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { nextSearch } from '@/basics/texts';
import { isOk } from '@/records/api-response';
import { NO_USAGE_LIMITS, type StoreAppInfo, type StoreQuery } from '@/records/apps';
import { AppsService } from '@/services/api/apps.service';
import { GlobalData } from '@/services/core/global-data';
import type { Answer } from '@/services/core/http.service';
import { NativeService } from '@/services/native/native.service';
import { Utils } from '@/services/utils/utils';
import { Reading } from '@/shared/reading';

/** The store's apps under a filter, and which of them are on the pupil's list. */
export class AppStore {
  private readonly apps = inject(AppsService);
  private readonly globalData = inject(GlobalData);
  private readonly native = inject(NativeService);
  private readonly utils = inject(Utils);
  private readonly query = signal<StoreQuery>({ kinds: '', name: '', currentPage: 1, pageSize: 20, total: 0 });
  private readonly chosen = new Reading(() => this.apps.loadUserApps({ pageSize: 100, currentPage: 1, total: 0 }));
  /** The pupil's list. A row that was just added has no id until the list has been read again. */
  private readonly mine = linkedSignal(
    (): readonly { packageName: string; id?: string }[] => this.chosen.value()?.rows ?? [],
  );
  readonly offers = new Reading((query) => this.apps.loadAppsPage(query), { about: this.query });

  readonly storeList = computed(() => this.offers.value()?.rows ?? []);
  private readonly busyIds = signal<readonly string[]>([]);

  isChosen(app: StoreAppInfo): boolean {
    return !!this.ownRow(app);
  }

  isBusy({ id }: StoreAppInfo): boolean {
    return this.busyIds().includes(id);
  }

  async loadStoreApps(filter: Partial<Pick<StoreQuery, 'kinds' | 'name'>> = {}): Promise<void> {
    this.query.update((query) => ({ ...query, ...filter }));
    await this.offers.reload();
  }

  search(typed: string): void {
    const name = nextSearch(typed, this.query().name);
    if (name !== undefined) void this.loadStoreApps({ name });
  }

  async loadUserApps(): Promise<void> {
    await this.chosen.reload();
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
    this.native.uninstallApp({ packageName: app.packageName }).subscribe(() => (this.globalData.isFlash = true));
    await this.loadUserApps();
  }

  /** A failure counts as a change too, because only the answer may have been lost. */
  private async change(request: Answer<unknown>): Promise<boolean> {
    const answer = await firstValueFrom(request);
    this.globalData.isFlash = true;
    if (!isOk(answer)) this.utils.showToast(answer.msg);
    return isOk(answer);
  }

  private ownRow({ packageName }: StoreAppInfo) {
    return this.mine().find((row) => row.packageName === packageName);
  }
}
