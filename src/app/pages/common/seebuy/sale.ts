import { inject, signal } from '@angular/core';
import type { GoodsInfo } from '@/records/goods';
import { GoodsService } from '@/services/api/goods.service';
import { QuestionsService } from '@/services/api/questions.service';
import type { Room } from '../room/room';

/** Followed by the buyer's id, it names the room of a direct call. Every other room is named by a question's id. */
const CALLED_ROOM = 'B';

/** What the purchase room adds to an entry: the goods that it is about, who buys it, and the cart. */
export class Sale {
  private readonly goodsService = inject(GoodsService);
  private readonly questions = inject(QuestionsService);

  readonly isSeller: boolean;
  readonly goods = signal<GoodsInfo | undefined>(undefined);
  /** Only the seller's side looks it up. */
  readonly buyer = signal<string | undefined>(undefined);
  readonly showBuy = signal(false);

  constructor(private readonly room: Room) {
    this.isSeller = room.initiator === '1';
    room.onLeave(() => this.showBuy.set(false));
    this.loadWhatIsMissing();
  }

  showBuyBox(): void {
    if (this.room.hasLeft) return;
    this.showBuy.set(true);
    // A read that failed on entering must not cost the sale.
    this.loadWhatIsMissing();
  }

  private loadWhatIsMissing(): void {
    const { type, key, roomId } = this.room.query;
    if (type === 'buy' && key && !this.goods())
      this.room.read(this.goodsService.getInfo(key), (goods) => this.goods.update((known) => known ?? goods));
    if (!this.isSeller || !roomId || this.buyer()) return;
    if (roomId.startsWith(CALLED_ROOM)) this.buyer.set(roomId.slice(CALLED_ROOM.length));
    else this.room.read(this.questions.loadQuestionInfo(roomId), ({ askerId }) => this.buyer.set(askerId));
  }
}
