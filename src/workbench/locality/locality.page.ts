import { Component, input } from '@angular/core';
import { PageHeaderComponent } from '@/components/page-header/page-header.component';
import { LocalityPage } from '@/pages/phone/home/locality/locality.component';

/** Shows the goods of a city, which no screen of the app does: /#/workbench/locality?cityCode=3301 */
@Component({
  selector: 'workbench-locality',
  imports: [LocalityPage, PageHeaderComponent],
  template: `
    <app-page-header heading="同城" />
    <home-locality [cityCode]="cityCode() ?? ''" [showRefresher]="true" />
  `,
})
export default class LocalityWorkbenchPage {
  readonly cityCode = input<string>();
}
