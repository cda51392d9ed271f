import { Component, computed, input, model } from '@angular/core';
import { TextModelDirective } from '@/shared/text-model.directive';

/** The keyboard that a field brings up, and what the device offers to fill in. */
const KINDS = {
  plain: { inputMode: 'text', autocomplete: 'off' },
  name: { inputMode: 'text', autocomplete: 'name' },
  mobile: { inputMode: 'tel', autocomplete: 'tel-national' },
  smsCode: { inputMode: 'numeric', autocomplete: 'one-time-code' },
} as const;

/** One line of text in a form. */
@Component({
  selector: 'app-text-field',
  imports: [TextModelDirective],
  host: { class: 'field' },
  template: `
    <input
      spellcheck="false"
      [attr.inputmode]="help().inputMode"
      [autocomplete]="help().autocomplete"
      [attr.aria-label]="label()"
      [placeholder]="hint()"
      [(appText)]="text"
    />
  `,
})
export class TextFieldComponent {
  readonly text = model.required<string>();
  readonly label = input.required<string>();
  readonly hint = input.required<string>();
  readonly kind = input<keyof typeof KINDS>('plain');

  protected readonly help = computed(() => KINDS[this.kind()]);
}
