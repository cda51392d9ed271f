import { computed, inject, signal, type Signal } from '@angular/core';
import type { GoodsInfo } from '@/records/goods';
import { GoodsService } from '@/services/api/goods.service';
import { QuestionsService } from '@/services/api/questions.service';
import type { Room } from '../room/room';

/** Followed by the buyer's id, it names the room of a direct call. Every other room is named by a question's id. */
const CALLED_ROOM = 'B';

/** What the purchase room adds to an entry: the goods that it is about, who buys it, and the cart. */
export class Sale {
  readonly isSeller: boolean;
  readonly goods: Signal<GoodsInfo | undefined>;
  /** Only the seller's side looks it up. */
  readonly buyer: Signal<string | undefined>;
  readonly showBuy = signal(false);

  constructor(private readonly room: Room) {
    const [goods, questions] = [inject(GoodsService), inject(QuestionsService)];
    const { type, key, roomId = '' } = room.query;
    const isCalled = roomId.startsWith(CALLED_ROOM);
    this.isSeller = room.initiator === '1';
    this.goods = room.record(() => (type === 'buy' && key ? goods.getInfo(key) : undefined)).value;
    const question = room.record(() =>
      this.isSeller && roomId && !isCalled ? questions.loadQuestionInfo(roomId) : undefined,
    );
    this.buyer = computed(() => (isCalled ? roomId.slice(CALLED_ROOM.length) : question.value()?.askerId));
    room.onLeave(() => this.showBuy.set(false));
  }

  showBuyBox(): void {
    if (!this.room.hasLeft) this.showBuy.set(true);
  }
}
