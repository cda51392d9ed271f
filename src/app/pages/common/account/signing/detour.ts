import { inject } from '@angular/core';
import { PageLinks, type PageName } from '@/services/core/page-link';
import { PageExit } from '@/shared/screen/page-exit';

/** Leads to a screen above this one. From a modal it opens as another, for a route would lie unseen beneath. */
export class Detour {
  private readonly links = inject(PageLinks);

  readonly isFromModal = new PageExit().isModal;

  async open(link: PageName, data: object = {}, asModal = false): Promise<void> {
    await (asModal || this.isFromModal ? this.links.modal(link, data) : this.links.go(link, data));
  }
}
