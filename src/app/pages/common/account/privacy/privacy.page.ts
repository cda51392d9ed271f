import { Component } from '@angular/core';
import { ChapterComponent } from '../legal/chapter.component';
import { LegalDocumentComponent } from '../legal/legal-document.component';
import { OPERATOR } from '../legal/operator';
import { KITS } from './kits';

/** The privacy policy. */
@Component({
  selector: 'app-privacy',
  imports: [ChapterComponent, LegalDocumentComponent],
  templateUrl: './privacy.page.html',
})
export default class PrivacyPage {
  protected readonly operator = OPERATOR;
  protected readonly kits = KITS;
}
