import { Component, input, output } from '@angular/core';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';

const OPEN_MS = 1000;

/** Pull-to-refresh, as a child of `ion-content`: <app-refresher (refresh)="list.reset({ keepRows: true })" /> */
@Component({
  selector: 'app-refresher',
  imports: [IonRefresher, IonRefresherContent],
  host: { slot: 'fixed', style: 'display: contents' },
  template: `
    <ion-refresher #refresher slot="fixed" (ionRefresh)="start(refresher)">
      <ion-refresher-content
        refreshingSpinner="crescent"
        [pullingText]="withTexts() ? '下拉刷新' : undefined"
        [refreshingText]="withTexts() ? '努力加载中...' : undefined"
      />
    </ion-refresher>
  `,
})
export class RefresherComponent {
  /** Says in words what the spinner means. */
  readonly withTexts = input(false);
  readonly refresh = output();

  protected start(refresher: IonRefresher): void {
    this.refresh.emit();
    setTimeout(() => void refresher.complete(), OPEN_MS);
  }
}
