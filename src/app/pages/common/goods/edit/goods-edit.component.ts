import {
  Component,
  Injector,
  computed,
  effect,
  inject,
  input,
  runInInjectionContext,
  signal,
  untracked,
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

/** Each goods gets these anew, so that a late answer or upload never lands in another one. */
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
  private readonly globalData = inject(GlobalData);
  private readonly injector = inject(Injector);
  private readonly links = inject(PageLinks);
  private readonly utils = inject(Utils);
  private readonly publishing = new OneAtATime();
  protected readonly exit = new PageExit();

  readonly goodsId = input<string>();
  /** The label of a goods that has none. */
  readonly labelCode = input<string>();

  protected readonly labels = new LabelList(this.labelCode);
  private readonly storedId = computed(() => (this.goodsId() === NEW_GOODS ? '' : this.goodsId()));
  protected readonly stored = new Reading((id) => (id ? this.api.getInfo(id) : undefined), { about: this.storedId });
  /** By itself, for a change of the user's profile must not begin the form anew. */
  private readonly mayEdit = computed(() => {
    const stored = this.stored.value();
    return stored ? this.isOwn(stored) : !this.storedId();
  });
  /** None until an own goods has come: an empty form in its place would be published as another goods. */
  protected readonly editing = computed(() => {
    const stored = this.stored.value();
    return this.mayEdit() ? untracked(() => this.begin(stored)) : undefined;
  });
  protected readonly isChoosingLabel = signal(false);
  protected readonly icons = { checkboxOutline, chevronForwardOutline, closeOutline };

  constructor() {
    onScreen({
      about: this.storedId,
      shown: () => {
        void this.labels.reload();
        // Read again, it would take the place of what has been written since.
        if (!this.stored.value()) void this.stored.reload();
      },
      engages: () => !!this.editing(),
    });
    effect(() => {
      const editing = this.editing();
      void editing?.staff.read.reload();
      void editing?.skus.read.reload();
    });
  }

  protected async publish({ form, skus }: Editing): Promise<void> {
    await this.publishing.run(async () => {
      if (!(await form.publish(() => !skus.isEmpty()))) return;
      this.globalData.isFlash = true;
      // First, because leaving a page that has none beneath it takes every alert along.
      await this.exit.leave();
      await this.reportSuccess();
    });
  }

  protected async openLabels(): Promise<void> {
    await this.exit.leave();
    await this.links.go('teaLabels');
  }

  private isOwn({ ownerId }: GoodsInfo): boolean {
    return !ownerId || ownerId === this.globalData.userProfile().userId;
  }

  private begin(stored?: GoodsInfo): Editing {
    return runInInjectionContext(this.injector, () => {
      const form = new GoodsForm(this.labels, stored);
      return { form, staff: new Staff(form), skus: new Skus(form) };
    });
  }

  private async reportSuccess(): Promise<void> {
    const hasMobile = isMobileNumber(this.globalData.getUserProfile().userId);
    if (hasMobile) return this.utils.showToast('操作成功', 'middle', SUCCESS_MS);
    if (await this.utils.confirm('操作成功', BINDING_QUESTION))
      await this.links.go('bindingMobile', { tips: BINDING_TIPS });
  }
}
