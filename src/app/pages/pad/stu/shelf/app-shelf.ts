import { DestroyRef, computed, inject, linkedSignal, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Subscription, first, firstValueFrom, interval, mergeMap } from 'rxjs';
import { isWhiteList } from '@/records/apps';
import { AppsService } from '@/services/api/apps.service';
import { NativeService } from '@/services/native/native.service';
import type { LocalAppInfo } from '@/services/native/plugins/dravelon-plugin';
import { isWebAddress } from '@/services/utils/page';
import { Utils } from '@/services/utils/utils';
import { Reading, withRetry } from '@/shared/reading';

export const FIRST_TILES = { pageNum: 1, pageSize: 20, total: 0 };

const INSTALL_CHECK_MS = 60_000;

export interface ShelfApp extends LocalAppInfo {
  url?: string;
  installed: boolean;
}

/** The apps that a pupil may use on this tablet: those chosen in the store, then the admitted ones of the device. */
export class AppShelf {
  private readonly apps = inject(AppsService);
  private readonly life = inject(DestroyRef);
  private readonly native = inject(NativeService);
  private readonly utils = inject(Utils);
  private readonly whiteList = new Reading(() => this.apps.loadWhiteList());
  /** An answer without entries changes nothing. */
  private readonly admittedNames = linkedSignal<string | undefined, string[]>({
    source: () => this.whiteList.value()?.contents,
    computation: (contents, before) => (contents ? contents.split(',') : (before?.value ?? [])),
  });
  private deviceRead = Subscription.EMPTY;
  private installWatch = Subscription.EMPTY;
  private readonly onDevice = signal<readonly LocalAppInfo[]>([]);
  private readonly chosen = new Reading(() => this.apps.loadUserApps(FIRST_TILES));
  readonly reading = withRetry(this.chosen, () => this.load());

  readonly appList = computed<readonly ShelfApp[]>(() => {
    const chosen = this.chosen.value()?.rows ?? [];
    const admitted = this.onDevice().filter((app) => isWhiteList(this.admittedNames(), chosen, app));
    return [
      ...chosen.map((app) => ({ ...app, installed: admitted.some(samePackage(app)) })),
      ...admitted
        .filter((app) => admitted.find(samePackage(app)) === app && !chosen.some(samePackage(app)))
        .map((app) => ({ ...app, installed: true })),
    ];
  });

  /** What is known of the device stays until it has answered anew, so that no tile turns pale meanwhile. */
  load(): void {
    void this.chosen.reload();
    void this.whiteList.reload();
    this.deviceRead.unsubscribe();
    this.deviceRead = this.native.loadApps(null).subscribe(({ apps }) => this.onDevice.set(apps ?? []));
  }

  async installOrOpen(app: ShelfApp): Promise<void> {
    const { packageName, name: fileName, url } = app;
    if (app.installed) return void this.native.openApp({ packageName }).subscribe();
    if (!isWebAddress(url)) return this.utils.showAlert('提示', 'APP维护审核中，请稍候再试。');
    const isShell = await firstValueFrom(this.native.isMobile());
    if (!isShell) return this.utils.showAlert('提示', '请在Zefo答疑App中安装或打开应用');
    this.native.installApp({ packageName, fileName, url }).subscribe();
    this.utils.showToast('后台下载安装中,请稍候...');
    this.watchInstall(app);
  }

  /** The shell doesn't say when it is done. Only the latest installation is watched. */
  private watchInstall(app: ShelfApp): void {
    this.installWatch.unsubscribe();
    this.installWatch = interval(INSTALL_CHECK_MS)
      .pipe(
        mergeMap(() => this.native.loadApps({ redo: 'YES' })),
        mergeMap(({ apps }) => apps ?? []),
        first(samePackage(app)),
        takeUntilDestroyed(this.life),
      )
      .subscribe((found) => this.onDevice.update((apps) => [...apps, found]));
  }
}

function samePackage({ packageName }: LocalAppInfo) {
  return (other: LocalAppInfo) => other.packageName === packageName;
}
