/*
 * Checks the zoom arithmetic without a component, in a box of 400 by 800.
 */
import { expect, it } from 'vitest';
import { FITTED, zoomed, type View } from './zoom';

const BOX = { width: 400, height: 800 };
const FINGER = { x: 100, y: 200 };
/**
 * The fitted view doubled at the finger: 100 - 100 * 2 = -100 across, and 200 - 200 * 2 = -200
 * down.
 */
const DOUBLED = { x: -100, y: -200, scale: 2 };

it.each<[string, View, number, typeof FINGER, View]>([
  ['keeps the spot under the finger while it grows', FITTED, 2, FINGER, DOUBLED],
  ['stops growing at the largest scale', DOUBLED, 10, FINGER, { x: -400, y: -800, scale: 5 }],
  ['follows a drag', DOUBLED, 1, { x: 130, y: 150 }, { x: -70, y: -250, scale: 2 }],
  ['is not dragged off its box', DOUBLED, 1, { x: 900, y: -900 }, { x: 0, y: -800, scale: 2 }],
  ['shrinks no further than to fit', DOUBLED, 0.1, FINGER, FITTED],
])('the content %s', (_, view, factor, to, expected) => {
  expect(zoomed(view, { factor, from: FINGER, to }, BOX, 5)).toEqual(expected);
});
