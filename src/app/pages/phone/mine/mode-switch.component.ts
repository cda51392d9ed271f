import { Component, model } from '@angular/core';

/** The switch between asking and answering. */
@Component({
  selector: 'app-mode-switch',
  template: `
    <button
      type="button"
      role="switch"
      aria-label="答疑模式"
      [attr.aria-checked]="isTea()"
      (click)="isTea.set(!isTea())"
    >
      <span class="knob"></span><span class="word">问</span><span class="word">答</span>
    </button>
  `,
  styleUrl: './mode-switch.component.scss',
})
export class ModeSwitchComponent {
  readonly isTea = model.required<boolean>();
}
