import {
  Component,
  DestroyRef,
  Injector,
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
import { LatestRead } from '@/shared/lists/latest-read';
import { LoadStateComponent } from '@/shared/lists/load-state.component';
import { OneAtATime } from '@/shared/one-at-a-time';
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
  private readonly life = inject(DestroyRef);
  private readonly links = inject(PageLinks);
  private readonly utils = inject(Utils);
  private readonly publishing = new OneAtATime();
  protected readonly exit = new PageExit();

  readonly goodsId = input<string>();
  /** The label of a goods that has none. */
  readonly labelCode = input<string>();

  protected readonly read = new LatestRead();
  protected readonly labels = new LabelList(this.labelCode);
  protected readonly editing = signal<Editing | undefined>(undefined);
  protected readonly isChoosingLabel = signal(false);
  protected readonly icons = { checkboxOutline, chevronForwardOutline, closeOutline };

  constructor() {
    void this.labels.load();
    effect(() => {
      this.goodsId();
      untracked(() => void this.load());
    });
  }

  protected async load(): Promise<void> {
    const id = this.goodsId();
    this.read.forget();
    if (!id || id === NEW_GOODS) return void this.begin();
    // An empty form in its place would be published as another goods.
    this.editing.set(undefined);
    const answer = await this.read.run(this.api.getInfo(id));
    if (!answer || this.life.destroyed) return;
    const { staff, skus } = this.begin(answer.data);
    await Promise.all([staff.load(id), skus.load()]);
  }

  protected async publish({ form, skus }: Editing): Promise<void> {
    await this.publishing.run(async () => {
      if (!(await form.publish(() => skus.list().length > 0))) return;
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

  private begin(stored?: GoodsInfo): Editing {
    return runInInjectionContext(this.injector, () => {
      const form = new GoodsForm(this.labels, stored);
      const editing = { form, staff: new Staff(form), skus: new Skus(form) };
      this.editing.set(editing);
      return editing;
    });
  }

  private async reportSuccess(): Promise<void> {
    const hasMobile = isMobileNumber(this.globalData.getUserProfile().userId);
    if (hasMobile) return this.utils.showToast('操作成功', 'middle', SUCCESS_MS);
    if (await this.utils.confirm('操作成功', BINDING_QUESTION))
      await this.links.go('bindingMobile', { tips: BINDING_TIPS });
  }
}
