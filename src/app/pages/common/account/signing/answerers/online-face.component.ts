import { Component, input } from '@angular/core';
import { DefaultAvatarPipe } from '@/pipes/default-avatar.pipe';

/** An avatar with the word "在线" or "离线" at its foot. */
@Component({
  selector: 'app-online-face',
  imports: [DefaultAvatarPipe],
  template: `
    <img class="avatar" alt="" loading="lazy" [src]="avatar() | defaultAvatar" />
    <span [class.online]="isOnline()">{{ isOnline() ? '在线' : '离线' }}</span>
  `,
  styles: `
    :host {
      display: grid;
      flex: none;
      justify-items: center;
    }

    .avatar {
      --size: 52px;
    }

    span {
      margin-top: -8px;
      padding: 1px 7px;
      border: 1.5px solid var(--velko-surface);
      border-radius: var(--velko-radius-pill);
      background: var(--velko-disabled);
      color: var(--velko-text-2);
      font: var(--velko-font-caption);
    }

    .online {
      background: var(--velko-income);
      color: var(--velko-on-fill);
    }
  `,
})
export class OnlineFaceComponent {
  readonly avatar = input.required<string>();
  readonly isOnline = input.required<boolean>();
}
