/*
 * Checks when `ListEndComponent` announces a list that stays in "loading": at once without rows,
 * but beside existing rows only after 300 ms, so 200 is silent and 400 is not.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { afterEach, expect, it, vi } from 'vitest';
import { ListEndComponent } from './list-end.component';

afterEach(() => void vi.useRealTimers());

it.each([
  ['the first page at once', [], 0, true],
  ['no further page that comes soon', ['a'], 200, false],
  ['a further page that takes its time', ['a'], 400, true],
])('announces %s', async (_, rows, waited, isAnnounced) => {
  // Must come before rendering, since the component starts its timer in an effect.
  vi.useFakeTimers();
  const list = {
    rows: signal(rows),
    state: signal('loading'),
    failure: signal(''),
    complete: signal(false),
    more: vi.fn(),
  };
  const fixture = TestBed.createComponent(ListEndComponent);
  fixture.componentRef.setInput('list', list);
  fixture.detectChanges();
  await vi.advanceTimersByTimeAsync(waited);
  fixture.detectChanges();
  expect(fixture.nativeElement.textContent.includes('奋力加载中...')).toBe(isAnnounced);
});
