import { Component, ElementRef, afterRenderEffect, input, output, viewChild } from '@angular/core';
import { BackDirective } from '@/shared/screen/back.directive';
import { TextModelDirective } from '@/shared/text-model.directive';
import type { SmsGate } from './sms-gate';

/** The login page's dialog with the sum to solve before an SMS code is sent. */
@Component({
  selector: 'app-captcha-box',
  imports: [BackDirective, TextModelDirective],
  host: { class: 'confirm-box', '(keydown.escape)': 'closed.emit()' },
  templateUrl: './captcha-box.component.html',
  styleUrl: './captcha-box.component.scss',
})
export class CaptchaBoxComponent {
  readonly gate = input.required<SmsGate>();
  readonly renew = output();
  readonly send = output();
  readonly closed = output();

  private readonly answerField = viewChild.required<ElementRef<HTMLElement>>('answerField');

  constructor() {
    afterRenderEffect(() => this.answerField().nativeElement.focus());
  }
}
