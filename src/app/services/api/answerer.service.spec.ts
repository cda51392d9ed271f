/*
 * Expects the good rate as a whole percentage: 1 good of 8 is 12.5, so 13.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { setUpApp } from '../../../testing/app-test-bed';
import { AnswererService } from './answerer.service';

it.each([
  [{ goodjobs: 1, badjobs: 7 }, 13],
  [{ goodjobs: 2 }, 100],
  [{ badjobs: 4 }, 0],
  [{}, NaN],
])('the good rate of %o is %d', (row, rate) => {
  // `toBe` compares like `Object.is`, so NaN matches NaN.
  setUpApp();
  expect(TestBed.inject(AnswererService).calcGoodRate(row)).toBe(rate);
});
