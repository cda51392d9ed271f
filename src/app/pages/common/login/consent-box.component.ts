import { Component, output } from '@angular/core';
import { LegalLinkComponent } from './legal-link.component';

/** Asks a newcomer to agree to the user agreement and the privacy policy. */
@Component({
  selector: 'app-consent-box',
  imports: [LegalLinkComponent],
  host: { class: 'confirm-box' },
  templateUrl: './consent-box.component.html',
  styles: `
    .confirm-content {
      --max-width: 360px;
    }

    .tips:last-of-type {
      margin-bottom: 0;
    }

    app-legal-link {
      color: var(--velko-theme-ink);
      font-weight: 600;
    }
  `,
})
export class ConsentBoxComponent {
  readonly agreed = output();
  readonly refused = output();
}
