import { DestroyRef, ElementRef, inject } from '@angular/core';
import { Utils } from '@/services/utils/utils';

/** For the constructor of a page that is shown without the phone's tab bar. */
export function hideTabsWhileShown(): void {
  const page = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  let isShown = false;
  const note = (shown: boolean) => {
    isShown = shown;
    if (shown) Utils.hideTabs();
    else Utils.showTabs();
  };
  page.addEventListener('ionViewWillEnter', () => note(true));
  page.addEventListener('ionViewWillLeave', () => note(false));
  // An expired login takes the page away without leaving it. After a leave the bar is up to the next page.
  inject(DestroyRef).onDestroy(() => isShown && note(false));
}
