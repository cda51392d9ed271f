import { computed, inject, signal, type Signal } from '@angular/core';
import type { GoodsInfo } from '@/records/goods';
import { readRoomName } from '@/records/room-name';
import { GoodsService } from '@/services/api/goods.service';
import { QuestionsService } from '@/services/api/questions.service';
import type { Room } from '../room/room';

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
    const { kind, id } = readRoomName(roomId);
    const isCalled = kind === 'caller';
    this.isSeller = room.initiator === '1';
    this.goods = room.record(() => (type === 'buy' && key ? goods.getInfo(key) : undefined)).value;
    const question = room.record(() => (this.isSeller && id && !isCalled ? questions.loadQuestionInfo(id) : undefined));
    this.buyer = computed(() => (isCalled ? id : question.value()?.askerId));
    room.onLeave(() => this.showBuy.set(false));
  }

  showBuyBox(): void {
    if (!this.room.hasLeft) this.showBuy.set(true);
  }
}
