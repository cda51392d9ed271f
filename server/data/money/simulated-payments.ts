import { SIMULATED_PAYMENT_PATH, type PayChannel } from '@/records/finance';
import { refuse } from '../../frame/operation';
import { isDeveloperAddress, settings } from '../../frame/settings';
import { requirePayable } from './payments';
import { trades, type Trade } from './trades';

/** Whoever reaches the simulated payment can make money out of nothing, so others do only when a setting says so. */
export function simulatesPayments(url: string, passedOnFrom?: string): boolean {
  return settings.simulatedPayments || (!passedOnFrom && isDeveloperAddress(url));
}

/** Stands in for handing an order to Alipay or WeChat: answers the address at which it can be paid. */
export function simulatedPaymentUrl(trade: Readonly<Trade>, channel: PayChannel, origin: string): string {
  if (!simulatesPayments(origin)) refuse('本地服务未开启模拟支付');
  requirePayable(trade);
  trades.update(trade.id, { channel });
  return origin + SIMULATED_PAYMENT_PATH + trade.key;
}
