import { describe, expect, it } from 'vitest';
import { PageMapping, drawingMapping, pageOn } from './page-mapping';
import { ScreenMapping, type ScreenSize } from './screen-mapping';

const SCREENS: [string, ScreenSize][] = [
  ['a phone, upright or on its side', { sw: 844, sh: 390 }],
  ['a tablet', { sw: 1180, sh: 820 }],
  ['a large screen', { sw: 1920, sh: 1080 }],
];
const PAIRS = SCREENS.flatMap(([from, sender]) =>
  SCREENS.map(([to, receiver]) => [from, to, sender, receiver] as const),
);

/** The page with the margins that it keeps for the other's screen. */
function pageFor(own: ScreenSize, other: ScreenSize, zoom: number) {
  const { displacementX, displacementY } = new ScreenMapping(own, other, true);
  return pageOn(own.sw, { left: Math.max(displacementX, 0), top: Math.max(displacementY, 0) }, zoom);
}

describe.each(PAIRS)('a mark made on %s and seen on %s', (_from, _to, sender, receiver) => {
  it.each([0.5, 1, 1.3, 5])('lies on the same spot of the page at zoom %d, and is as large', (zoom) => {
    const [there, here] = [pageFor(sender, receiver, zoom), pageFor(receiver, sender, zoom)];
    const mapping = new PageMapping(receiver, sender, here, there);
    // From the upper left corner to far down a page that has to be scrolled, in parts of its width.
    for (const [x, y] of [
      [0, 0],
      [0.9, 0.1],
      [0.5, 0.7],
      [1, 1.41],
      [0.2, 3],
    ]) {
      const made = { left: there.left + x * there.width, top: there.top + y * there.width };
      const seen = mapping.place({ ...made, angle: 30, scaleX: there.width, scaleY: there.width });
      const onPage = [(seen.left - here.left) / here.width, (seen.top - here.top) / here.width];
      expect(onPage).toEqual([expect.closeTo(x, 3), expect.closeTo(y, 3)]);
      expect([seen.scaleX, seen.scaleY, seen.angle]).toEqual([
        expect.closeTo(here.width),
        expect.closeTo(here.width),
        30,
      ]);
    }
  });

  it('is where it was once the other has sent it back, so what either draws beside it stays there', () => {
    const made = { left: 300, top: 200, angle: 30, scaleX: 1, scaleY: 1 };
    const seen = drawingMapping(receiver, sender).place(made);
    const back = drawingMapping(sender, receiver).place(seen);
    const offset = Math.hypot(back.left - made.left, back.top - made.top);
    expect(offset).toBeLessThan(1);
    expect(back.scaleX).toBeCloseTo(1);
  });
});
