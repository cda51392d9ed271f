import {
  Component,
  DestroyRef,
  ElementRef,
  afterRenderEffect,
  computed,
  inject,
  input,
  linkedSignal,
  output,
  signal,
  viewChild,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { firstValueFrom } from 'rxjs';
import { DefaultPicPipe } from '@/pipes/default-pic.pipe';
import { isOk, type ApiResponse } from '@/records/api-response';
import type { GoodsInfo } from '@/records/goods';
import type { MallOrder, Shipment } from '@/records/mall';
import { MallService } from '@/services/api/mall.service';
import { Utils } from '@/services/utils/utils';
import { LoadStateComponent } from '@/shared/lists/load-state.component';
import { OneAtATime } from '@/shared/one-at-a-time';
import { Reading } from '@/shared/reading';
import { onScreen } from '@/shared/screen/on-screen';
import { TextModelDirective } from '@/shared/text-model.directive';
import { Wish } from '@/shared/wish';
import { ReceiverComponent } from '../receiver/receiver.component';
import { SheetComponent } from '../sheet/sheet.component';
import { ShipmentFormComponent } from '../shipment-form/shipment-form.component';

const PAID = '2';
const SHIPPED = '3';

/** The seller's side of a video purchase: waits for the buyer's paid order, shows it, and ships it. */
@Component({
  selector: 'order-view',
  imports: [
    DefaultPicPipe,
    IonButton,
    LoadStateComponent,
    ReceiverComponent,
    SheetComponent,
    ShipmentFormComponent,
    TextModelDirective,
  ],
  templateUrl: './order-view.component.html',
  styleUrl: './order-view.component.scss',
})
export class OrderViewComponent {
  private readonly life = inject(DestroyRef);
  private readonly mall = inject(MallService);
  private readonly utils = inject(Utils);
  private readonly marking = new OneAtATime();
  private readonly wish = new Wish();

  /** Nothing is sought until both are known. */
  readonly goods = input<Pick<GoodsInfo, 'id'>>();
  readonly buyer = input<string>();
  readonly hidden = output();

  private readonly form = viewChild(ShipmentFormComponent, { read: ElementRef });
  protected readonly shipping = new OneAtATime();
  private readonly sale = computed(() => {
    const [goodsId, customerId] = [this.goods()?.id, this.buyer()];
    return goodsId && customerId ? ({ goodsId, customerId, status: PAID } as const) : undefined;
  });
  protected readonly currentOrder = new Reading((sale) => sale && this.mall.searchOrder(sale), { about: this.sale });
  protected readonly notes = linkedSignal(() => this.currentOrder.value()?.notes ?? '');
  protected readonly showDeliveryForm = signal(false);

  constructor() {
    onScreen({ about: this.sale, shown: () => this.search() });
    afterRenderEffect(() => this.form()?.nativeElement.scrollIntoView({ block: 'nearest' }));
  }

  protected search(): void {
    if (this.sale() && !this.currentOrder.value()) void this.currentOrder.reload();
  }

  protected async saveMark(order: MallOrder): Promise<void> {
    await this.marking.run(async () => {
      const answer = await firstValueFrom(this.mall.mark({ ...order, notes: this.notes() }));
      this.utils.showToast(isOk(answer) ? '操作成功' : answer.msg);
    });
  }

  protected async ship({ id }: MallOrder, shipment: Shipment): Promise<void> {
    await this.shipping.run(async () => {
      const options = { about: id, findDone: () => this.findShipped(id) };
      const answer = await firstValueFrom(this.wish.post(this.mall.delivery, { id, ...shipment }, options));
      this.utils.showToast(isOk(answer) ? '发货成功' : answer.msg);
      if (isOk(answer) && !this.life.destroyed) this.hidden.emit();
    });
  }

  /** A second try would be refused, as if the parcel had not been noted. */
  private async findShipped(id: string): Promise<ApiResponse | undefined> {
    const sale = this.sale();
    const answer = sale && (await firstValueFrom(this.mall.searchOrder({ ...sale, status: SHIPPED })));
    return answer && isOk(answer) && answer.data?.id !== id ? undefined : answer;
  }
}
