import { DestroyRef, ElementRef, inject } from '@angular/core';
import { Utils } from '@/services/utils/utils';

/** For the constructor of a page that is shown without the phone's tab bar. */
export function hideTabsWhileShown(): void {
  const page = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  page.addEventListener('ionViewWillEnter', Utils.hideTabs);
  page.addEventListener('ionViewWillLeave', Utils.showTabs);
  // An expired login takes the page away without leaving it.
  inject(DestroyRef).onDestroy(Utils.showTabs);
}
