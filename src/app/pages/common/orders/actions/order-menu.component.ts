import { Component, booleanAttribute, computed, input } from '@angular/core';
import type { MallOrder } from '@/records/mall';
import { DELETION, actionsOf, type OrderAction, type Side } from './order-actions';
import type { OrderDesk } from './order-desk';

/** The buttons that an order offers its buyer or its seller. */
@Component({
  selector: 'app-order-menu',
  template: `
    @if (!inList() || side() === 'bought') {
      <button type="button" class="more" aria-haspopup="dialog" (click)="offer($event, [deletion])">更多</button>
    }
    @for (action of ungrouped(); track action) {
      <button type="button" class="tag" [class.plain]="!action.highlighted" (click)="desk().start(action, order())">
        {{ action.label }}
      </button>
    }
    @if (grouped().length) {
      <button type="button" class="tag plain" aria-haspopup="dialog" (click)="offer($event, grouped())">
        {{ grouped()[0].group }}
      </button>
    }
  `,
  styles: `
    :host {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      justify-content: flex-end;
      gap: 0 var(--velko-space-2);
    }

    .more {
      min-width: var(--velko-touch);
      height: var(--velko-touch);
      margin-right: auto;
      padding: 0;
      color: var(--velko-text-3);
      font: var(--velko-font-sub);
      text-align: start;
    }

    .tag {
      margin-block: 7px;
    }

    .plain {
      border-color: var(--velko-line-control);
      color: var(--velko-text-2);
      font-weight: 400;
    }
  `,
})
export class OrderMenuComponent {
  readonly desk = input.required<OrderDesk>();
  readonly order = input.required<MallOrder>();
  readonly side = input.required<Side>();
  /** A list gathers the seller's two answers to a case under one button, and lets only the buyer delete. */
  readonly inList = input(false, { transform: booleanAttribute });

  private readonly actions = computed(() => actionsOf(this.order(), this.side()));
  protected readonly grouped = computed(() => this.actions().filter(({ group }) => group && this.inList()));
  protected readonly ungrouped = computed(() => this.actions().filter((action) => !this.grouped().includes(action)));

  protected readonly deletion = DELETION;

  protected offer(event: Event, actions: OrderAction[]): void {
    this.desk().choice.set({ event, actions, order: this.order() });
  }
}
