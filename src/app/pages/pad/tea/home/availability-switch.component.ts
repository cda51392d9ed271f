import { Component, inject } from '@angular/core';
import { onScreen } from '@/shared/screen/on-screen';
import { Availability } from '@/shared/user/availability';

/** Whether the answerer waits for questions or rests. */
@Component({
  selector: 'app-availability-switch',
  template: `
    <button
      type="button"
      role="switch"
      aria-label="答疑"
      [attr.aria-checked]="availability.working()"
      (click)="availability.toggle()"
    >
      <span class="on">答疑</span><span class="off">休息</span>
    </button>
  `,
  styleUrl: './availability-switch.component.scss',
})
export class AvailabilitySwitchComponent {
  protected readonly availability = inject(Availability);

  constructor() {
    onScreen({ shown: () => this.availability.readState({ repeatsRest: true }) });
  }
}
