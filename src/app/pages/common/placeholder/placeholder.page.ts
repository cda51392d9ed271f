import { Component, inject, input } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonRouterOutlet } from '@ionic/angular/ion-router-outlet';
import { PageHeaderComponent } from '@/components/page-header/page-header.component';
import { StateService } from '@/services/core/state.service';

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
  private readonly state = inject(StateService);

  readonly heading = input.required<string>();
  /** In place of a live room it frees the user who leaves it, as the room will. */
  readonly isRoom = input<boolean>();

  protected readonly isHome = !!this.outlet?.parentOutlet && !this.outlet.canGoBack();

  ionViewWillLeave(): void {
    if (this.isRoom()) this.state.setUserBusying(false);
  }
}
