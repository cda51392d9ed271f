import { Component, input, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { closeOutline } from 'ionicons/icons';
import { ZoomViewComponent } from '@/components/zoom-view/zoom-view.component';
import { PageExit } from '@/shared/screen/page-exit';

/** A gallery: pictures to swipe through and zoom into. */
@Component({
  selector: 'app-image-modal',
  imports: [IonIcon, ZoomViewComponent],
  host: { class: 'whole-window' },
  template: `
    <div #slides class="fill slides" (scroll)="follow(slides)">
      @for (url of data().images; track $index) {
        <app-zoom-view><img [src]="url" alt="图片" /></app-zoom-view>
      }
    </div>
    <p class="pager glass num" role="status">{{ slide() }}/{{ data().images.length }}</p>
    <button type="button" class="icon-button glass close" aria-label="关闭" (click)="exit.leave()">
      <ion-icon [icon]="closeOutline" aria-hidden="true" />
    </button>
  `,
  styleUrl: './image-modal.page.scss',
})
export default class ImageModalPage {
  protected readonly exit = new PageExit();
  protected readonly closeOutline = closeOutline;

  readonly data = input.required<{ images: string[] }>();

  protected readonly slide = signal(1);

  protected follow({ scrollLeft, clientWidth }: HTMLElement): void {
    this.slide.set(Math.round(scrollLeft / clientWidth) + 1);
  }
}
