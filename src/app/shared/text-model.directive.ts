import { Directive, ElementRef, effect, inject, model } from '@angular/core';

/** Ties a plain input to a signal, `<input [(appText)]="name" />`, so that the first screen needs no forms library. */
@Directive({
  selector: 'input[appText], textarea[appText]',
  host: {
    '(input)': 'appText.set(field.value.slice(stale))',
    '(compositionstart)': 'isComposing = true',
    '(compositionend)': 'endWord()',
  },
})
export class TextModelDirective {
  protected readonly field = inject<ElementRef<HTMLInputElement | HTMLTextAreaElement>>(ElementRef).nativeElement;
  /** Whether an input method is at work on a word in the field. */
  protected isComposing = false;
  /** How much at the front of the field has left the text meanwhile. */
  protected stale = 0;

  readonly appText = model.required<string>();

  constructor() {
    effect(() => {
      const text = this.appText();
      // Writing back what was just typed would interrupt a Chinese input method.
      if (this.field.value.slice(this.stale) === text) return;
      // So would cutting what stands in front of the word.
      if (this.isComposing && text && this.field.value.endsWith(text))
        this.stale = this.field.value.length - text.length;
      else this.write(text);
    });
  }

  protected endWord(): void {
    this.isComposing = false;
    if (this.stale) this.write(this.appText());
  }

  private write(text: string): void {
    this.field.value = text;
    // Chromium doesn't tell that this has ended a word.
    this.isComposing = false;
    this.stale = 0;
  }
}
