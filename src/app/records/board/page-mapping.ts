import { numbersIn, type Place } from './board-fields';
import { ScreenMapping, toDecimal2, type ScreenSize } from './screen-mapping';

/** Where a document's page lies on the sheet that carries the drawing. */
export interface PageFrame {
  left: number;
  top: number;
  width: number;
}

/** The page of a document on a screen this wide, with margins at both sides. A smaller one stands in their middle. */
export function pageOn(screenWidth: number, margins: { left: number; top: number }, zoom: number): PageFrame {
  const room = screenWidth - 2 * margins.left;
  const width = room * zoom;
  return { left: margins.left + Math.max(0, room - width) / 2, top: margins.top, width };
}

export function pageIn(sent: unknown): PageFrame | undefined {
  const { left, top, width } = numbersIn(sent, 'left', 'top', 'width');
  return left === undefined || top === undefined || !width || width < 1 ? undefined : { left, top, width };
}

/** Where a thing lies whose page has gone from one frame to the other. Cut, it would creep off its word zoom by zoom. */
export function carriedAlong({ left, top, angle, scaleX, scaleY }: Place, from: PageFrame, to: PageFrame): Place {
  const growth = to.width / from.width;
  return {
    left: to.left + (left - from.left) * growth,
    top: to.top + (top - from.top) * growth,
    angle,
    scaleX: scaleX * growth,
    scaleY: scaleY * growth,
  };
}

/** Places what was drawn on a document: on every screen it lies on the same spot of the page. */
export class PageMapping extends ScreenMapping {
  constructor(
    own: ScreenSize,
    sender: ScreenSize,
    private readonly ownPage: PageFrame,
    private readonly senderPage: PageFrame,
  ) {
    super(own, sender, true);
  }

  override translationX(x: number): number {
    return toDecimal2(this.translationScale(x - this.senderPage.left) + this.ownPage.left);
  }

  override translationY(y: number): number {
    return toDecimal2(this.translationScale(y - this.senderPage.top) + this.ownPage.top);
  }

  override translationScale(scale: number): number {
    return (scale * this.ownPage.width) / this.senderPage.width;
  }
}

/**
 * Places what two members draw side by side without a document. The larger screen has the smaller one in its middle, like
 * a page. The smaller goes the same way back, for its own mean of both ratios would take a line off the word above it.
 */
export function drawingMapping(own: ScreenSize, sender: ScreenSize): ScreenMapping {
  if (own.sw * own.sh >= sender.sw * sender.sh) return new ScreenMapping(own, sender, true);
  const { displacementX: left, displacementY: top } = new ScreenMapping(sender, own, true);
  return new PageMapping(own, sender, { left: 0, top: 0, width: own.sw }, { left, top, width: sender.sw - 2 * left });
}
