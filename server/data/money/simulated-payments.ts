import { SIMULATED_PAYMENT_PATH, type PayChannel } from '@/records/finance';
import { isDeveloper, type Headers } from '../../frame/client';
import { refuse } from '../../frame/operation';
import { settings } from '../../frame/settings';
import { requirePayable } from './payments';
import { trades, type Trade } from './trades';

/** Whoever reaches the simulated payment can make money out of nothing, so others do only when a setting says so. */
export function simulatesPayments(url: string, headers: Headers): boolean {
  return settings.simulatedPayments || isDeveloper(url, headers);
}

/** Stands in for handing an order to Alipay or WeChat: answers the address at which it can be paid. */
export function simulatedPaymentUrl(trade: Readonly<Trade>, channel: PayChannel, origin: string): string {
  // Who has lied about the host gets an address at which nothing answers.
  if (!simulatesPayments(origin, {})) refuse('本地服务未开启模拟支付');
  requirePayable(trade);
  trades.update(trade.id, { channel });
  return origin + SIMULATED_PAYMENT_PATH + trade.key;
}
