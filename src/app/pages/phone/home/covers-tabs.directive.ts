import { DestroyRef, Directive, ElementRef, afterNextRender, inject } from '@angular/core';
import { Utils } from '@/services/utils/utils';

/** For what covers the whole screen from within a tab's page: the tab bar is away while it exists and that page is shown. */
@Directive({ selector: '[appCoversTabs]' })
export class CoversTabsDirective {
  constructor() {
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const open = new AbortController();
    Utils.hideTabs();
    afterNextRender(() => {
      const page = host.closest('.ion-page');
      page?.addEventListener('ionViewWillEnter', Utils.hideTabs, { signal: open.signal });
      page?.addEventListener('ionViewDidLeave', Utils.showTabs, { signal: open.signal });
    });
    inject(DestroyRef).onDestroy(() => {
      open.abort();
      Utils.showTabs();
    });
  }
}
