import { NgTemplateOutlet } from '@angular/common';
import { Component, input, output } from '@angular/core';
import { TextModelDirective } from '@/shared/text-model.directive';
import type { SmsGate } from './sms-gate';

/** A form's row with the captcha, the field for its result, and the request for the SMS code or the wait for the next. */
@Component({
  selector: 'app-captcha-row',
  imports: [NgTemplateOutlet, TextModelDirective],
  host: { class: 'field' },
  templateUrl: './captcha-row.component.html',
  styleUrl: './captcha-row.component.scss',
})
export class CaptchaRowComponent {
  readonly gate = input.required<SmsGate>();
  /** Whether a tap on the picture fetches another. */
  readonly isRenewable = input(false);
  /** Whether the seconds left read "(60)". */
  readonly hasBrackets = input(false);
  readonly send = output();

  /** Enter in this row asks for the code; it would otherwise submit the form around it. */
  protected sendByKey(key: Event): void {
    key.preventDefault();
    if (!this.gate().seconds()) this.send.emit();
  }
}
