import { Utils } from '@/services/utils/utils';
import { onScreen } from './on-screen';

/** For the constructor of a page that is shown without the phone's tab bar. */
export function hideTabsWhileShown(): void {
  onScreen({
    // On the way back the bar is away from the start.
    shown: Utils.hideTabs,
    holding: () => {
      Utils.hideTabs();
      return Utils.showTabs;
    },
  });
}
