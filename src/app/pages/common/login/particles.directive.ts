import { Directive, ElementRef, afterRenderEffect, inject, input } from '@angular/core';

const POINTS = 60;
/** The drift is slow, so half the usual frames look the same and spare the battery. */
const FRAME_MS = 30;
const LONGEST_STEP_MS = 100;
/** How far beyond the edges points travel, as a share of the canvas, so that no line snaps in view. */
const MARGIN = 0.05;
const SPAN = 1 + 2 * MARGIN;
/** Steps of this size spread the points evenly, where chance alone would leave clumps and holes. */
const GOLDEN_STEP = 0.618 * SPAN;

const between = (least: number, most: number) => least + Math.random() * (most - least);
const wrap = (share: number) => ((share + MARGIN + SPAN) % SPAN) - MARGIN;

/** Draws faint points that drift upward and join when they come close, in the canvas's text colour. */
@Directive({ selector: 'canvas[appParticles]', host: { 'aria-hidden': 'true' } })
export class ParticlesDirective {
  private readonly canvas = inject<ElementRef<HTMLCanvasElement>>(ElementRef).nativeElement;
  /** Places are shares of the canvas, speeds shares a second. */
  private readonly points = Array.from({ length: POINTS }, (_, index) => ({
    x: wrap(index * GOLDEN_STEP + between(0, 0.15)),
    y: wrap(((index + Math.random()) / POINTS) * SPAN),
    speedX: between(-0.004, 0.004),
    speedY: between(-0.02, -0.006),
    radius: between(1.2, 2.4),
    opacity: between(0.25, 0.55),
  }));
  private width = 0;
  private height = 0;
  private frame = 0;

  readonly running = input.required<boolean>();

  constructor() {
    afterRenderEffect((onCleanup) => {
      if (!this.running()) return;
      const sizes = new ResizeObserver(([{ contentRect }]) => this.fit(contentRect));
      sizes.observe(this.canvas);
      if (!matchMedia('(prefers-reduced-motion: reduce)').matches) this.drift(performance.now());
      onCleanup(() => {
        sizes.disconnect();
        cancelAnimationFrame(this.frame);
      });
    });
  }

  private fit({ width, height }: DOMRectReadOnly): void {
    const density = Math.min(devicePixelRatio, 2);
    const { color } = getComputedStyle(this.canvas);
    this.width = width;
    this.height = height;
    this.canvas.width = width * density;
    this.canvas.height = height * density;
    const pen = this.canvas.getContext('2d');
    if (!pen) return;
    pen.scale(density, density);
    pen.fillStyle = pen.strokeStyle = color;
    this.draw();
  }

  private drift(drawnAt: number): void {
    this.frame = requestAnimationFrame((now) => {
      if (now - drawnAt < FRAME_MS) return this.drift(drawnAt);
      const seconds = Math.min(now - drawnAt, LONGEST_STEP_MS) / 1000;
      for (const point of this.points) {
        point.x = wrap(point.x + point.speedX * seconds);
        point.y = wrap(point.y + point.speedY * seconds);
      }
      this.draw();
      this.drift(now);
    });
  }

  private draw(): void {
    const { width, height } = this;
    const pen = this.canvas.getContext('2d');
    if (!pen || !width) return;
    // Grows with the canvas, so that a tablet shows as many lines as a phone.
    const reach = Math.sqrt(width * height) / 5;
    const places = this.points.map((point) => ({ ...point, x: point.x * width, y: point.y * height }));
    pen.clearRect(0, 0, width, height);
    places.forEach(({ x, y, radius, opacity }, index) => {
      pen.globalAlpha = opacity;
      pen.beginPath();
      pen.arc(x, y, radius, 0, 2 * Math.PI);
      pen.fill();
      for (const other of places.slice(0, index)) {
        const closeness = 1 - Math.hypot(other.x - x, other.y - y) / reach;
        if (closeness <= 0) continue;
        pen.globalAlpha = closeness / 3;
        pen.beginPath();
        pen.moveTo(x, y);
        pen.lineTo(other.x, other.y);
        pen.stroke();
      }
    });
  }
}
