import type { Place } from './board-fields';

/** A screen as if it lay on its side: `sw` is the long side, `sh` the short one. */
export interface ScreenSize {
  sw: number;
  sh: number;
}

/** The sender's screen, or none when nothing can be mapped from what it names. */
export function screenIn({ sw, sh }: { sw?: unknown; sh?: unknown }): ScreenSize | undefined {
  const isSide = (side: unknown): side is number => Number.isFinite(side) && (side as number) >= 1;
  return isSide(sw) && isSide(sh) ? { sw, sh } : undefined;
}

/** So long a way that cutting its ends to two decimals doesn't change it. */
const LONG_WAY = 1e6;

/** Cut, not rounded. */
export function toDecimal2(value: number): number {
  return Math.floor(value * 100) / 100;
}

/**
 * Turns another screen's pixels into this one's. With displacement the centres of both screens meet, and the scale is
 * the mean of what would fit their widths and their heights. Without it the top left corners and the widths meet.
 */
export class ScreenMapping {
  /** A quarter of what a letterbox leaves free, not half: only so do both axes scale alike. */
  readonly displacementX: number;
  readonly displacementY: number;

  constructor(
    private readonly own: ScreenSize,
    private readonly sender: ScreenSize,
    private readonly calcDisplacement: boolean,
  ) {
    this.displacementX = Math.floor((own.sw - (sender.sw * own.sh) / sender.sh) / 4);
    this.displacementY = Math.floor((own.sh - (sender.sh * own.sw) / sender.sw) / 4);
  }

  translationX(x: number): number {
    const { own, sender, displacementX } = this;
    if (!this.calcDisplacement) return toDecimal2((x / sender.sw) * own.sw);
    return toDecimal2(((own.sw - 2 * displacementX) * x) / sender.sw + displacementX);
  }

  translationY(y: number): number {
    const { own, sender, displacementY } = this;
    if (!this.calcDisplacement) return toDecimal2((y * own.sw) / sender.sw);
    return toDecimal2((y / sender.sh) * (own.sh - 2 * displacementY) + displacementY);
  }

  /** One factor for both axes, so that shapes keep their proportions. */
  translationScale(scale: number): number {
    return (scale * (this.own.sw - (this.calcDisplacement ? 2 * this.displacementX : 0))) / this.sender.sw;
  }

  place({ left, top, angle, scaleX, scaleY }: Place): Place {
    return {
      left: this.translationX(left),
      top: this.translationY(top),
      angle,
      scaleX: this.translationScale(scaleX),
      scaleY: this.translationScale(scaleY),
    };
  }

  /** Where on the sender's screen the thing lies that lies here on this one. */
  placeBack({ left, top, angle, scaleX, scaleY }: Place): Place {
    const [x, y, scale] = [this.translationX(0), this.translationY(0), this.translationScale(1)];
    return {
      left: ((left - x) / (this.translationX(LONG_WAY) - x)) * LONG_WAY,
      top: ((top - y) / (this.translationY(LONG_WAY) - y)) * LONG_WAY,
      angle,
      scaleX: scaleX / scale,
      scaleY: scaleY / scale,
    };
  }
}
