import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { afterEach, describe, expect, it, vi } from 'vitest';
import { DatetimeFormatPipe } from './datetime-format.pipe';
import { DefaultPicPipe } from './default-pic.pipe';
import { KeyFilterPipe } from './key-filter.pipe';
import { RelativeTimePipe } from './relative-time.pipe';

describe('datetimeFormat', () => {
  it.each([
    ['2025-01-09 23:59:59', 'yyyy.MM.dd', '2025.01.09'],
    ['2025-01-09 00:00:00', '', '2025-01-09'],
    [null, '', ''],
    ['never', '', ''],
  ])('%j in %j reads %j', (value, pattern, text) => {
    expect(new DatetimeFormatPipe().transform(value, pattern)).toBe(text);
  });
});

describe('relativeTime', () => {
  afterEach(() => vi.useRealTimers());

  it.each([
    ['2025-06-15 11:59:01', '刚刚'],
    ['2025-06-15 12:00:20', '刚刚'],
    ['2025-06-15 11:00:01', '59分钟前'],
    ['2025-06-15 11:00:00', '1小时前'],
    ['2025-06-17 13:00:00', '2天后'],
    ['2024-06-18 12:00:00', '11个月前'],
    ['2023-01-01 00:00:00', '2年前'],
    [0, ''],
    ['never', ''],
  ])('%j reads %j', (value, text) => {
    vi.useFakeTimers({ now: new Date(2025, 5, 15, 12) });
    expect(TestBed.runInInjectionContext(() => new RelativeTimePipe()).transform(value)).toBe(text);
  });

  it('grows on a screen that nobody touches', async () => {
    @Component({ imports: [RelativeTimePipe], template: `{{ time | relativeTime }}` })
    class List {
      protected readonly time = Date.now();
    }
    vi.useFakeTimers();
    const { nativeElement } = TestBed.createComponent(List);
    const ages: string[] = [];
    for (const seconds of [1, 180, 86_400]) {
      await vi.advanceTimersByTimeAsync(seconds * 1000);
      ages.push(nativeElement.textContent);
    }
    expect(ages).toEqual(['刚刚', '3分钟前', '1天前']);
  });
});

describe('defaultPic', () => {
  it.each([
    ['a.png', 'zx200', 'a.png-zx200'],
    ['a.png', 'own.svg', 'a.png'],
    ['', 'own.svg', 'own.svg'],
    ['', 'zx200', '/assets/img/thumbnail.svg'],
    [null, undefined, '/assets/img/thumbnail.svg'],
  ])('%j with %j gives %j', (address, argument, shown) => {
    expect(new DefaultPicPipe().transform(address, argument)).toBe(shown);
  });
});

describe('keyFilter', () => {
  const rows = [{ title: 'xabcx' }, { title: '充值', description: 'ABC' }, { title: null }];

  it.each([
    ['title', 'ABC', [0]],
    ['title|description', 'aBc', [0, 1]],
    ['title|description', 'null', []],
    ['title', '', [0, 1, 2]],
  ])('over %s with %j keeps %j', (fields, search, kept) => {
    expect(new KeyFilterPipe().transform(rows, fields, search)).toEqual(kept.map((index) => rows[index]));
  });
});
