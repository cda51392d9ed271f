import { Component, computed, inject, input, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { addCircleOutline } from 'ionicons/icons';
import { firstValueFrom } from 'rxjs';
import { PageHeaderComponent } from '@/components/page-header/page-header.component';
import { SheetComponent } from '@/components/sheet/sheet.component';
import { DefaultPicPipe } from '@/pipes/default-pic.pipe';
import { NO_ANSWER, isOk, type Data } from '@/records/api-response';
import type { ChannelInfo, ChannelLabelInfo } from '@/records/channel';
import type { LabelPlace } from '@/records/labels';
import { ChannelService } from '@/services/api/channel.service';
import { GlobalData } from '@/services/core/global-data';
import { Utils } from '@/services/utils/utils';
import { Confirm } from '@/shared/confirm';
import { LoadStateComponent } from '@/shared/lists/load-state.component';
import { NoDataComponent } from '@/shared/lists/no-data.component';
import { OneAtATime } from '@/shared/one-at-a-time';
import { PicturePicker } from '@/shared/picture-picker';
import { hideTabsWhileShown } from '@/shared/screen/without-tabs';
import { TextModelDirective } from '@/shared/text-model.directive';
import { ByRole, currentRole } from '../by-role';
import { ChannelLinks, reloadOnReturn } from '../channel-links';
import { Latest } from '../latest';
import { PriceGridComponent } from '../price-grid.component';
import { readPriceRow, type PriceRow } from '../price-rows';
import { CHOICES, NEW_CHANNEL, checkForm, draftOf, formOf, offeredRows, type ChannelForm } from './channel-form';

/** Creates a channel, or lets its owner change or dissolve it. */
@Component({
  selector: 'app-channels-edit',
  imports: [
    SheetComponent,
    DefaultPicPipe,
    IonButton,
    IonContent,
    IonIcon,
    IonSelect,
    IonSelectOption,
    IonToggle,
    LoadStateComponent,
    NoDataComponent,
    PageHeaderComponent,
    PriceGridComponent,
    TextModelDirective,
  ],
  templateUrl: './channels-edit.page.html',
  styleUrl: './channels-edit.page.scss',
})
export default class ChannelsEditPage {
  private readonly byRole = inject(ByRole);
  private readonly channels = inject(ChannelService);
  private readonly globalData = inject(GlobalData);
  private readonly picker = inject(PicturePicker);
  private readonly utils = inject(Utils);
  private readonly confirm = new Confirm();
  private readonly links = new ChannelLinks();
  protected readonly saving = new OneAtATime();

  /** Empty for a new channel. */
  readonly data = input<{ channelCode?: string; id?: string }>({});

  private readonly info = new Latest<Data<ChannelInfo>>();
  private readonly prices = new Latest<Data<ChannelLabelInfo[]>>();
  protected readonly ownLabels = new Latest<Data<LabelPlace[]>>();
  /** None until the channel has loaded whole: saving a part of it would erase the rest. */
  protected readonly form = signal<ChannelForm | undefined>(undefined);
  /** The codes of the ticked labels while the label box is open. */
  protected readonly ticked = signal<string[] | undefined>(undefined);

  private readonly channelCode = computed(() => this.data().channelCode ?? this.data().id);
  protected readonly pending = computed(() => (this.info.state() === 'loaded' ? this.prices : this.info));
  protected readonly labelList = computed(() =>
    offeredRows(this.ownLabels.answer()?.data ?? [], this.form()?.priceList ?? []),
  );

  protected readonly choices = CHOICES;
  protected readonly icons = { addCircleOutline };

  constructor() {
    hideTabsWhileShown();
    reloadOnReturn(() => this.loadMyLabelList());
    this.loadMyLabelList();
  }

  ionViewWillEnter(): void {
    // What was entered outlasts a call that came in between.
    if (!this.form()) void this.loadDetail();
  }

  protected async loadDetail(): Promise<void> {
    const channelCode = this.channelCode();
    if (!channelCode) return this.form.set(NEW_CHANNEL);
    const [info, prices] = await Promise.all([
      this.info.load(this.channels.getInfo(channelCode)),
      this.prices.load(this.channels.getChannelLabels({ channelCode })),
    ]);
    if (info && prices) this.form.set(formOf(info.data, prices.data.map(readPriceRow)));
  }

  protected loadMyLabelList(): void {
    void this.ownLabels.load(this.byRole.myLabels(currentRole()));
  }

  protected openLabels(): void {
    void this.links.openLabels(currentRole());
  }

  protected set<Field extends keyof ChannelForm>(field: Field, value: ChannelForm[Field]): void {
    this.form.update((form) => form && { ...form, [field]: value });
  }

  protected setPrices(changed: PriceRow): void {
    const rows = this.form()?.priceList.map((row) => (row.labelCode === changed.labelCode ? changed : row));
    this.set('priceList', rows ?? []);
  }

  protected async uploadImg(chooser: HTMLInputElement): Promise<void> {
    const picture = await this.picker.pick(chooser);
    if (picture) this.set('logo', picture.url);
  }

  protected openLabelBox(): void {
    this.ticked.set(this.form()?.priceList.map(({ labelCode }) => labelCode));
  }

  protected tick(labelCode: string, isOn: boolean): void {
    this.ticked.update((codes) => codes && (isOn ? [...codes, labelCode] : codes.filter((code) => code !== labelCode)));
  }

  protected closeLabelBox(): void {
    const ticked = this.ticked();
    if (!ticked) return;
    const rows = this.labelList().filter(({ labelCode }) => ticked.includes(labelCode));
    this.set('priceList', rows);
    this.ticked.set(undefined);
  }

  protected async save(): Promise<void> {
    const form = this.form();
    if (!form) return;
    const missing = checkForm(form);
    if (missing) return this.utils.showToast(missing);
    await this.saving.run(async () => {
      const answer = await firstValueFrom(this.channels.saveChannel(draftOf(form)));
      // The channel may be saved although the answer got lost, and then the screens beneath show it.
      if (answer.code === NO_ANSWER) this.globalData.isFlash = true;
      if (!isOk(answer)) return this.utils.showToast(answer.msg);
      this.set('id', String(answer.data));
      this.utils.showToast('操作成功');
      await this.links.leaveChanged();
    });
  }

  protected async dissolution(): Promise<void> {
    const request = this.channels.dissolution({ id: this.form()?.id ?? this.channelCode() });
    if (await this.confirm.run(request, { message: '您确认解散此频道吗?' })) await this.links.leaveDissolved();
  }
}
