import { Component, ViewEncapsulation, contentChildren, input } from '@angular/core';
import { AccountPageComponent } from '@/components/account-page/account-page.component';
import { ChapterComponent } from './chapter.component';
import { OPERATOR } from './operator';

/** The page around a legal text. What is no chapter stands before the table of contents. */
@Component({
  selector: 'app-legal-document',
  imports: [AccountPageComponent],
  host: { class: 'ion-page' },
  templateUrl: './legal-document.component.html',
  styleUrl: './legal-document.component.scss',
  // The styles are for the projected text.
  encapsulation: ViewEncapsulation.None,
})
export class LegalDocumentComponent {
  readonly heading = input.required<string>();
  readonly documentTitle = input.required<string>();
  readonly updated = input.required<string>();
  readonly effective = input.required<string>();

  protected readonly chapters = contentChildren(ChapterComponent);

  protected readonly operator = OPERATOR;
}
