import { Component, booleanAttribute, computed, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { checkmarkCircle, ellipseOutline } from 'ionicons/icons';
import { DispatchFollower } from '@/shared/asking/dispatch-follower';
import type { Assignment } from '@/shared/asking/dispatch-phases';

interface Row {
  text: string;
  sets: Assignment;
  isTicked: boolean;
  isIndented?: true;
}

/** "任务指派": what shall become of a question that nobody has taken. It stands after `<ion-content>` and shows by itself. */
@Component({
  selector: 'app-dispatch-assignment',
  imports: [IonIcon],
  templateUrl: './dispatch-assignment.component.html',
  styleUrl: './dispatch-assignment.component.scss',
})
export class DispatchAssignmentComponent {
  protected readonly phases = inject(DispatchFollower).phases;
  protected readonly icons = { checkmarkCircle, ellipseOutline };

  /** Keeps the two ends of the background search in view, also while it isn't chosen. */
  readonly allRows = input(false, { transform: booleanAttribute });
  /** Without a mask the screen around it stays usable. */
  readonly masked = input(false, { transform: booleanAttribute });

  protected readonly rows = computed((): Row[] => {
    const chosen = this.phases.assignment();
    const row = (text: string, sets: Assignment) => ({ text, sets, isTicked: sets === chosen });
    const goesOn = chosen !== 'publishNow';
    const ends =
      goesOn || this.allRows() ? [row('到期，发布任务', 'publishLater'), row('到期，取消订单', 'cancelLater')] : [];
    return [
      { text: '继续后台派单', sets: 'publishLater', isTicked: goesOn },
      ...ends.map((end): Row => ({ ...end, isIndented: true })),
      row('发布讲解任务', 'publishNow'),
    ];
  });
}
