import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { ShownGoods } from '@/records/goods-display';
import { Waterfall } from './waterfall';

/** Height over width. The cover of "s" arrives after five seconds, and "n" has none. */
const COVERS: Record<string, number | undefined> = { T: 3, a: 0.2, b: 0.8, c: 0.8, d: 0.8, s: 1.3, n: undefined };

function createWaterfall() {
  const waterfall = new Waterfall(
    ({ id }) => new Promise((resolve) => setTimeout(resolve, id === 's' ? 5000 : 10, COVERS[id])),
  );
  return {
    show: (ids: string) => void waterfall.show([...ids].map((id) => ({ id, title: id }) as ShownGoods)),
    widen: (count: number) => waterfall.setColumnCount(count),
    layout: () => waterfall.columns().map((cards) => cards.map(({ goods }) => goods.id).join('')),
    heights: () => waterfall.columns().flatMap((cards) => cards.map(({ coverHeight }) => coverHeight)),
  };
}

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it.each([
  ['each card goes to the shorter column', ['Tabc'], ['Tc', 'ab']],
  ['a further page goes below', ['Ta', 'Tabcd'], ['Tc', 'abd']],
  ['a deleted card moves none to the other column', ['Tabc', 'abc'], ['c', 'ab']],
  ['the gap of a deleted card is filled by the next page', ['Tabc', 'abc', 'abcd'], ['cd', 'ab']],
  ['a new first goods stands at the top', ['abc', 'Tabc'], ['Tc', 'ab']],
])('%s', async (_, lists, expected) => {
  const { show, layout } = createWaterfall();
  for (const ids of lists) {
    show(ids);
    await vi.runAllTimersAsync();
  }
  expect(layout()).toEqual(expected);
});

it('keeps covers between 3:4 and 4:3, and a missing or late one square for good', async () => {
  const { show, layout, heights } = createWaterfall();
  show('Tasn');
  await vi.advanceTimersByTimeAsync(100);
  expect(layout()).toEqual(['T', 'a']);
  await vi.advanceTimersByTimeAsync(2000);
  expect(layout()).toEqual(['Tn', 'as']);
  await vi.runAllTimersAsync();
  expect(heights()).toEqual([4 / 3, 1, 3 / 4, 1]);
});

it('deals all cards out anew when more columns fit', async () => {
  const { show, layout, widen } = createWaterfall();
  show('Tabc');
  await vi.runAllTimersAsync();
  widen(3);
  show('Tabcd');
  await vi.runAllTimersAsync();
  expect(layout()).toEqual(['T', 'ac', 'bd']);
});

it('never shows a card of a list that was replaced while its cover was on its way', async () => {
  const { show, layout } = createWaterfall();
  show('sa');
  show('b');
  await vi.runAllTimersAsync();
  expect(layout()).toEqual(['b', '']);
});
