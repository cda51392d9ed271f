import { Component, inject, input } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonRouterOutlet } from '@ionic/angular/ion-router-outlet';
import { PageHeaderComponent } from '@/components/page-header/page-header.component';

/** Stands in for every screen that isn't built yet, and says so. */
@Component({
  selector: 'app-placeholder',
  imports: [IonContent, PageHeaderComponent],
  template: `
    <app-page-header [heading]="heading()" [canLeave]="!isHome" />
    <ion-content>
      <div class="no-data">
        <img src="assets/img/nodata.svg" alt="" />
        <p class="desc">这个页面还在建设中</p>
      </div>
    </ion-content>
  `,
})
export default class PlaceholderPage {
  private readonly outlet = inject(IonRouterOutlet, { optional: true });

  readonly heading = input.required<string>();

  protected readonly isHome = !!this.outlet?.parentOutlet && !this.outlet.canGoBack();
}
