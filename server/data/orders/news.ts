import type { PushMessage } from '@/records/push-messages';
import { inform } from '../notices';
import { PATIENCE_DAYS, type Order } from './orders';

const SENDER = '订单售后';
/** Tablets have no list of orders. */
const SOLD_PLACE = '订单在手机“我的”右上角购物车的“我卖”中';

export function informBuyer({ customerId, title }: Order, event: string, text: string): void {
  inform(customerId, SENDER, `${event}：${title}`, text);
}

export function informOwner({ ownerId, title }: Order, event: string, text: string, news?: PushMessage): void {
  inform(ownerId, SENDER, `${event}：${title}`, text, news);
}

/** Tells the owner for which step the order waits, until when, and where he finds it. */
export function urgeOwner(order: Order, event: string, step: string, news?: PushMessage): void {
  const text = `请在${PATIENCE_DAYS}天内${step}，逾期货款将自动退回买家。${SOLD_PLACE}。`;
  informOwner(order, event, text, news);
}
