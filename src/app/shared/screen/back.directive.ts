import { Location } from '@angular/common';
import { DestroyRef, Directive, ElementRef, EnvironmentInjector, afterNextRender, inject, output } from '@angular/core';
import { Covers } from '@/services/core/covers';

/**
 * For a dialog or sheet within a page, which exists while it is open: the browser's "back" and the hardware key close
 * it, and the page stays.
 *   @if (isOpen()) { <div class="confirm-box" (appBack)="isOpen.set(false)">…</div> }
 */
@Directive({ selector: '[appBack]' })
export class BackDirective {
  readonly appBack = output();

  constructor() {
    const covers = inject(Covers);
    const element = inject<ElementRef<Element>>(ElementRef).nativeElement;
    const injector = inject(EnvironmentInjector);
    const close = () => {
      this.appBack.emit();
      // The dialog is gone only once the page has been drawn again.
      return new Promise<void>((drawn) => afterNextRender(drawn, { injector }));
    };
    covers.add({ element, close, address: inject(Location).path() });
    inject(DestroyRef).onDestroy(() => covers.remove(element));
  }
}
