import { Component, computed, inject, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { PAGES } from '@/app.pages';
import { LabelStripComponent } from '@/components/label-strip/label-strip.component';
import { PageHeaderComponent } from '@/components/page-header/page-header.component';
import { TextTabsComponent } from '@/components/text-tabs/text-tabs.component';
import { DefaultAvatarPipe } from '@/pipes/default-avatar.pipe';
import { KeyFilterPipe } from '@/pipes/key-filter.pipe';
import type { MemberAnswerer } from '@/records/answerer';
import { AnswererService } from '@/services/api/answerer.service';
import { getCurrentOS } from '@/services/core/device';
import { LabelChoice } from '@/shared/label-choice';
import { LoadStateComponent } from '@/shared/load-state.component';
import { RefresherComponent } from '@/shared/refresher.component';
import { HeldLabels } from '../../../labels/held-labels';
import { Detour } from '../detour';
import { SigningList } from '../signing-list';

/** The askers who have signed the answerer, and those who ask to. */
@Component({
  selector: 'app-phone-signing-askers',
  imports: [
    DefaultAvatarPipe,
    IonContent,
    KeyFilterPipe,
    LabelStripComponent,
    LoadStateComponent,
    PageHeaderComponent,
    RefresherComponent,
    TextTabsComponent,
  ],
  templateUrl: './signing-askers.page.html',
  styles: `
    @use '../signing';

    .askers {
      @include signing.column;
    }

    .row > .online {
      color: var(--velko-income);
    }
  `,
})
export default class SigningAskersPage {
  private readonly answerers = inject(AnswererService);
  private readonly detour = new Detour(() => this.load());
  private readonly held = new HeldLabels(this.answerers.my);
  protected readonly labels = new LabelChoice(this.held.rows);
  protected readonly signings = new SigningList(this.answerers.listAskers, 'userId');

  protected readonly shownState = signal<'OK' | 'RE'>('OK');

  protected readonly rows = computed(() => this.signings.rows().filter(({ state }) => state === this.shownState()));
  protected readonly tabs = computed(() => {
    const requests = this.signings.rows().filter(({ state }) => state === 'RE').length;
    return { OK: '已签', RE: requests ? `待签(${requests})` : '待签' };
  });

  ionViewWillEnter(): void {
    this.load();
  }

  protected async loadLabelList(): Promise<void> {
    if (await this.held.load()) this.labels.selectDefault();
  }

  /** The asker's profile takes the signing's id as `answererId`. */
  protected showDetail({ id, userId }: MemberAnswerer): void {
    void this.detour.open(PAGES.stuProfile, { userId, answererId: id });
  }

  protected openLabels(): void {
    const { isTablet } = getCurrentOS();
    void this.detour.open(isTablet ? PAGES.padTeaLabels : PAGES.teaLabels, {}, isTablet);
  }

  private load(): void {
    void this.signings.load();
    void this.loadLabelList();
  }
}
