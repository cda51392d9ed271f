import { computed, signal } from '@angular/core';
import type { ShownGoods } from '@/records/goods-display';

// Heights are counted in widths of a column.
const FLATTEST_COVER = 3 / 4;
const TALLEST_COVER = 4 / 3;
const BELOW_COVER = 0.44;
const SECOND_TITLE_LINE = 0.12;
const CHARACTERS_IN_A_LINE = 10;

/** How long a card waits for the shape of its cover. Then it is shown square, and stays so. */
const PATIENCE_MS = 1200;

export interface PlacedGoods {
  goods: ShownGoods;
  column: number;
  coverHeight: number;
}

/** Answers a cover's height over its width, or nothing when it has no picture. */
export type MeasureCover = (goods: ShownGoods) => Promise<number | undefined>;

const heightOf = ({ goods, coverHeight }: PlacedGoods) =>
  coverHeight + BELOW_COVER + (goods.title.length > CHARACTERS_IN_A_LINE ? SECOND_TITLE_LINE : 0);

/** Deals goods out to columns. No record knows its cover's shape, so a card waits for it, and never moves later. */
export class Waterfall {
  private readonly placed = signal<readonly PlacedGoods[]>([]);
  private readonly columnCount = signal(2);
  private latest = 0;

  readonly count = computed(() => this.placed().length);
  readonly columns = computed(() =>
    Array.from({ length: this.columnCount() }, (_, at) => this.placed().filter(({ column }) => column === at)),
  );

  constructor(private readonly measure: MeasureCover) {}

  /** Cards that lead the list as before stay where they are. Another list is laid out anew. */
  async show(list: readonly ShownGoods[]): Promise<void> {
    const turn = ++this.latest;
    const ids = new Set(list.map(({ id }) => id));
    const left = this.placed().filter(({ goods }) => ids.has(goods.id));
    const stillLead = left.every(({ goods }, at) => goods.id === list[at].id && goods.logo === list[at].logo);
    this.placed.set(stillLead ? left.map((card, at) => ({ ...card, goods: list[at] })) : []);

    const coming = list.slice(this.count()).map((goods) => ({ goods, shape: this.measure(goods) }));
    const timeUp = new Promise<undefined>((resolve) => setTimeout(resolve, PATIENCE_MS));
    for (const { goods, shape } of coming) {
      const ratio = await Promise.race([shape, timeUp]);
      if (turn !== this.latest) return;
      this.place(goods, Math.min(Math.max(ratio || 1, FLATTEST_COVER), TALLEST_COVER));
    }
  }

  /** Only another width of the window moves cards that are shown. */
  setColumnCount(count: number): void {
    if (count === this.columnCount()) return;
    const cards = this.placed();
    this.columnCount.set(count);
    this.placed.set([]);
    cards.forEach(({ goods, coverHeight }) => this.place(goods, coverHeight));
  }

  private place(goods: ShownGoods, coverHeight: number): void {
    const heights = this.columns().map((cards) => cards.reduce((sum, card) => sum + heightOf(card), 0));
    const column = heights.indexOf(Math.min(...heights));
    this.placed.update((cards) => [...cards, { goods, coverHeight, column }]);
  }
}
