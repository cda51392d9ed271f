import { Component, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { close } from 'ionicons/icons';
import type { Uploads } from './uploads';

/** What a place has on its way: how far each file is, or the way to another try. It covers what it contains. */
@Component({
  selector: 'app-uploads',
  imports: [IonIcon],
  host: { '[class]': 'look()' },
  template: `
    <ng-content />
    @for (upload of of().all(); track upload) {
      @let percent = upload.percent();
      <div class="upload">
        @if (upload.plan.preview; as preview) {
          <img alt="待上传" [src]="preview" />
        } @else {
          <span class="ellipsis">{{ upload.plan.name }}</span>
        }
        @if (percent === undefined) {
          <button type="button" class="again" [class.long]="upload.isTooLarge()" (click)="upload.send()">
            @if (upload.isTooLarge()) {
              文件太大或空间已满
            } @else {
              <span>{{ upload.isStored() ? '提交' : '上传' }}失败，</span>重试
            }
          </button>
        } @else {
          <b
            class="num"
            role="progressbar"
            aria-label="上传中"
            [attr.aria-valuenow]="percent"
            [style.--done.%]="percent"
          >
            {{ percent }}%
          </b>
        }
        @if (upload.mayStop()) {
          <button type="button" class="remove-mark" aria-label="取消上传" (click)="of().drop(upload)">
            <ion-icon [icon]="close" aria-hidden="true" />
          </button>
        }
      </div>
    }
  `,
  styleUrl: './uploads.component.scss',
})
export class UploadsComponent {
  readonly of = input.required<Uploads>();
  /** "tiles" for a list, in which each file gets a tile of its own; "floating" for a board, on which it will be seen. */
  readonly look = input<'cover' | 'round' | 'tiles' | 'floating'>('cover');

  protected readonly close = close;
}
