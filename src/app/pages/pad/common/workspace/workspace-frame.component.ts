import { Component, inject, input } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { mailOutline, pricetagsOutline, settingsOutline } from 'ionicons/icons';
import { MODALS } from '@/app.pages';
import type { HeldLabels } from '@/pages/common/labels/held-labels';
import { DefaultAvatarPipe } from '@/pipes/default-avatar.pipe';
import { GlobalData } from '@/services/core/global-data';
import type { LabelPlace } from '@/records/labels';
import { OneAtATime } from '@/shared/one-at-a-time';
import { PageLinks, type ModalLink } from '@/services/core/page-link';

/** The panels of a workspace. The profile works; the others aren't built yet, and say so. Its content heads the questions. */
@Component({
  selector: 'app-workspace-frame',
  imports: [DefaultAvatarPipe, IonContent, IonIcon],
  host: { class: 'ion-page' },
  templateUrl: './workspace-frame.component.html',
  styleUrl: './workspace-frame.component.scss',
})
export class WorkspaceFrameComponent {
  private readonly links = inject(PageLinks);
  protected readonly opening = new OneAtATime();

  readonly heading = input.required<string>();
  /** The label page of this role. */
  readonly labels = input.required<ModalLink>();
  /** The labels that the user holds in this role. */
  readonly held = input.required<Pick<HeldLabels<LabelPlace>, 'load'> & { rows: () => LabelPlace[] }>();

  protected readonly profile = inject(GlobalData).userProfile;

  protected readonly tools = [
    { name: '设置', icon: settingsOutline, open: () => this.links.modal(MODALS.padSetting, {}, 'autoscreen-modal') },
    { name: '通知', icon: mailOutline, open: () => this.links.modal(MODALS.padNotice, {}, 'autoscreen-modal') },
    { name: '标签', icon: pricetagsOutline, open: () => this.openLabels() },
  ];

  private async openLabels(): Promise<void> {
    await this.links.modal(this.labels());
    void this.held().load();
  }
}
