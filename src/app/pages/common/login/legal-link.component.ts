import { Component, inject, input } from '@angular/core';
import { PageLinks } from '@/services/core/page-link';

const TITLES = { agreement: '《用户协议》', privacy: '《隐私政策》' };

/** A link to one of the two legal documents, inside running text. */
@Component({
  selector: 'app-legal-link',
  template: `<a [href]="'#' + links.address(to())" (click)="open($event)">{{ titles[to()] }}</a>`,
  styles: `
    a {
      padding-block: var(--velko-space-3);
      color: inherit;
      white-space: nowrap;
    }
  `,
})
export class LegalLinkComponent {
  protected readonly links = inject(PageLinks);

  readonly to = input.required<keyof typeof TITLES>();

  protected readonly titles = TITLES;

  protected open(tap: Event): void {
    tap.preventDefault();
    void this.links.go(this.to());
  }
}
