import { Component, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { ellipse, heartDislike, hourglassOutline } from 'ionicons/icons';
import { DefaultAvatarPipe } from '@/pipes/default-avatar.pipe';
import type { SigningState } from '@/records/answerer';

const MARKS: Partial<Record<SigningState, { icon: string; text: string }>> = {
  RE: { icon: hourglassOutline, text: '待签约,' },
  NO: { icon: heartDislike, text: '已拒绝,' },
};

/** One person in the row above a list. The mark is green while they are online, and its shape says how a signing stands. */
@Component({
  selector: 'button[app-face]',
  imports: [IonIcon, DefaultAvatarPipe],
  host: { type: 'button', '[attr.aria-pressed]': 'chosen()' },
  template: `
    @let mark = MARKS[state()];
    <img class="avatar" alt="" [src]="avatar() | defaultAvatar" />
    <span class="name ellipsis" [class.highlighted]="highlighted()">{{ name() }}</span>
    <span
      class="mark"
      role="img"
      [class.online]="online()"
      [attr.aria-label]="(mark?.text ?? '') + (online() ? '在线' : '离线')"
    >
      <ion-icon [icon]="mark?.icon ?? dot" aria-hidden="true" />
    </span>
  `,
  styleUrl: './face.component.scss',
})
export class FaceComponent {
  readonly name = input.required<string>();
  readonly avatar = input.required<string>();
  readonly online = input.required<boolean>();
  readonly state = input<SigningState>('OK');
  /** Frames the picture. */
  readonly chosen = input.required<boolean>();
  readonly highlighted = input.required<boolean>();

  protected readonly MARKS = MARKS;
  protected readonly dot = ellipse;
}
