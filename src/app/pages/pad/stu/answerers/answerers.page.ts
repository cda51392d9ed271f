import { Component, inject, input } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { PageHeaderComponent } from '@/components/page-header/page-header.component';
import { TextTabsComponent } from '@/components/text-tabs/text-tabs.component';
import { PageLinks } from '@/services/core/page-link';
import { onScreen } from '@/shared/screen/on-screen';
import { AnswererSearchComponent } from '../../../common/account/signing/answerers/answerer-search.component';
import { AnswererSigning, type SigningScope } from '../../../common/account/signing/answerers/answerer-signing';
import { SignedAnswerersComponent } from '../../../common/account/signing/answerers/signed-answerers.component';

/** Where an asker signs answerers for one plan and label, in the student workspace. */
@Component({
  selector: 'app-phone-stu-answerers',
  imports: [AnswererSearchComponent, IonContent, PageHeaderComponent, SignedAnswerersComponent, TextTabsComponent],
  template: `
    <app-page-header>
      <app-text-tabs
        class="menu"
        [tabs]="{ search: '新签', signings: signing.signingsCaption() }"
        [(shown)]="signing.tab"
      />
      <button type="button" class="t" (click)="links.go('stuMembership')">套餐中心</button>
    </app-page-header>
    <ion-content>
      @if (signing.tab() === 'search') {
        <app-answerer-search signText="签约申请" [signing]="signing" [hasTitle]="true" />
      } @else {
        <app-signed-answerers [signing]="signing" />
      }
    </ion-content>
  `,
})
export default class StuAnswerersPage {
  protected readonly links = inject(PageLinks);

  readonly data = input<SigningScope>({});

  protected readonly signing = new AnswererSigning(this.data, { needsPlan: true });

  constructor() {
    const { signing } = this;
    onScreen({ about: signing.scope, shown: () => signing.reload(), changed: () => signing.refresh() });
  }
}
