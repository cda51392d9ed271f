/*
 * Shows one row of an asker: the label's name with the relative time of `createTime`, then up to
 * two notes. The charity note appears when `isCharity` holds for the identity, and the count of
 * good ratings only when it isn't zero or missing. The row keeps no state and asks no server; what
 * it shows comes from `identity`.
 */
import { Component, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { heart, thumbsUpOutline } from 'ionicons/icons';
import { RelativeTimePipe } from '@/pipes/relative-time.pipe';
import type { UserAsker } from '@/records/asker';
import { isCharity } from '@/records/labels';

/** One label of an asker, and since when they follow it. */
@Component({
  selector: 'app-followed-label-row',
  imports: [IonIcon, RelativeTimePipe],
  host: { class: 'row' },
  template: `
    <span class="label">
      {{ identity().labelName }}<small>{{ identity().createTime | relativeTime }}</small>
    </span>
    @if (isCharity(identity())) {
      <span class="note"><ion-icon class="heart" [icon]="icons.heart" aria-hidden="true" />公益</span>
    }
    @if (identity().goodjobs; as goodjobs) {
      <span class="note num"><ion-icon [icon]="icons.thumbsUpOutline" aria-label="好评" />{{ goodjobs }}</span>
    }
  `,
  styles: `
    .note {
      display: flex;
      align-items: center;
      gap: var(--velko-space-1);
    }

    .heart {
      color: var(--velko-unread);
    }
  `,
})
export class FollowedLabelRowComponent {
  readonly identity = input.required<UserAsker>();

  protected readonly icons = { heart, thumbsUpOutline };
  /**
   * A template reaches only members of its class, so the imported function is handed on here.
   */
  protected readonly isCharity = isCharity;
}
