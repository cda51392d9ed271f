import {
  Component,
  DestroyRef,
  Injector,
  computed,
  inject,
  input,
  linkedSignal,
  runInInjectionContext,
  signal,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { checkboxOutline, chevronForwardOutline, closeOutline } from 'ionicons/icons';
import { isMobileNumber } from '@/basics/texts';
import { MediaGridComponent } from '@/components/media-grid/media-grid.component';
import type { GoodsInfo } from '@/records/goods';
import { GoodsService } from '@/services/api/goods.service';
import { GlobalData } from '@/services/core/global-data';
import { PageLinks } from '@/services/core/page-link';
import { Utils } from '@/services/utils/utils';
import { Drafts } from '@/shared/drafts/drafts';
import { takeUp } from '@/shared/drafts/form-draft';
import { ResumedFormComponent } from '@/shared/drafts/resumed-form.component';
import { LoadStateComponent } from '@/shared/lists/load-state.component';
import { NoDataComponent } from '@/shared/lists/no-data.component';
import { OneAtATime } from '@/shared/one-at-a-time';
import { Reading } from '@/shared/reading';
import { onScreen } from '@/shared/screen/on-screen';
import { PageExit } from '@/shared/screen/page-exit';
import { TextModelDirective } from '@/shared/text-model.directive';
import { GoodsForm } from './goods-form';
import { LabelList } from './label-list';
import { LabelSheetComponent } from './label-sheet.component';
import { PriceFieldsComponent } from './price-fields.component';
import { RichTextEditorComponent } from './rich-text-editor.component';
import { SkuDialogComponent } from './skus/sku-dialog.component';
import { SkuListComponent } from './skus/sku-list.component';
import { Skus } from './skus/skus';
import { Staff } from './staff/staff';
import { StaffDialogComponent } from './staff/staff-dialog.component';
import { StaffRowComponent } from './staff/staff-row.component';

/** In place of an id it starts a new goods. */
const NEW_GOODS = 'ADD';
const SUCCESS_MS = 500;
const BINDING_QUESTION = '为在您离线时及时派单(短信+AI电话),是否现在绑定手机号?';
const BINDING_TIPS = '为在您离线时及时派单,请绑定手机号';

/** Each goods has its own, so that a late answer or upload never lands in another one. */
interface Editing {
  form: GoodsForm;
  staff: Staff;
  skus: Skus;
}

/** The screen on which an answerer publishes or changes a goods. */
@Component({
  selector: 'goods-edit',
  imports: [
    IonButton,
    IonContent,
    IonIcon,
    LabelSheetComponent,
    LoadStateComponent,
    MediaGridComponent,
    NoDataComponent,
    PriceFieldsComponent,
    ResumedFormComponent,
    RichTextEditorComponent,
    SkuDialogComponent,
    SkuListComponent,
    StaffDialogComponent,
    StaffRowComponent,
    TextModelDirective,
  ],
  templateUrl: './goods-edit.component.html',
  styleUrl: './goods-edit.component.scss',
  host: { class: 'ion-page' },
})
export class GoodsEditComponent {
  private readonly api = inject(GoodsService);
  private readonly drafts = inject(Drafts);
  private readonly globalData = inject(GlobalData);
  private readonly injector = inject(Injector);
  private readonly life = inject(DestroyRef);
  private readonly links = inject(PageLinks);
  private readonly utils = inject(Utils);
  private readonly publishing = new OneAtATime();
  protected readonly exit = new PageExit();

  readonly goodsId = input<string>();
  /** The label of a goods that has none. */
  readonly labelCode = input<string>();

  private readonly storedId = computed(() => (this.goodsId() === NEW_GOODS ? '' : this.goodsId()));
  protected readonly stored = new Reading((id) => (id ? this.api.getInfo(id) : undefined), {
    about: this.storedId,
    onValue: () => this.begin(),
  });
  /** None until an own goods has come: an empty form in its place would be published as another goods. */
  protected readonly editing = linkedSignal<unknown, Editing | undefined>({
    source: this.storedId,
    computation: () => undefined,
  });
  protected readonly isChoosingLabel = signal(false);
  protected readonly icons = { checkboxOutline, chevronForwardOutline, closeOutline };

  constructor() {
    onScreen({
      about: this.storedId,
      shown: () => {
        const editing = this.editing();
        // The goods is read only once: what has been written since stands on it.
        if (editing) void editing.form.labels.reload();
        else void this.stored.reload();
      },
      engages: () => !!this.editing(),
      loses: () => false,
    });
  }

  protected async publish({ form, skus }: Editing): Promise<void> {
    await this.publishing.run(async () => {
      const isPublished = await form.publish(() => !skus.isEmpty());
      // It may be saved although the answer got lost, and then the screens beneath show it.
      if (isPublished || form.record.isUnanswered()) this.globalData.isFlash = true;
      if (!isPublished) return;
      // First, because leaving a page that has none beneath it takes every alert along.
      await this.exit.leave();
      await this.reportSuccess();
    });
  }

  protected startAgain({ form }: Editing): void {
    this.drafts.drop(form);
    this.begin();
  }

  protected async openLabels(): Promise<void> {
    await this.exit.leave();
    await this.links.go('teaLabels');
  }

  private isOwn({ ownerId }: GoodsInfo): boolean {
    return !ownerId || ownerId === this.globalData.userProfile().userId;
  }

  private begin(): void {
    const [id, stored] = [this.storedId(), this.stored.value()];
    if (this.life.destroyed || (stored ? !this.isOwn(stored) : id)) return;
    const create = () => new GoodsForm(new LabelList(this.labelCode()), stored);
    const form = takeUp(this.drafts, GoodsForm, { id, stored, create });
    const editing = runInInjectionContext(this.injector, () => ({
      form,
      staff: new Staff(form),
      skus: new Skus(form),
    }));
    this.editing.set(editing);
    for (const reading of [form.labels, editing.staff.read, editing.skus.read]) void reading.reload();
  }

  private async reportSuccess(): Promise<void> {
    const hasMobile = isMobileNumber(this.globalData.getUserProfile().userId);
    if (hasMobile) return this.utils.showToast('操作成功', 'middle', SUCCESS_MS);
    if (await this.utils.confirm('操作成功', BINDING_QUESTION))
      await this.links.go('bindingMobile', { tips: BINDING_TIPS });
  }
}
