import { Component } from '@angular/core';
import { ChapterComponent } from '../legal/chapter.component';
import { LegalDocumentComponent } from '../legal/legal-document.component';
import { OPERATOR } from '../legal/operator';

/** The user agreement. */
@Component({
  selector: 'app-agreement',
  imports: [ChapterComponent, LegalDocumentComponent],
  templateUrl: './agreement.page.html',
})
export default class AgreementPage {
  protected readonly operator = OPERATOR;
}
