import { DestroyRef, inject } from '@angular/core';
import { PageLinks, type PageName } from '@/services/core/page-link';
import { PageExit } from '@/shared/screen/page-exit';

/** Leads to a screen that may change what this one shows. From a modal it opens above, for a route would lie unseen beneath. */
export class Detour {
  private readonly life = inject(DestroyRef);
  private readonly links = inject(PageLinks);

  readonly isFromModal = new PageExit().isModal;

  /** Beneath a modal a page is never left, and so never entered again: `reload` stands in for that. */
  constructor(private readonly reload: () => unknown) {}

  async open(link: PageName, data: object = {}, asModal = false): Promise<void> {
    if (!asModal && !this.isFromModal) return void (await this.links.go(link, data));
    await this.links.modal(link, data);
    if (!this.life.destroyed) this.reload();
  }
}
