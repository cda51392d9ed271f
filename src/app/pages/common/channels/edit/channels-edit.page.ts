/*
 * Turns a channel's details and prices into one `ChannelWriting`, lets the template edit its
 * signals, and saves or dissolves the channel. Two readings fetch the parts, and each calls
 * `begin`, which sets `writing` once both are there. From then on neither a reload nor a late
 * answer replaces it, and until then `save` does nothing. The label box works on its own list,
 * `ticked`, which reaches the price list only when the box is closed.
 */
import { Component, computed, inject, input, linkedSignal, signal, type WritableSignal } from '@angular/core';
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
import { ChannelService } from '@/services/api/channel.service';
import { GlobalData } from '@/services/core/global-data';
import { Utils } from '@/services/utils/utils';
import { Confirm } from '@/shared/confirm';
import { Drafts } from '@/shared/drafts/drafts';
import { takeUp } from '@/shared/drafts/form-draft';
import { ResumedFormComponent } from '@/shared/drafts/resumed-form.component';
import { LoadStateComponent } from '@/shared/lists/load-state.component';
import { NoDataComponent } from '@/shared/lists/no-data.component';
import { OneAtATime } from '@/shared/one-at-a-time';
import { Reading, allOf } from '@/shared/reading';
import { onScreen } from '@/shared/screen/on-screen';
import { hideTabsWhileShown } from '@/shared/screen/without-tabs';
import { TextModelDirective } from '@/shared/text-model.directive';
import { UploadsComponent } from '@/shared/uploads/uploads.component';
import { Wish } from '@/shared/wish';
import { ByRole, currentRole } from '../by-role';
import { ChannelLinks } from '../channel-links';
import { PriceGridComponent } from '../price-grid.component';
import { readPriceRow, type PriceRow } from '../price-rows';
import { CHOICES, checkForm, draftOf, formOf, offeredRows } from './channel-form';
import { ChannelWriting } from './channel-writing';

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
    ResumedFormComponent,
    TextModelDirective,
    UploadsComponent,
  ],
  templateUrl: './channels-edit.page.html',
  styleUrl: './channels-edit.page.scss',
})
export default class ChannelsEditPage {
  private readonly byRole = inject(ByRole);
  private readonly channels = inject(ChannelService);
  private readonly drafts = inject(Drafts);
  private readonly globalData = inject(GlobalData);
  private readonly utils = inject(Utils);
  private readonly confirm = new Confirm();
  private readonly links = new ChannelLinks();
  private readonly ending = new Wish();
  protected readonly saving = new OneAtATime();

  /** Empty for a new channel. */
  readonly data = input<{ channelCode?: string; id?: string }>({});

  private readonly channelCode = computed(() => this.data().channelCode ?? this.data().id);

  /**
   * Either answer may come first. The earlier one finds the other part missing in `begin` and
   * changes nothing; the later one completes the channel.
   */
  private readonly readingOptions = { about: this.channelCode, onValue: () => this.begin() };
  /**
   * Without a code the function passes the empty value on, so a new channel sends no request.
   */
  private readonly info = new Reading((code) => code && this.channels.getInfo(code), this.readingOptions);
  private readonly prices = new Reading(
    (channelCode) => channelCode && this.channels.getChannelLabels({ channelCode }),
    this.readingOptions,
  );
  protected readonly stored = allOf(this.info, this.prices);
  protected readonly ownLabels = new Reading(() => this.byRole.myLabels(currentRole()));
  /** None until the channel has loaded whole: saving a part of it would erase the rest. */
  protected readonly writing = linkedSignal<unknown, ChannelWriting | undefined>({
    source: this.channelCode,
    // A different channel code empties this again, so what was written for one channel can't be
    // saved as another.
    computation: () => undefined,
  });
  /**
   * Reads as an empty list while there is no writing, which spares the template and the label box
   * that case.
   */
  private readonly priceList = computed(() => this.writing()?.fields.priceList() ?? []);
  private readonly pricedCodes = computed(() => this.priceList().map(({ labelCode }) => labelCode));
  /** The codes of the ticked labels while the label box is open. */
  protected readonly ticked = signal<string[] | undefined>(undefined);

  protected readonly labelList = computed(() => offeredRows(this.ownLabels.value() ?? [], this.priceList()));

  protected readonly choices = CHOICES;
  protected readonly icons = { addCircleOutline };

  constructor() {
    hideTabsWhileShown();
    onScreen({
      about: this.channelCode,
      shown: () => this.load(),
      changed: () => this.ownLabels.reload(),
      engages: () => true,
      loses: () => this.hasTicked(),
    });
  }

  protected openLabels(): void {
    void this.links.openLabels(currentRole());
  }

