import { describe, expect, it } from 'vitest';
import { boundsOf, readStroke, strokeThrough } from './stroke';

describe('strokes', () => {
  const stroke = strokeThrough(
    [
      { x: 10, y: 20 },
      { x: 50, y: 80 },
    ],
    '#FF0000',
    2,
  );

  it('bounds a curve by where it turns, not by its control point', () => {
    expect(
      boundsOf([
        ['M', 0, 0],
        ['Q', 50, 100, 100, 0],
      ]),
    ).toEqual({ left: 0, top: 0, width: 100, height: 50 });
  });

  it('takes from outside only the plain path', () => {
    const fetching = { type: 'pattern', source: 'https://example.com/spy.png' };
    const sent = { ...stroke, fill: fetching, stroke: fetching, clipPath: { type: 'Image' }, scaleX: 'wide' };
    expect(readStroke(sent)).toEqual({ ...stroke, left: 9, top: 19, stroke: '#000000' });
  });

  it.each([
    ['nothing', null],
    ['another kind', { ...stroke, type: 'Image', src: 'https://example.com/spy.png' }],
    ['no segments', { ...stroke, path: [] }],
    ['a text as path', { ...stroke, path: 'M 0 0 L 9 9' }],
    ['a point that is no number', { ...stroke, path: [['M', 0, null]] }],
    ['a segment that is too short', { ...stroke, path: [['Q', 1, 2]] }],
  ])('refuses %s', (_, sent) => expect(readStroke(sent)).toBeUndefined());
});
