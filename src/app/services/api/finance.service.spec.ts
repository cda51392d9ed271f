/*
 * Follows a payment from the server's order to the payment app, with the network faked and the
 * native plugins spied on. Both ways share the path: the order is requested, a refusal goes
 * straight back, and a good order is handed to WeChat, Alipay or the simulated payment. They
 * differ in the result, as WeChat answers at once while Alipay's own answer is awaited.
 */
import { TestBed } from '@angular/core/testing';
import { firstValueFrom, type Observable } from 'rxjs';
import { afterEach, describe, expect, it, vi } from 'vitest';
import { setUpApp } from '../../../testing/app-test-bed';
import { FinanceService } from './finance.service';
import { Overlays } from '@/services/core/overlays';
import { Alipay } from '@/services/native/plugins/alipay-plugin';
import { Wechat } from '@/services/native/plugins/wechat-plugin';

/**
 * The result of `wxPayment` as soon as WeChat has been called, whatever comes of the payment.
 */
const STARTED = { code: 1, message: '发起支付' };

/** Starts a payment whose order the server answers with `body`. */
function pay(way: 'wxPayment' | 'alipayPayment', body: object): Promise<unknown> {
  const { network } = setUpApp();
  const payment: Observable<unknown> = TestBed.inject(FinanceService)[way]({ out_trade_no: 'CZ123', amount: 5 });
  // Subscribing sends the order request, so this has to come before `expectOne`. Spies must be in
  // place before `pay` is called.
  const result = firstValueFrom(payment);
  network.expectOne({ method: 'POST' }).flush(body);
  return result;
}

describe('FinanceService', () => {
  // The spies sit on shared objects such as `Wechat` and the global `fetch`, so they would leak
  // into later tests.
  afterEach(() => void vi.restoreAllMocks());

  it.each(['wxPayment', 'alipayPayment'] as const)('%s hands a refusal back and opens no app', async (way) => {
    const apps = [vi.spyOn(Wechat, 'pay'), vi.spyOn(Alipay, 'pay')];
    expect(await pay(way, { code: 500, msg: '订单已关闭' })).toEqual({ code: 500, msg: '订单已关闭' });
    for (const app of apps) expect(app).not.toHaveBeenCalled();
  });

  // `packageVal` wins over `package` unless it is empty: '' leaves 'old' in place.
  it.each([
    [{ package: 'old', packageVal: 'new' }, 'new'],
    [{ package: 'old', packageVal: '' }, 'old'],
  ])('gives WeChat the package of %j and does not wait for it', async (parameters, expected) => {
    // This promise never settles, so a payment that waited for WeChat would time out.
    const wechat = vi.spyOn(Wechat, 'pay').mockReturnValue(new Promise(() => undefined));
    expect(await pay('wxPayment', { code: 200, data: { ...parameters, sign: 's' } })).toEqual(STARTED);
    expect(wechat).toHaveBeenCalledExactlyOnceWith({ ...parameters, sign: 's', package: expected });
  });

  it('answers with what Alipay says about the signed order', async () => {
    const alipay = vi.spyOn(Alipay, 'pay').mockResolvedValue({ resultStatus: '6001' });
    expect(await pay('alipayPayment', { code: 200, data: { orderUrl: 'signed' } })).toEqual({ resultStatus: '6001' });
    expect(alipay).toHaveBeenCalledExactlyOnceWith('signed');
  });

  it.each(['wxPayment', 'alipayPayment'] as const)('%s waits for a simulated payment', async (way) => {
    // An address under this origin's own payment path is what selects the simulation.
    const url = `${location.origin}/dev/pay/k3y`;
    const order = { code: 200, data: { tradeNumber: 'CZ123', amount: 5 } };
    // Builds a new response for each call, since a body can be read only once and the flow fetches
    // twice.
    const fetch = vi.spyOn(globalThis, 'fetch').mockImplementation(async () => Response.json(order));
    vi.spyOn(Overlays.prototype, 'confirm').mockResolvedValue(true);
    await pay(way, { code: 200, data: { orderUrl: url, payUrl: url } });
    // The order is read with GET first and paid with POST after the confirmation.
    expect(fetch.mock.calls).toMatchObject([
      [url, { method: 'GET' }],
      [url, { method: 'POST' }],
    ]);
  });

  // Near misses of the simulated address: another host, a host that merely begins with this
  // origin, and a path whose dots lead out of the payment folder. Each must reach Alipay unchanged
  // as an ordinary order.
  it.each([
    'https://example.com/dev/pay/k3y',
    `${location.origin}.example.com/dev/pay/k3y`,
    `${location.origin}/dev/pay/../../prod-api/x`,
  ])('simulates nothing at %s', async (orderUrl) => {
    const alipay = vi.spyOn(Alipay, 'pay').mockResolvedValue({});
    await pay('alipayPayment', { code: 200, data: { orderUrl } });
    expect(alipay).toHaveBeenCalledExactlyOnceWith(orderUrl);
  });

  // No plugin is mocked here, so the calls fail as they do in a browser: WeChat's failure leaves
  // the result as it was, Alipay's becomes the result.
  it.each([
    ['wxPayment', STARTED],
    ['alipayPayment', { code: 'UNIMPLEMENTED' }],
  ] as const)('%s raises no error outside the shell', async (way, result) => {
    expect(await pay(way, { code: 200, data: { orderUrl: 'signed' } })).toMatchObject(result);
  });
});
