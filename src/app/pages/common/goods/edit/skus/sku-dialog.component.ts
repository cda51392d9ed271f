import { Component, inject, input, linkedSignal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { closeCircleOutline } from 'ionicons/icons';
import { numberOf, textOf } from '@/basics/number-text';
import { DefaultPicPipe } from '@/pipes/default-pic.pipe';
import { Utils } from '@/services/utils/utils';
import { OneAtATime } from '@/shared/one-at-a-time';
import { PicturePicker } from '@/shared/picture-picker';
import { BackDirective } from '@/shared/screen/back.directive';
import { TextModelDirective } from '@/shared/text-model.directive';
import { UploadsComponent } from '@/shared/uploads/uploads.component';
import type { SkuEntries, Skus } from './skus';

/** The form of one sale item. It edits a copy, so that a change that is given up doesn't look saved. */
@Component({
  selector: 'app-sku-dialog',
  imports: [BackDirective, DefaultPicPipe, IonIcon, TextModelDirective, UploadsComponent],
  templateUrl: './sku-dialog.component.html',
  styleUrl: './sku-dialog.component.scss',
})
export class SkuDialogComponent {
  private readonly utils = inject(Utils);
  protected readonly picker = new PicturePicker();
  private readonly saving = new OneAtATime();

  readonly skus = input.required<Skus>();
  readonly sku = input.required<SkuEntries>();

  protected readonly url = linkedSignal(() => this.sku().url);
  private readonly name = linkedSignal(() => this.sku().name ?? '');
  private readonly subtitle = linkedSignal(() => this.sku().subtitle ?? '');
  private readonly price = linkedSignal(() => textOf(this.sku().price));
  private readonly weight = linkedSignal(() => textOf(this.sku().weight));
  private readonly stock = linkedSignal(() => textOf(this.sku().stock));
  protected readonly fields = [
    { label: '单品名称(必填)', hint: '请输入名称', mode: 'text', text: this.name },
    { label: '副标题(选填)', hint: '请输入副标题', mode: 'text', text: this.subtitle },
    { label: '价格(必填)', hint: '单位：元', mode: 'decimal', text: this.price },
    { label: '重量(选填)', hint: '单位：克', mode: 'numeric', text: this.weight },
    { label: '库存(选填)', hint: '单位：件', mode: 'numeric', text: this.stock },
  ];

  protected readonly closeCircleOutline = closeCircleOutline;

  protected uploadPicture(chooser: HTMLInputElement): void {
    void this.picker.pick(chooser, ({ url }) => this.url.set(url), { crop: { aspectRatio: 1 } });
  }

  protected async save(): Promise<void> {
    await this.saving.run(async () => {
      if (!(await this.picker.settled())) return;
      const [price, weight, stock] = [this.price(), this.weight(), this.stock()].map(numberOf);
      if ([price, weight, stock].some(Number.isNaN))
        return this.utils.showAlert('提示', '价格、重量和库存只能填写数字');
      await this.skus().save({
        ...this.sku(),
        url: this.url(),
        name: this.name().trim(),
        subtitle: this.subtitle().trim(),
        price: price ?? 0,
        weight,
        stock,
      });
    });
  }
}
