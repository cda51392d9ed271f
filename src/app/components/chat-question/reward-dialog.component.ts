import { Component, output, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonRange } from '@ionic/angular/ion-range';
import { closeCircleOutline } from 'ionicons/icons';
import { BackDirective } from '@/shared/screen/back.directive';
import { Wish } from '@/shared/wish';

const USUAL_REWARD = 4;

export interface Reward {
  yuan: number;
  /** The dialog's own: opened anew, it adds to what has been given. */
  wish: Wish;
}

/** Lets the asker choose how many yuan to add to a question's reward. */
@Component({
  selector: 'app-reward-dialog',
  imports: [BackDirective, IonIcon, IonRange],
  templateUrl: './reward-dialog.component.html',
  styles: `
    .confirm-content .tips {
      margin-block: 0;
      text-align: center;
    }

    ion-range {
      padding-inline: var(--velko-space-3);
    }

    b {
      margin-inline: var(--velko-space-1);
      font-size: 1.25rem;
    }
  `,
})
export class RewardDialogComponent {
  readonly chosen = output<Reward>();
  readonly closed = output();

  protected readonly wish = new Wish();
  protected readonly addReward = signal(USUAL_REWARD);
  protected readonly closeCircleOutline = closeCircleOutline;
  protected readonly pinFormatter = (yuan: number) => `${yuan}元`;
}
