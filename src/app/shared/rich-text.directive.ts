import { Directive, input } from '@angular/core';
import type { Maybe } from '@/basics/values';
import { openInNewWindow } from '@/services/utils/page';

/** Shows HTML that somebody else wrote, `<div [appRichText]="html"></div>`. Its links open outside the app. */
@Directive({
  selector: '[appRichText]',
  host: { class: 'rich-text', '[innerHTML]': 'appRichText() ?? ""', '(click)': 'openOutside($event)' },
})
export class RichTextDirective {
  readonly appRichText = input.required<Maybe<string>>();

  protected openOutside(click: Event): void {
    const address = (click.target as Element).closest('[href]')?.getAttribute('href')?.trim();
    // The dialler and the mail program open beside the app anyway.
    if (address === undefined || /^(tel|mailto):/i.test(address)) return;
    click.preventDefault();
    openInNewWindow(address);
  }
}
