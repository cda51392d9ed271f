import { Component, booleanAttribute, effect, inject, input } from '@angular/core';
import { LiveRooms } from '@/services/push/live-rooms';
import { DispatchFollower } from '@/shared/asking/dispatch-follower';
import { PHASE_SECONDS } from '@/shared/asking/dispatch-phases';
import { CountdownRingComponent } from '../countdown-ring/countdown-ring.component';

/** The first minute of a search, over the whole screen. It stands after `<ion-content>` and shows by itself. */
@Component({
  selector: 'app-dispatch-dialog',
  imports: [CountdownRingComponent],
  template: `
    @if (follower.phases.phase() === 'dialog') {
      <div class="wait" role="dialog" aria-label="派单" [class.boxed]="boxed()">
        <h2 aria-live="polite">{{ follower.headline() }}</h2>
        <div class="radar">
          <app-countdown-ring [seconds]="follower.phases.seconds()" [total]="total" />
        </div>
        <button type="button" (click)="follower.cancelQuestion()">取消</button>
      </div>
    }
  `,
  styleUrl: './dispatch-dialog.component.scss',
})
export class DispatchDialogComponent {
  protected readonly follower = inject(DispatchFollower);
  protected readonly total = PHASE_SECONDS.dialog;

  /** A box in the middle instead, around which the screen stays usable. */
  readonly boxed = input(false, { transform: booleanAttribute });

  constructor() {
    const rooms = inject(LiveRooms);
    effect(() => this.follower.phases.phase() === 'dialog' && rooms.prepare());
  }
}
