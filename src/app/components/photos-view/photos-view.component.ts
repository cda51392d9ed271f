import { Component, inject, input } from '@angular/core';
import { PageLinks } from '@/services/core/page-link';

/** A few pictures as a small grid. Any of its buttons opens the gallery at the first. */
@Component({
  selector: 'photos-view',
  template: `
    @if (images().length === 1) {
      <button type="button" (click)="goToViewLargePictureCtrl()"><img [src]="images()[0].src" alt="图片" /></button>
    } @else if (images().length) {
      <div class="grid" [style.--columns]="images().length === 4 ? 2 : 3">
        @for (image of images(); track $index) {
          <button type="button" (click)="goToViewLargePictureCtrl()">
            <img class="photo" [src]="image.thumb" alt="图片" />
          </button>
        }
        <button type="button" class="photo" (click)="goToViewLargePictureCtrl()">查看</button>
      </div>
    }
  `,
  styles: `
    :host,
    img {
      display: block;
    }

    button {
      padding: 0;
    }

    .grid {
      display: inline-grid;
      grid-template-columns: repeat(var(--columns), auto);
      gap: 5px;
    }

    .photo {
      --size: 70px;
    }
  `,
})
export class PhotosViewComponent {
  private readonly links = inject(PageLinks);

  readonly images = input.required<readonly { src: string; thumb: string }[]>();

  protected goToViewLargePictureCtrl(): void {
    void this.links.modal('imageModal', { images: this.images().map(({ src }) => src) }, 'fullscreen-modal');
  }
}
