import { Component, computed, inject, input, linkedSignal, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { addCircleOutline } from 'ionicons/icons';
import { PageHeaderComponent } from '@/components/page-header/page-header.component';
import { SheetComponent } from '@/components/sheet/sheet.component';
import { DefaultPicPipe } from '@/pipes/default-pic.pipe';
import { isOk, isSilent } from '@/records/api-response';
import type { ChannelDraft } from '@/records/channel';
import { ChannelService } from '@/services/api/channel.service';
import { GlobalData } from '@/services/core/global-data';
import { Utils } from '@/services/utils/utils';
import { Confirm } from '@/shared/confirm';
import { LoadStateComponent } from '@/shared/lists/load-state.component';
import { NoDataComponent } from '@/shared/lists/no-data.component';
import { OneAtATime } from '@/shared/one-at-a-time';
import { RecordSave } from '@/shared/record-save';
import { PicturePicker } from '@/shared/picture-picker';
import { Reading, allOf } from '@/shared/reading';
import { onScreen } from '@/shared/screen/on-screen';
import { hideTabsWhileShown } from '@/shared/screen/without-tabs';
import { TextModelDirective } from '@/shared/text-model.directive';
import { UploadsComponent } from '@/shared/uploads/uploads.component';
import { ByRole, currentRole } from '../by-role';
import { ChannelLinks } from '../channel-links';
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
    UploadsComponent,
  ],
  templateUrl: './channels-edit.page.html',
  styleUrl: './channels-edit.page.scss',
})
export default class ChannelsEditPage {
  private readonly byRole = inject(ByRole);
  private readonly channels = inject(ChannelService);
  private readonly globalData = inject(GlobalData);
  private readonly utils = inject(Utils);
  private readonly confirm = new Confirm();
  private readonly links = new ChannelLinks();
  private readonly record = new RecordSave<ChannelDraft>();
  protected readonly saving = new OneAtATime();
  protected readonly cover = new PicturePicker();

  /** Empty for a new channel. */
  readonly data = input<{ channelCode?: string; id?: string }>({});

  private readonly channelCode = computed(() => this.data().channelCode ?? this.data().id);

  private readonly info = new Reading((code) => code && this.channels.getInfo(code), { about: this.channelCode });
  private readonly prices = new Reading(
    (channelCode) => channelCode && this.channels.getChannelLabels({ channelCode }),
    { about: this.channelCode },
  );
  protected readonly stored = allOf(this.info, this.prices);
  protected readonly ownLabels = new Reading(() => this.byRole.myLabels(currentRole()));
  /** None until the channel has loaded whole: saving a part of it would erase the rest. */
  protected readonly form = linkedSignal((): ChannelForm | undefined => {
    if (!this.channelCode()) return NEW_CHANNEL;
    const [info, prices] = [this.info.value(), this.prices.value()];
    return info && prices && formOf(info, prices.map(readPriceRow));
  });
  /** The codes of the ticked labels while the label box is open. */
  protected readonly ticked = signal<string[] | undefined>(undefined);

  protected readonly labelList = computed(() =>
    offeredRows(this.ownLabels.value() ?? [], this.form()?.priceList ?? []),
  );

  protected readonly choices = CHOICES;
  protected readonly icons = { addCircleOutline };

  constructor() {
    hideTabsWhileShown();
    onScreen({
      about: this.channelCode,
      shown: () => this.load(),
      changed: () => this.ownLabels.reload(),
      engages: () => true,
    });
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

  protected uploadImg(chooser: HTMLInputElement): void {
    void this.cover.pick(chooser, ({ url }) => this.set('logo', url));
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
      if (!(await this.cover.settled())) return;
      const answer = await this.record.run(draftOf(this.form() ?? form), this.channels.saveChannel);
      // The channel may be saved although the answer got lost, and then the screens beneath show it.
      if (isSilent(answer)) this.globalData.isFlash = true;
      if (!isOk(answer)) return this.utils.showToast(answer.msg);
      this.set('id', answer.data);
      this.utils.showToast('操作成功');
      await this.links.leaveChanged();
    });
  }

  protected async dissolution(): Promise<void> {
    const request = this.channels.dissolution({ id: this.form()?.id ?? this.channelCode() });
    if (await this.confirm.run(request, { message: '您确认解散此频道吗?' })) await this.links.leaveDissolved();
  }

  private load(): void {
    void this.ownLabels.reload();
    // What was entered outlasts a call that came in between.
    if (this.form()) return;
    void this.info.reload();
    void this.prices.reload();
  }
}
