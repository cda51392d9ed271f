import { Component, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { LabelStripComponent } from '@/components/label-strip/label-strip.component';
import { PageHeaderComponent } from '@/components/page-header/page-header.component';
import { TextTabsComponent } from '@/components/text-tabs/text-tabs.component';
import { KeyFilterPipe } from '@/pipes/key-filter.pipe';
import type { MemberAnswerer } from '@/records/answerer';
import { AnswererService } from '@/services/api/answerer.service';
import { getCurrentOS } from '@/services/core/device';
import { PageLinks } from '@/services/core/page-link';
import { LabelChoice } from '@/shared/label-choice';
import { RefresherComponent } from '@/shared/lists/refresher.component';
import { Reading } from '@/shared/reading';
import { onScreen } from '@/shared/screen/on-screen';
import { AskerRowsComponent } from './asker-rows.component';
import { AskerSignings } from './asker-signings';

/** The askers who have signed the answerer, and those who ask to. */
@Component({
  selector: 'app-phone-signing-askers',
  imports: [
    AskerRowsComponent,
    IonContent,
    KeyFilterPipe,
    LabelStripComponent,
    PageHeaderComponent,
    RefresherComponent,
    TextTabsComponent,
  ],
  templateUrl: './signing-askers.page.html',
})
export default class SigningAskersPage {
  private readonly answerers = inject(AnswererService);
  private readonly links = inject(PageLinks);
  private readonly held = new Reading(this.answerers.my);
  protected readonly labels = new LabelChoice(() => this.held.value() ?? []);
  protected readonly signings = new AskerSignings();

  constructor() {
    onScreen(() => this.load());
  }

  protected async loadLabelList(): Promise<void> {
    if (await this.held.reload()) this.labels.keep();
  }

  /** The asker's profile takes the signing's id as `answererId`. */
  protected showDetail({ id, userId }: MemberAnswerer): void {
    void this.links.open('stuProfile', { userId, answererId: id });
  }

  protected openLabels(): void {
    void this.links.open(getCurrentOS().isTablet ? 'padTeaLabels' : 'teaLabels');
  }

  private load(): void {
    void this.signings.reload();
    void this.loadLabelList();
  }
}
