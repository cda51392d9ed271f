import { Component, input } from '@angular/core';
import { DefaultPicPipe } from '@/pipes/default-pic.pipe';

export const DEFAULT_APP_PICTURE = 'assets/img/app_default.svg';

/** A square picture above one line of words: <button appTile name="应用商店" logo="…"></button> */
@Component({
  selector: 'button[appTile]',
  imports: [DefaultPicPipe],
  host: { type: 'button' },
  template: `
    <img class="photo" alt="" [class.pale]="isPale()" [src]="logo() | defaultPic: defaultPicture" />
    <span class="ellipsis">{{ name() }}</span>
  `,
  styles: `
    :host {
      display: grid;
      justify-items: center;
      gap: var(--velko-space-3);
      min-width: 0;
      font: var(--velko-font-note);
    }

    .photo {
      --size: 96px;
      border-radius: 22px;
      transition: opacity var(--velko-time-change);
    }

    .pale {
      opacity: 0.5;
    }

    span {
      max-width: 100%;
    }
  `,
})
export class TileComponent {
  readonly name = input.required<string>();
  readonly logo = input.required<string>();
  readonly isPale = input(false);

  protected readonly defaultPicture = DEFAULT_APP_PICTURE;
}
