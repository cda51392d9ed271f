import { DestroyRef, Directive, ElementRef, afterNextRender, afterRenderEffect, inject, input } from '@angular/core';

const NEAR_PX = 24;

/** Scrolls a list to its end when its newest row changes, and holds it there while the list or its frame changes size. */
@Directive({ selector: '[appKeepAtEnd]', host: { '(scroll)': 'notePlace()' } })
export class KeepAtEndDirective {
  private readonly frame = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private isAtEnd = true;
  private top = 0;

  /** Anything that names the newest row. */
  readonly appKeepAtEnd = input.required<unknown>();

  constructor() {
    const life = inject(DestroyRef);
    afterNextRender(() => {
      const sizes = new ResizeObserver(() => this.isAtEnd && this.scrollToEnd());
      for (const element of [this.frame, ...this.frame.children]) sizes.observe(element);
      life.onDestroy(() => sizes.disconnect());
    });
    afterRenderEffect(() => {
      this.appKeepAtEnd();
      this.scrollToEnd();
    });
  }

  /** Only scrolling up lets go of the end: the list may have grown before this event came. */
  protected notePlace(): void {
    const { scrollHeight, scrollTop, clientHeight } = this.frame;
    this.isAtEnd = scrollHeight - scrollTop - clientHeight < NEAR_PX || (this.isAtEnd && scrollTop >= this.top);
    this.top = scrollTop;
  }

  private scrollToEnd(): void {
    this.isAtEnd = true;
    this.frame.scrollTop = this.frame.scrollHeight;
    this.top = this.frame.scrollTop;
  }
}
