import { Component, input, output } from '@angular/core';

export interface Choice<Value> {
  value: Value;
  text: string;
}

/** Two or three values side by side, one of them chosen. */
@Component({
  selector: 'app-choice-row',
  host: { role: 'group' },
  template: `
    @for (choice of choices(); track choice.value) {
      <button
        type="button"
        [attr.aria-pressed]="choice.value === chosen()"
        [disabled]="choice.value === barred()"
        (click)="choose.emit(choice.value)"
      >
        {{ choice.text }}
      </button>
    }
  `,
  styles: `
    :host {
      display: flex;
      border-radius: var(--velko-radius-m);
      background: var(--velko-sunken);
    }

    button {
      flex: 1;
      height: var(--velko-touch);
      border-radius: inherit;
      color: var(--velko-text-2);
      font: var(--velko-font-note);
    }

    [aria-pressed='true'] {
      background: var(--velko-theme-tint);
      box-shadow: inset 0 0 0 1px var(--velko-theme-line);
      color: var(--velko-theme-ink);
      font-weight: 600;
    }
  `,
})
export class ChoiceRowComponent<Value extends string> {
  readonly choices = input.required<Choice<Value>[]>();
  readonly chosen = input.required<Value>();
  /** The value that can't be chosen at present. */
  readonly barred = input<Value>();
  readonly choose = output<Value>();
}