  protected choose<Option>(field: WritableSignal<Option>, option: Option): void {
    field.set(option);
  }

  /**
   * Puts the changed row in the place of the one with the same `labelCode`, in a new array, so
   * that the signal notices. The order and the other rows stay as they are; a code that isn't in
   * the list changes nothing.
   */
  protected setPrices(changed: PriceRow): void {
    const rows = this.priceList().map((row) => (row.labelCode === changed.labelCode ? changed : row));
    this.writing()?.fields.priceList.set(rows);
  }

  protected uploadImg(chooser: HTMLInputElement): void {
    // Held before the upload starts: the address then lands in the writing that the picture was
    // chosen for, even if the page shows another by that time.
    const writing = this.writing();
    void writing?.cover.pick(chooser, ({ url }) => writing.fields.logo.set(url));
  }

  protected openLabelBox(): void {
    this.ticked.set(this.pricedCodes());
  }

  /**
   * Adds a code at the end or filters it out. With the box closed the list is undefined and stays
   * so.
   */
  protected tick(labelCode: string, isOn: boolean): void {
    this.ticked.update((codes) => codes && (isOn ? [...codes, labelCode] : codes.filter((code) => code !== labelCode)));
  }

  /**
   * Takes over the ticked labels as the new price list. The rows come from `labelList` and so keep
   * its order: with a, b, c on offer and b, a ticked, the result is a, b. A label that was
   * unticked leaves the list together with its prices.
   */
  protected closeLabelBox(): void {
    const ticked = this.ticked();
    // A second call after the box has closed must not touch the price list.
    if (!ticked) return;
    const rows = this.labelList().filter(({ labelCode }) => ticked.includes(labelCode));
    this.writing()?.fields.priceList.set(rows);
    this.ticked.set(undefined);
  }

  /**
   * Checks the form first, so that an incomplete one shows its message without waiting for the
   * cover. The rest runs within `saving`: wait for the cover, read the form, send it, note the
   * outcome, leave.
   */
  protected async save(): Promise<void> {
    const writing = this.writing();
    if (!writing) return;
    const missing = checkForm(writing.read());
    if (missing) return this.utils.showToast(missing);
    await this.saving.run(async () => {
      if (!(await writing.cover.settled())) return;
      // Read a second time because the wait may have brought the address of the cover, and fields
      // may have been edited meanwhile.
      const sent = writing.read();
      const answer = await writing.record.run(draftOf(sent), this.channels.saveChannel);
      // The channel may be saved although the answer got lost, and then the screens beneath show it.
      if (isSilent(answer)) this.globalData.isFlash = true;
      if (!isOk(answer)) return this.utils.showToast(answer.msg);
      // Notes `sent` and not the present fields, as only that much has reached the server. It
      // comes before leaving, so the writing has its id by then.
      writing.noteSaved(answer.data, sent);
      this.utils.showToast('操作成功');
      await this.links.leaveChanged();
    });
  }

  protected async dissolution(): Promise<void> {
    const request = this.ending.post(this.channels.dissolution, { id: this.channelCode() });
    if (await this.confirm.run(request, { message: '您确认解散此频道吗?' })) await this.links.leaveDissolved();
  }

  /**
   * Throws away what was entered and begins anew from the values that are already loaded. The
   * order matters: the draft has to be dropped before `begin` asks the drafts for one, and
   * `writing` has to be empty because `begin` returns at once while it is set.
   */
  protected startAgain(): void {
    const writing = this.writing();
    if (writing) this.drafts.drop(writing);
    this.writing.set(undefined);
    this.begin();
  }

  private load(): void {
    void this.ownLabels.reload();
    // What was entered outlasts a call that came in between.
    if (this.writing()) return;
    void this.info.reload();
    void this.prices.reload();
  }

  /** Only what is ticked in the open label box isn't kept. */
  private hasTicked(): boolean {
    const ticked = this.ticked();
    // Both lists are compared as joined text. Right after opening they are equal, so a box that
    // nobody has touched loses nothing.
    return !!ticked && String(ticked) !== String(this.pricedCodes());
  }

  private begin(): void {
    const [id, info, prices] = [this.channelCode(), this.info.value(), this.prices.value()];
    // An empty price list is still an array and counts as loaded; only an undefined one holds the
    // form back.
    const stored = info && prices && formOf(info, prices.map(readPriceRow));
    // An existing channel waits for its stored form. A new one has no id and goes on with `stored`
    // undefined.
    if (this.writing() || (id && !stored)) return;
    this.writing.set(takeUp(this.drafts, ChannelWriting, { id, stored, create: () => new ChannelWriting(stored) }));
  }
}
