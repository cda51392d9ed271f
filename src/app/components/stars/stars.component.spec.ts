/*
 * Checks how many stars light up for missing, non-numeric, negative, fractional, textual and too
 * large ratings: a fraction rounds up, and five is the most.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { StarsComponent } from './stars.component';

it.each([
  [undefined, 0],
  ['很好', 0],
  [-1, 0],
  [0, 0],
  [0.5, 1],
  ['3', 3],
  [4.01, 5],
  [7, 5],
])('a rating of %s lights %i stars', (value, lit) => {
  const stars = TestBed.createComponent(StarsComponent);
  stars.componentRef.setInput('value', value);
  stars.detectChanges();
  expect(stars.nativeElement.querySelectorAll('.lit')).toHaveLength(lit);
});
