import { describe, expect, it } from 'vitest';
import { ScreenMapping, screenIn } from './screen-mapping';

describe('ScreenMapping', () => {
  const mapping = (calcDisplacement: boolean) =>
    new ScreenMapping({ sw: 2000, sh: 1200 }, { sw: 1920, sh: 1080 }, calcDisplacement);

  it.each([
    [true, [0, 0], [-34, 18], 1.0770833333333334],
    [true, [960, 540], [1000, 600], 1.0770833333333334],
    [true, [100, 100], [73.7, 125.77], 1.0770833333333334],
    [true, [10, 10], [-23.23, 28.77], 1.0770833333333334],
    [false, [960, 540], [1000, 562.5], 1.0416666666666667],
    [false, [100, 100], [104.16, 104.16], 1.0416666666666667],
  ])('with displacement %s takes %j to %j', (calcDisplacement, [x, y], [left, top], scale) => {
    const place = mapping(calcDisplacement).place({ left: x, top: y, angle: 30, scaleX: 1, scaleY: 1 });
    expect(place).toEqual({ left, top, angle: 30, scaleX: scale, scaleY: scale });
  });

  it.each([{}, { sw: 0, sh: 390 }, { sw: 844, sh: -1 }, { sw: '844', sh: 390 }, { sw: 844, sh: null }])(
    'finds no screen in %j',
    (sent) => expect(screenIn(sent)).toBeUndefined(),
  );
});
