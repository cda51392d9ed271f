import { Directive } from '@angular/core';
import { Utils } from '@/services/utils/utils';
import { onScreen } from '@/shared/screen/on-screen';

/** For what covers the whole screen from within a tab's page: the tab bar is away while it exists and that page is shown. */
@Directive({ selector: '[appCoversTabs]' })
export class CoversTabsDirective {
  constructor() {
    onScreen({ shown: Utils.hideTabs, running: () => Utils.showTabs });
  }
}
