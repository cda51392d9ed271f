import { Component, computed, inject, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { PageHeaderComponent } from '@/components/page-header/page-header.component';
import { TextTabsComponent } from '@/components/text-tabs/text-tabs.component';
import type { MemberAnswerer } from '@/records/answerer';
import { AnswererService } from '@/services/api/answerer.service';
import { PageLinks } from '@/services/core/page-link';
import { RefresherComponent } from '@/shared/lists/refresher.component';
import { Reading } from '@/shared/reading';
import { onScreen } from '@/shared/screen/on-screen';
import { AskerRowsComponent } from '../../../common/account/signing/askers/asker-rows.component';
import { AskerSignings } from '../../../common/account/signing/askers/asker-signings';

/** An answerer's signed and waiting askers on a tablet. The signed ones can be narrowed to one identity. */
@Component({
  selector: 'app-phone-tea-askers',
  imports: [AskerRowsComponent, IonContent, PageHeaderComponent, RefresherComponent, TextTabsComponent],
  templateUrl: './askers.page.html',
  styles: `
    @use '../../../../../theme/mixins';

    .chips {
      @include mixins.strip;
      width: fit-content;
      max-width: 100%;
      margin: var(--velko-space-2) auto 0;
      padding-inline: var(--velko-gutter);
    }
  `,
})
export default class TeaAskersPage {
  private readonly links = inject(PageLinks);
  protected readonly identities = new Reading(inject(AnswererService).my);
  protected readonly signings = new AskerSignings();

  protected readonly searchLabelCode = signal('');

  protected readonly signedRows = computed(() => {
    const code = this.searchLabelCode();
    return this.signings.shownRows().filter(({ labelCode }) => !code || labelCode === code);
  });

  constructor() {
    onScreen(() => {
      void this.signings.reload();
      void this.identities.reload();
    });
  }

  /** The asker's profile takes the signing's id as `answererId`. */
  protected showDetail({ id, userId }: MemberAnswerer): void {
    void this.links.open('stuProfile', { userId, answererId: id });
  }
}
