import { expect, it } from 'vitest';
import { fittedSize } from './fitting';

const size = (text: string) => {
  const [width, height] = text.split('×').map(Number);
  return { width, height };
};

it.each([
  ['4000×3000', '1920×1920', '1920×1440'],
  ['3000×4000', '1920×1920', '1440×1920'],
  ['3000×2001', '1920×1920', '1920×1281'],
  ['1000×800', '1920×1920', '1000×800'],
  ['9000×1', '1920×1920', '1920×1'],
  ['4000×3000', '1920×1200', '1600×1200'],
  ['3000×4000', '1920×1200', '1200×1600'],
])('%s within %s becomes %s', (picture, box, fitted) => {
  expect(fittedSize(size(picture), size(box))).toEqual(size(fitted));
});
