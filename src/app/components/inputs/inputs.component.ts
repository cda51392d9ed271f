import { Component } from '@angular/core';

/** A sample sheet of text fields, each row with its own way for the label to make room. They are bound to nothing. */
@Component({
  selector: 'inputs',
  template: `
    <p>请逐个点击输入框</p>
    @for (movement of movements; track movement) {
      <div [class]="movement">
        @for (label of labels; track label) {
          <label
            ><input placeholder=" " /><span>{{ label }}</span></label
          >
        }
      </div>
    }
  `,
  styleUrl: './inputs.component.scss',
})
export class InputsComponent {
  protected readonly movements = [
    'basic-slide',
    'clean-slide',
    'gate',
    'skinny',
    'slide-up',
    'card-slide',
    'swing',
    'balloon',
  ];
  protected readonly labels = ['姓名', '学校', '年级'];
}
