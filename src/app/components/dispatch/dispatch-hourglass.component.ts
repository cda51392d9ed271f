import { Component, computed, inject } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { hourglassOutline } from 'ionicons/icons';
import { formatSeconds } from '@/basics/dates';
import { DispatchFollower } from '@/shared/asking/dispatch-follower';

/** The time left of a search in the background, and the way to end it: `<app-dispatch-hourglass slot="fixed" />`. */
@Component({
  selector: 'app-dispatch-hourglass',
  imports: [IonIcon],
  template: `
    @if (follower.phases.phase() === 'background') {
      <button type="button" class="num popIn" title="中止派单" (click)="follower.cancelConfirm()">
        <ion-icon [icon]="icon" aria-hidden="true" />{{ timeLeft() }}
      </button>
    }
  `,
  styleUrl: './dispatch-hourglass.component.scss',
})
export class DispatchHourglassComponent {
  protected readonly follower = inject(DispatchFollower);
  protected readonly icon = hourglassOutline;
  protected readonly timeLeft = computed(() => formatSeconds(this.follower.phases.seconds()));
}
