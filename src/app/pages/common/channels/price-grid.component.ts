/*
 * Lays out one label's prices by two units and three levels, and hands each edit back to the
 * parent through the two-way `row`.
 */
import { Component, booleanAttribute, input, model } from '@angular/core';
import { TextModelDirective } from '@/shared/text-model.directive';
import type { PriceRow, PriceTexts } from './price-rows';

/** The six prices of one label, to read or to edit. */
@Component({
  selector: 'app-price-grid',
  imports: [TextModelDirective],
  host: { class: 'card' },
  templateUrl: './price-grid.component.html',
  styleUrl: './price-grid.component.scss',
})
export class PriceGridComponent {
  readonly row = model.required<PriceRow>();
  readonly editable = input(false, { transform: booleanAttribute });

  protected readonly units = [
    { key: 'piece', text: '每  次', name: '每次' },
    { key: 'time', text: '每分钟', name: '每分钟' },
  ] as const;
  protected readonly levels = [
    { key: 'L1', text: '初级' },
    { key: 'L2', text: '中级' },
    { key: 'L3', text: '高级' },
  ] as const;

  /**
   * Copies the row and the prices of the unit instead of changing them in place, so the parent
   * receives a new object. Typing "5" for `time` and `L2` leaves `piece`, `L1` and `L3` untouched.
   */
  protected setPrice(unit: 'piece' | 'time', level: keyof PriceTexts, text: string): void {
    this.row.update((row) => ({ ...row, [unit]: { ...row[unit], [level]: text } }));
  }
}
