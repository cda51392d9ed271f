/*
 * Translates pointers, wheel and double taps into one kind of step: a factor, and a point that
 * moves from one place to another. The pure function in the zoom module turns each step into the
 * next view, within the limits, and the stage's transform follows. Pressed pointers are kept in a
 * map between events, so one finger drags and two also pinch.
 */
import { Component, ElementRef, computed, inject, input, linkedSignal, signal } from '@angular/core';
import { FITTED, zoomed, type Point } from './zoom';

const DOUBLE_TAP_SCALE = 2.5;
const WHEEL_STEP = 1.15;

/** Lets its content be pinched, dragged, wheeled and double-tapped. The host gives it its size; an `<img>` is fitted in. */
@Component({
  selector: 'app-zoom-view',
  template: `<div class="stage" [class.held]="isHeld()" [style.transform]="transform()"><ng-content /></div>`,
  styleUrl: './zoom-view.component.scss',
  host: {
    '[class.zoomed]': 'view().scale > 1',
    '(pointerdown)': 'grab($event)',
    '(pointermove)': 'move($event)',
    '(pointerup)': 'release($event)',
    '(pointercancel)': 'release($event)',
    '(wheel)': 'turnWheel($event)',
    '(dblclick)': 'toggle($event)',
    '(dragstart)': '$event.preventDefault()',
  },
})
export class ZoomViewComponent {
  private readonly host: HTMLElement = inject(ElementRef).nativeElement;
  private readonly fingers = new Map<number, Point>();

  readonly max = input(5);
  /** Names what is shown: whenever it changes, the view starts unzoomed. */
  readonly subject = input<unknown>();

  /**
   * Writable by the gestures, yet set back to the fitted view by a new subject.
   */
  protected readonly view = linkedSignal({ source: this.subject, computation: () => FITTED });
  protected readonly isHeld = signal(false);
  protected readonly transform = computed(() => {
    const { x, y, scale } = this.view();
    return `translate(${x}px, ${y}px) scale(${scale})`;
  });

  protected grab(event: PointerEvent): void {
    // Captured, the pointer goes on reporting here after it has left the host, so its release
    // isn't missed.
    this.host.setPointerCapture(event.pointerId);
    this.fingers.set(event.pointerId, this.pointOf(event));
    this.isHeld.set(true);
  }

  protected move(event: PointerEvent): void {
    // A mouse also moves without a pressed button.
    if (!this.fingers.has(event.pointerId)) return;
    const before = this.grip();
    this.fingers.set(event.pointerId, this.pointOf(event));
    const now = this.grip();
    // Two fingers that go from 100 to 150 pixels apart enlarge by 1.5. A single finger has no
    // span, so the factor is 1 and the content is just dragged.
    this.zoom(before.span ? now.span / before.span : 1, before, now);
  }

  protected release(event: PointerEvent): void {
    this.fingers.delete(event.pointerId);
    // With one of two fingers lifted, the other drags on.
    this.isHeld.set(this.fingers.size > 0);
  }

  protected turnWheel(event: WheelEvent): void {
    // A purely sideways turn is left to the page.
    if (!event.deltaY) return;
    event.preventDefault();
    this.zoom(event.deltaY < 0 ? WHEEL_STEP : 1 / WHEEL_STEP, this.pointOf(event));
  }

  protected toggle(event: MouseEvent): void {
    // A factor of 0 is raised to the smallest scale, 1, which fits the content again.
    this.zoom(this.view().scale > 1 ? 0 : DOUBLE_TAP_SCALE, this.pointOf(event));
  }

  private zoom(factor: number, from: Point, to = from): void {
    const box = { width: this.host.clientWidth, height: this.host.clientHeight };
    this.view.update((view) => zoomed(view, { factor, from, to }, box, this.max()));
  }

  /** The middle between the first two fingers, and their distance. */
  private grip(): Point & { span: number } {
    // A lone finger stands for both, which gives its own place and a span of 0.
    const [a, b = a] = this.fingers.values();
    return { x: (a.x + b.x) / 2, y: (a.y + b.y) / 2, span: Math.hypot(a.x - b.x, a.y - b.y) };
  }

  private pointOf({ clientX, clientY }: MouseEvent): Point {
    // Measured from the host's corner, where the view's coordinates begin.
    const { left, top } = this.host.getBoundingClientRect();
    return { x: clientX - left, y: clientY - top };
  }
}
