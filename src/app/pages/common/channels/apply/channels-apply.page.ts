import { Component, computed, inject, input, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { chevronDownOutline, chevronUpOutline, closeCircle, trashOutline } from 'ionicons/icons';
import { firstValueFrom } from 'rxjs';
import { PageHeaderComponent } from '@/components/page-header/page-header.component';
import { TextAreaComponent } from '@/components/form/text-area.component';
import { DefaultPicPipe } from '@/pipes/default-pic.pipe';
import { isOk } from '@/records/api-response';
import type { ChannelInfo } from '@/records/channel';
import { ChannelService } from '@/services/api/channel.service';
import { GlobalData } from '@/services/core/global-data';
import { Utils } from '@/services/utils/utils';
import { Confirm } from '@/shared/confirm';
import { LoadStateComponent } from '@/shared/lists/load-state.component';
import { NoDataComponent } from '@/shared/lists/no-data.component';
import { OneAtATime } from '@/shared/one-at-a-time';
import { PicturePicker, type PickedPicture } from '@/shared/picture-picker';
import { Reading, allOf } from '@/shared/reading';
import { RichTextDirective } from '@/shared/rich-text.directive';
import { onScreen } from '@/shared/screen/on-screen';
import { hideTabsWhileShown } from '@/shared/screen/without-tabs';
import { UploadsComponent } from '@/shared/uploads/uploads.component';
import { currentRole } from '../by-role';
import { ChannelLinks } from '../channel-links';
import { ALL_LABELS_PAGE, isAudited, isLive } from '../member-rows';
import { readPriceRow } from '../price-rows';
import { obstacleOf, type Application } from './application';

/** Asks to join a channel: as an asker, or as an answerer for some of its labels. */
@Component({
  selector: 'app-channels-apply',
  imports: [
    DefaultPicPipe,
    IonButton,
    IonCheckbox,
    IonContent,
    IonIcon,
    LoadStateComponent,
    NoDataComponent,
    PageHeaderComponent,
    RichTextDirective,
    TextAreaComponent,
    UploadsComponent,
  ],
  templateUrl: './channels-apply.page.html',
  styleUrl: './channels-apply.page.scss',
})
export default class ChannelsApplyPage {
  private readonly channels = inject(ChannelService);
  private readonly globalData = inject(GlobalData);
  protected readonly utils = inject(Utils);
  private readonly confirm = new Confirm();
  private readonly links = new ChannelLinks();
  protected readonly sending = new OneAtATime();
  protected readonly role = currentRole();
  /** An asker has one picture, an answerer several. */
  protected readonly proofs = new PicturePicker({ holdsMany: this.role === 'tea' });

  readonly data = input<{ channelCode?: string }>({});

  private readonly channelCode = computed(() => this.data().channelCode);

  protected readonly info = new Reading((code) => code && this.channels.getInfo(code), { about: this.channelCode });
  private readonly prices = new Reading((channel) => channel && this.channels.seekPrice({ channel }, true), {
    about: this.channelCode,
  });
  private readonly applied = new Reading((code) => code && this.searchOwn(code), { about: this.channelCode });
  protected readonly labels = allOf(this.prices, this.applied);
  private readonly ticked = signal<string[]>([]);
  protected readonly picList = signal<string[]>([]);
  protected readonly auditMind = signal('');
  protected readonly showLabels = signal(true);

  protected readonly channel = this.info.value;
  protected readonly needsProof = computed(() => {
    const channel = this.channel();
    return !!channel && isAudited(channel, this.role);
  });
  /** `applicationId` marks a label that the user has applied for. Who was rejected or removed applies again. */
  protected readonly labelsList = computed(() => {
    const { userId } = this.globalData.userProfile();
    const own = this.applied.value()?.rows.filter((row) => row.userId === userId && isLive(row));
    // Until it is known what the user has applied for, nothing is offered.
    const prices = (own && this.prices.value()) ?? [];
    return prices.map(readPriceRow).map((row) => ({
      ...row,
      isTicked: this.ticked().includes(row.labelCode),
      applicationId: own?.find(({ labelCode }) => labelCode === row.labelCode)?.id,
    }));
  });

  protected readonly addPicture = ({ url }: PickedPicture) =>
    this.picList.update((urls) => (this.role === 'stu' ? [url] : [...urls, url]));

  protected readonly icons = { chevronDownOutline, chevronUpOutline, closeCircle, trashOutline };

  constructor() {
    hideTabsWhileShown();
    onScreen({ about: this.channelCode, shown: () => this.load(), engages: () => true });
  }

  protected removePic(place: number): void {
    this.picList.update((urls) => urls.filter((_, other) => other !== place));
  }

  protected tick(labelCode: string, isOn: boolean): void {
    this.ticked.update((codes) => (isOn ? [...codes, labelCode] : codes.filter((code) => code !== labelCode)));
  }

  protected async withdraw(id: string): Promise<void> {
    const request = this.channels.deleteAnswerer({ id });
    if (!(await this.confirm.run(request, { message: '您确认删除吗?', success: null }))) return;
    this.globalData.isFlash = true;
    this.applied.update((page) => page && { ...page, rows: page.rows.filter((row) => row.id !== id) });
    this.ticked.set([]);
  }

  protected async addChannel({ id }: ChannelInfo): Promise<void> {
    await this.sending.run(async () => {
      if (!(await this.proofs.settled())) return;
      const application = this.application();
      const obstacle = obstacleOf(application);
      if (obstacle) return this.utils.showAlert('提示', obstacle);
      const answer = await firstValueFrom(this.request(id, application));
      if (!isOk(answer)) return this.utils.showToast(answer.msg);
      this.utils.showToast('申请成功');
      await this.links.leaveChanged();
    });
  }

  private load(): void {
    void this.info.reload();
    if (this.role === 'stu') return;
    void this.applied.reload();
    void this.prices.reload();
  }

  private searchOwn(channelCode: string) {
    const userId = this.globalData.userProfile().userId ?? '';
    return this.channels.searchAnswerer({ ...ALL_LABELS_PAGE, channelCode, userId });
  }

  private application(): Application {
    const chosen = this.labelsList().filter(({ isTicked, applicationId }) => isTicked && !applicationId);
    return {
      role: this.role,
      needsProof: this.needsProof(),
      pictures: this.picList(),
      auditMind: this.auditMind(),
      labelCodes: chosen.map(({ labelCode }) => labelCode),
    };
  }

  private request(channelCode: string, { role, pictures, auditMind, labelCodes }: Application) {
    const body = { channelCode, auditMind: auditMind || undefined };
    return role === 'stu'
      ? this.channels.applyAsker({ ...body, certUrl: pictures.at(0) })
      : this.channels.applyAnswerer({ ...body, certUrl: pictures.join() || null, labelCode: labelCodes.join() });
  }
}
