import { Component, computed, input } from '@angular/core';

/** Each animation's style class and the number of its moving parts. */
export const LOADERS = [
  { name: 'bars', parts: 5 },
  { name: 'lines', parts: 4 },
  { name: 'square', parts: 1 },
  { name: 'ring', parts: 1 },
  { name: 'pill', parts: 1 },
  { name: 'crossing', parts: 2 },
];

/** Something to look at during a long wait. */
@Component({
  selector: 'app-loader',
  host: { 'aria-hidden': 'true' },
  template: `
    <div [class]="loader().name">
      @for (part of parts(); track part) {
        <i [style.--part]="part"></i>
      }
    </div>
  `,
  styleUrl: './loader.component.scss',
})
export class LoaderComponent {
  /** Which animation, counted from 1. */
  readonly no = input.required<number>();

  protected readonly loader = computed(() => LOADERS[this.no() - 1]);
  protected readonly parts = computed(() => [...Array(this.loader().parts).keys()]);
}
