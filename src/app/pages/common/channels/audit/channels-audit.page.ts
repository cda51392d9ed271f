import { Component, computed, inject, input, linkedSignal, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonContent } from '@ionic/angular/ion-content';
import { split } from '@/basics/texts';
import { TextAreaComponent } from '@/components/form/text-area.component';
import { PageHeaderComponent } from '@/components/page-header/page-header.component';
import { DefaultPicPipe } from '@/pipes/default-pic.pipe';
import { RelativeTimePipe } from '@/pipes/relative-time.pipe';
import { ChannelService } from '@/services/api/channel.service';
import { Utils } from '@/services/utils/utils';
import { Confirm } from '@/shared/confirm';
import { LoadStateComponent } from '@/shared/lists/load-state.component';
import { NoDataComponent } from '@/shared/lists/no-data.component';
import { Reading } from '@/shared/reading';
import { onScreen } from '@/shared/screen/on-screen';
import { hideTabsWhileShown } from '@/shared/screen/without-tabs';
import { ByRole } from '../by-role';
import { ChannelLinks } from '../channel-links';
import { ALL_LABELS_PAGE, type Role } from '../member-rows';

/** The owner passes or rejects one applicant: an asker as a whole, an answerer label by label. */
@Component({
  selector: 'app-channels-audit',
  imports: [
    DefaultPicPipe,
    IonButton,
    IonCheckbox,
    IonContent,
    LoadStateComponent,
    NoDataComponent,
    PageHeaderComponent,
    RelativeTimePipe,
    TextAreaComponent,
  ],
  templateUrl: './channels-audit.page.html',
  styleUrl: './channels-audit.page.scss',
})
export default class ChannelsAuditPage {
  private readonly byRole = inject(ByRole);
  private readonly channels = inject(ChannelService);
  protected readonly utils = inject(Utils);
  private readonly confirm = new Confirm();
  private readonly links = new ChannelLinks();

  readonly data = input<{ channelCode?: string; userId?: string; userType?: string }>({});

  protected readonly applications = new Reading(
    ({ channelCode, userId }) =>
      channelCode && userId && this.byRole.searchMembers(this.role(), { ...ALL_LABELS_PAGE, channelCode, userId }),
    { about: this.data },
  );
  /** The ids of the ticked rows. */
  protected readonly ticked = signal<string[]>([]);
  protected readonly auditMind = linkedSignal({
    source: computed(() => this.data().userId),
    computation: () => '',
  });

  protected readonly role = computed((): Role => (this.data().userType === 'stu' ? 'stu' : 'tea'));
  protected readonly rows = computed(() => this.applications.value()?.rows ?? []);
  /** The row whose pictures and description are shown. */
  protected readonly currentItem = linkedSignal(() => this.rows().at(this.role() === 'stu' ? -1 : 0));
  protected readonly picList = computed(() => split(this.currentItem()?.certUrl, ','));

  constructor() {
    hideTabsWhileShown();
    onScreen({ about: this.data, shown: () => this.applications.reload(), engages: () => true });
  }

  protected tick(id: string, isOn: boolean): void {
    this.ticked.update((ids) => (isOn ? [...ids, id] : ids.filter((other) => other !== id)));
  }

  protected async decide(state: '2' | '-1'): Promise<void> {
    const shown = this.currentItem();
    if (!shown) return;
    const body = { channelCode: shown.channelCode, userId: shown.userId, auditMind: this.auditMind() };
    const verdicts = this.rows()
      .filter(({ id }) => this.ticked().includes(id))
      .map(({ labelCode }) => `${labelCode}_${state === '2' ? 'Y' : 'N'}`);
    const request =
      this.role() === 'stu'
        ? this.channels.auditAsker({ ...body, state })
        : this.channels.auditAnswerer({ ...body, labelCode: verdicts.join() || null });
    if (await this.confirm.run(request, { message: '您确认此操作吗?' })) await this.links.leaveChanged();
  }
}
