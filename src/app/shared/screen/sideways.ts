import { ElementRef, inject } from '@angular/core';
import { getCurrentOS } from '@/services/core/device';
import { NativeService } from '@/services/native/native.service';
import { forbidSwipeBack } from './swipe-back';

/** Gives the page that creates it the screen in landscape, and keeps a drag from its left edge from swiping it away. */
export class Sideways {
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly native = inject(NativeService);
  private allowSwipe?: () => void;

  constructor(private readonly options: { isFullscreen?: boolean } = {}) {}

  enter(): void {
    if (this.options.isFullscreen) this.native.toggleFullscreen('YES');
    this.native.setLandscape().subscribe();
    this.allowSwipe ??= forbidSwipeBack(this.host);
  }

  /** A tablet stays in landscape. */
  leave(): void {
    if (this.options.isFullscreen) this.native.toggleFullscreen('NO');
    if (!getCurrentOS().isTablet) this.native.setPortrait().subscribe();
    this.allowSwipe?.();
    this.allowSwipe = undefined;
  }
}
