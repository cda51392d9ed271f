import { Component, input } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { PageHeaderComponent } from '@/components/page-header/page-header.component';
import { TextTabsComponent } from '@/components/text-tabs/text-tabs.component';
import { onScreen } from '@/shared/screen/on-screen';
import { AnswererSearchComponent } from './answerer-search.component';
import { AnswererSigning, type SigningScope } from './answerer-signing';
import { SignedAnswerersComponent } from './signed-answerers.component';

/** Where an asker signs answerers: for one plan and label, or from the settings for all. */
@Component({
  selector: 'app-phone-signing-answerers',
  imports: [AnswererSearchComponent, IonContent, PageHeaderComponent, SignedAnswerersComponent, TextTabsComponent],
  template: `
    <app-page-header>
      <app-text-tabs
        class="menu"
        [tabs]="{ signings: signing.signingsCaption(), search: '检索' }"
        [(shown)]="signing.tab"
      />
      <button type="button" class="t" (click)="signing.openMembership()">套餐</button>
    </app-page-header>
    <ion-content>
      @if (signing.tab() === 'search') {
        <app-answerer-search signText="申请签约" [signing]="signing" [hasTitle]="!!signing.scope().labelName" />
      } @else {
        <app-signed-answerers [signing]="signing" />
      }
    </ion-content>
  `,
})
export default class SigningAnswerersPage {
  readonly data = input<SigningScope>({});

  protected readonly signing = new AnswererSigning(this.data, {
    order: { signedTotal: 20, orderByColumn: 'signedCount', isAsc: 'asc' },
  });

  constructor() {
    const { signing } = this;
    onScreen({ about: signing.scope, shown: () => signing.reload(), changed: () => signing.refresh() });
  }
}
