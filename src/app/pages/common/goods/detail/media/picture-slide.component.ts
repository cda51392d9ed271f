import { Component, input } from '@angular/core';
import { DefaultPicPipe } from '@/pipes/default-pic.pipe';

/** A whole picture of any shape in a box of a fixed one. A blur of it fills what is left. */
@Component({
  selector: 'app-picture-slide',
  imports: [DefaultPicPipe],
  template: `
    <img class="ground" alt="" [src]="url() | defaultPic" />
    <img [alt]="alt()" [src]="url() | defaultPic" />
  `,
  styles: `
    :host {
      position: relative;
      overflow: hidden;
      background: var(--velko-sunken);
    }

    img {
      position: absolute;
      width: 100%;
      height: 100%;
      object-fit: contain;
    }

    .ground {
      object-fit: fill;
      filter: blur(32px);
      scale: 1.35;
    }
  `,
})
export class PictureSlideComponent {
  readonly url = input.required<string>();
  readonly alt = input.required<string>();
}
