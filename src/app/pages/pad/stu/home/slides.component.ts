import { Component, ElementRef, computed, contentChildren, signal } from '@angular/core';

/** Screens side by side, swiped or reached by their dots. Each is marked `#slide` and named by its `aria-label`. */
@Component({
  selector: 'app-slides',
  template: `
    <div #run class="run" (scroll)="follow(run)"><ng-content /></div>
    <div class="dots" role="tablist" aria-label="页面">
      @for (name of names(); track name) {
        <button
          type="button"
          role="tab"
          [attr.aria-label]="name"
          [attr.aria-selected]="$index === shown()"
          (click)="run.scrollTo({ left: $index * run.clientWidth })"
        ></button>
      }
    </div>
  `,
  styleUrl: './slides.component.scss',
})
export class SlidesComponent {
  private readonly slides = contentChildren<ElementRef<HTMLElement>>('slide');

  protected readonly shown = signal(0);
  protected readonly names = computed(() =>
    this.slides().map(({ nativeElement }) => nativeElement.getAttribute('aria-label')),
  );

  protected follow({ scrollLeft, clientWidth }: HTMLElement): void {
    if (clientWidth) this.shown.set(Math.round(scrollLeft / clientWidth));
  }
}
