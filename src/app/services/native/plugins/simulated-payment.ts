import { Injectable, inject } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { isOk, type ApiResponse, type Data } from '@/records/api-response';
import { SIMULATED_PAYMENT_PATH, moneyText, type SimulatedOrder } from '@/records/finance';
import { GlobalData } from '@/services/core/global-data';
import { Overlays } from '@/services/core/overlays';

const TIMEOUT_MS = 8000;
const UNREACHABLE = { code: 0, msg: '无法连接模拟支付' };

/** Whether this is the address of a simulated payment at the app's own server. */
export function isSimulatedPayment(url: string): boolean {
  const start = new URL(GlobalData.openApiUrl, location.href).origin + SIMULATED_PAYMENT_PATH;
  return url.startsWith(start) && /^[\w-]+$/.test(url.slice(start.length));
}

/** Stands in for Alipay and WeChat outside the shell. Like them, it proves nothing: the payment check does. */
@Injectable({ providedIn: 'root' })
export class SimulatedPayment {
  private readonly overlays = inject(Overlays);

  takes(url: string): boolean {
    return !Capacitor.isNativePlatform() && isSimulatedPayment(url);
  }

  /** Settles when the user has paid or given up. */
  async pay(url: string): Promise<void> {
    const order = await send('GET', url);
    if (!isOk(order)) return this.overlays.showToast(order.msg);
    const message = `本地演示，不会扣款\n单号 ${order.data.tradeNumber}\n金额 ￥${moneyText(order.data.amount)}`;
    if (!(await this.overlays.confirm('模拟支付', message, '模拟付款', '放弃'))) return;
    const payment = await send('POST', url);
    if (!isOk(payment)) this.overlays.showToast(payment.msg);
  }
}

async function send(method: string, url: string): Promise<ApiResponse<Data<SimulatedOrder>>> {
  try {
    const signal = AbortSignal.timeout(TIMEOUT_MS);
    return await (await fetch(url, { method, signal, headers: { accept: 'application/json' } })).json();
  } catch {
    return UNREACHABLE;
  }
}
