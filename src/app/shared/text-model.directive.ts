import { Directive, ElementRef, effect, inject, model } from '@angular/core';

/** Ties a plain input to a signal, `<input [(appText)]="name" />`, so that the first screen needs no forms library. */
@Directive({ selector: 'input[appText], textarea[appText]', host: { '(input)': 'appText.set(field.value)' } })
export class TextModelDirective {
  protected readonly field = inject<ElementRef<HTMLInputElement | HTMLTextAreaElement>>(ElementRef).nativeElement;

  readonly appText = model.required<string>();

  constructor() {
    effect(() => {
      // Writing back what was just typed would interrupt a Chinese input method.
      if (this.field.value !== this.appText()) this.field.value = this.appText();
    });
  }
}
