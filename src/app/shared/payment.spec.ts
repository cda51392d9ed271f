import { TestBed } from '@angular/core/testing';
import { NEVER, Subject, defer, of, type Observable } from 'rxjs';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { FinanceService } from '@/services/api/finance.service';
import { GlobalData } from '@/services/core/global-data';
import { Utils } from '@/services/utils/utils';
import { setUpApp, silence, useUserAgent } from '../../testing/app-test-bed';
import { Payment, withAmount, type PaymentOptions, type Purchase } from './payment';

const IPHONE = 'Mozilla/5.0 (iPhone; CPU iPhone OS 18_0 like Mac OS X)';
const OK = { code: 200 };
const no = (msg: string) => ({ code: 500, msg });
const BY_ALIPAY = { via: { channel: 'alipay', qrcode: false } } as const;
const BY_CODE = { kind: 'CZ', via: { channel: 'alipay', qrcode: true } } as const;
const AGREEABLE = {
  isEnough: of(OK),
  balancePay: of(OK),
  alipayPayment: of({ resultStatus: '6001' }),
  wxPayment: of({ code: 1, message: '发起支付' }),
  unifiedQR: of({ ...OK, data: { orderId: 'CZ77', codeUrl: 'scan-me' } }),
  checkPay: of(OK),
};

type Answers = Partial<Record<keyof typeof AGREEABLE, Observable<unknown>>>;

/** Writes down what is called and shown. A dialog gets the first of `taps` that it has, else a tap beside it. */
function setUp(taps: string[], answers: Answers = {}, options: Partial<PaymentOptions> = {}, purse = [100]) {
  const steps: string[] = [];
  const sent: Record<string, unknown> = {};
  const finance = Object.entries({ ...AGREEABLE, ...answers }).map(([name, answer]) => [
    name,
    (body: unknown) => (steps.push(name), (sent[name] = body), answer),
  ]);
  /** Each time it holds the next of these sums, and then stays at the last. */
  const loadUserBalance = () => of({ ...OK, data: { usable: purse.length > 1 ? purse.shift() : purse[0] } });
  const choose = async (_: string, message: string, yes: string, no: string) => {
    steps.push(message);
    return taps.includes(yes) ? 'yes' : taps.includes(no) ? 'no' : undefined;
  };
  const utils = {
    choose,
    confirm: async (...texts: Parameters<typeof choose>) => (await choose(...texts)) === 'yes',
    showToast: (message: string) => steps.push(`toast ${message}`),
    showAlert: (header: string, message: string) => steps.push(`${header}: ${message}`),
  };
  const providers = [
    { provide: FinanceService, useValue: { ...Object.fromEntries(finance), loadUserBalance } },
    { provide: Utils, useValue: utils },
  ];
  setUpApp({ providers });
  const onPaid = ({ id }: { id: string }) => steps.push(`paid ${id}`);
  const payment = TestBed.runInInjectionContext(() => new Payment({ onPaid, ...options }));
  let orders = 0;
  const order = withAmount(
    defer(() => of({ code: 200 as const, data: String(++orders) })),
    60,
  );
  const start = (purchase: Partial<Purchase> = {}) => void payment.start({ kind: 'BY', order, ...purchase });
  return { payment, start, steps, sent, orders: () => orders };
}

async function wait(ms: number): Promise<void> {
  await vi.advanceTimersByTimeAsync(0);
  TestBed.tick();
  await vi.advanceTimersByTimeAsync(ms);
}

describe('Payment', () => {
  beforeEach(() => void vi.useFakeTimers());
  afterEach(() => void vi.useRealTimers());

  const [BALANCE, PAUSED, BOTH] = ['您是否使用余额支付?', '微信通道暂停,确认使用支付宝吗？', '当前支持 微信 或 支付宝'];
  const MAYBE_PAID = '提示: 支付没有收到答复，可能已经成功。请先到钱包核对，未扣款再重新支付。';
  const ASKED_AGAIN = [BALANCE, 'balancePay', 'checkPay'];
  const unanswered = { balancePay: of(silence('超时')) };
  const poor = { isEnough: of(no('余额不足')) };

  it.each<[string, string[], Answers, PaymentOptions['channelChoice'], string[]]>([
    ['pays from the balance without a check', ['确认'], {}, undefined, [BALANCE, 'balancePay', 'paid 1']],
    ['stops at a tap beside the balance dialog', [], {}, undefined, [BALANCE]],
    ['offers the app instead of the balance', ['微信或支付宝', '取消'], {}, undefined, [BALANCE, PAUSED]],
    [
      'offers the app after a refused balance',
      ['确认'],
      { balancePay: of(no('不行')) },
      undefined,
      [BALANCE, 'balancePay', 'toast 不行', PAUSED],
    ],
    ['learns that an unanswered payment went through', ['确认'], unanswered, undefined, [...ASKED_AGAIN, 'paid 1']],
    [
      'offers the app after an unanswered payment that failed',
      ['确认'],
      { ...unanswered, checkPay: of(no('未查询到支付')) },
      undefined,
      [...ASKED_AGAIN, 'toast 超时', PAUSED],
    ],
    [
      'offers nothing while nobody can tell whether it is paid',
      ['确认'],
      { ...unanswered, checkPay: of(silence('断网')) },
      undefined,
      [...ASKED_AGAIN, MAYBE_PAID],
    ],
    ['only closes on a paused WeChat', ['微信支付'], poor, 'alipayOnlyNamingWechat', [PAUSED]],
    ['stops at a tap beside the two channels', [], poor, 'both', [BOTH]],
    ['pays by WeChat', ['微信支付'], poor, 'both', [BOTH, 'wxPayment', '支付过程是否顺利?', 'checkPay', 'paid 1']],
  ])('%s', async (_, taps, answers, channelChoice, expected) => {
    const { start, steps } = setUp(taps, answers, { channelChoice });
    start();
    await wait(2000);
    expect(steps).toEqual(['isEnough', ...expected]);
  });

  it.each<[string, number[], string[]]>([
    ['takes it for paid if its sum is gone', [100, 40], ['paid 1']],
    ['takes it for unpaid if nothing is gone', [100, 100], ['toast 超时', PAUSED]],
    ['tells the user to look if something else is gone', [100, 70], [MAYBE_PAID]],
  ])('after a silent payment from the balance that the check doesn’t know, %s', async (_, purse, expected) => {
    const { start, steps } = setUp(['确认'], { ...unanswered, checkPay: of(no('未查询到支付')) }, {}, purse);
    start();
    await wait(0);
    expect(steps).toEqual(['isEnough', ...ASKED_AGAIN, ...expected]);
  });

  it('takes no later payment of the same sum for one that was silent, and had not gone through', async () => {
    const answers = { ...unanswered, checkPay: of(no('未查询到支付')) };
    const { start, steps, orders } = setUp(['确认'], answers, {}, [100, 100, 40]);
    start();
    await wait(0);
    steps.length = 0;
    start();
    await wait(0);
    expect([steps, orders()]).toEqual([['checkPay', MAYBE_PAID], 1]);
    start();
    await wait(0);
    expect(orders()).toBe(2);
  });

  const unpaid = { checkPay: of(no('未付')) };
  const asked = ['支付过程是否顺利?', 'checkPay'];

  it.each<[string, string[], Answers, string[]]>([
    ['believes the server over "支付失败"', ['支付失败'], {}, [...asked, 'paid 1']],
    ['believes the server over "支付成功"', ['支付成功'], unpaid, [...asked, '支付失败: 未付']],
    ['checks silently after a tap beside the question', [], unpaid, asked],
    ['still asks after a refused order', [], { alipayPayment: of(no('已付')) }, ['toast 已付', ...asked, 'paid 1']],
    ['asks nothing when no request got through', [], { alipayPayment: of(silence('断网')) }, ['提示: 断网']],
  ])('%s', async (_, taps, answers, expected) => {
    const { start, steps } = setUp(taps, answers);
    start(BY_ALIPAY);
    await wait(1999);
    expect(steps).not.toContain(asked[0]);
    await wait(1);
    expect(steps).toEqual(['alipayPayment', ...expected]);
  });

  it.each([
    ['BG', 'g7', 'BG'],
    ['RN', undefined, undefined],
  ] as const)('names an order of the kind %s to each side in its own way', async (kind, productId, orderType) => {
    const { start, sent } = setUp(['确认', '支付宝支付'], { balancePay: of(no('不行')) });
    start({ kind, productId });
    await wait(2000);
    expect(sent).toEqual({
      isEnough: { amount: 60 },
      balancePay: { orderId: '1', orderType },
      alipayPayment: { out_trade_no: `${kind}1`, product_id: productId, amount: 60 },
      checkPay: { orderId: `${kind}1`, channel: 'alipay' },
    });
  });

  it('makes one order of a double tap', async () => {
    const { start, orders } = setUp([]);
    start();
    start();
    await wait(0);
    expect(orders()).toBe(1);
  });

  it('takes no second order until the server has said how the first one went', async () => {
    const { payment, start, orders } = setUp([]);
    start(BY_ALIPAY);
    await wait(1999);
    start(BY_ALIPAY);
    expect([payment.busy(), orders()]).toEqual([true, 1]);
    await wait(1);
    expect([payment.busy(), payment.isPaid()]).toEqual([false, true]);
  });

  it('asks the next user nothing', async () => {
    const { start, steps } = setUp([]);
    start(BY_ALIPAY);
    await wait(1000);
    TestBed.inject(GlobalData).updateUserProfile({ userId: 'next' });
    await wait(1000);
    expect(steps).toEqual(['alipayPayment']);
  });

  it.each<[string, object, string[], number]>([
    ['went through, makes no other order', OK, ['paid 1'], 1],
    ['never arrived, pays another order', no('未查询到支付'), ['isEnough', BALANCE, 'balancePay', 'paid 2'], 2],
  ])('once it hears that a silent payment from the balance %s', async (_, outcome, expected, made) => {
    const [payments, checks] = [
      [silence(), OK],
      [silence(), outcome],
    ];
    const { start, steps, orders } = setUp(['确认'], {
      balancePay: defer(() => of(payments.shift())),
      checkPay: defer(() => of(checks.shift())),
    });
    start();
    await wait(0);
    steps.length = 0;
    start();
    await wait(0);
    expect([steps, orders()]).toEqual([['checkPay', ...expected], made]);
  });

  it.each<[string, Partial<Purchase>, object[]]>([
    ['Alipay, though the first check was silent', BY_ALIPAY, [silence(), OK]],
    ['Alipay, though the first check was too early', BY_ALIPAY, [no('未查询到支付'), OK]],
    ['a code, though none has asked about it yet', BY_CODE, [OK]],
  ])('makes no other order for what has been paid by %s', async (_, purchase, checks) => {
    const { start, steps, orders } = setUp(['支付成功'], { checkPay: defer(() => of(checks.shift())) });
    start(purchase);
    await wait(2000);
    steps.length = 0;
    start(purchase);
    await wait(0);
    expect([steps, orders()]).toEqual([['checkPay', 'paid 1'], 1]);
  });

  it('on iOS offers a check by hand, which frees the screen from a silent Alipay', async () => {
    useUserAgent(IPHONE);
    const { payment, start } = setUp([], { ...unpaid, alipayPayment: NEVER });
    start(BY_ALIPAY);
    await wait(2000);
    expect([payment.awaitsCheck(), payment.busy()]).toEqual([true, true]);
    void payment.checkPay();
    await wait(0);
    expect([payment.awaitsCheck(), payment.busy()]).toEqual([false, false]);
  });

  it.each([
    ['unpaid', no('未付'), ['checkPay', 'alipayPayment'], 2],
    ['paid', OK, ['checkPay', 'paid 1'], 1],
    ['unknown', silence('超时'), ['checkPay', '提示: 超时'], 1],
  ])(
    'orders again after a silent Alipay only if the first order is still unpaid: %s',
    async (_, then, expected, made) => {
      useUserAgent(IPHONE);
      const answers = [no('未付'), then];
      const { start, payment, steps, orders } = setUp([], {
        alipayPayment: NEVER,
        checkPay: defer(() => of(answers.shift())),
      });
      start(BY_ALIPAY);
      await wait(2000);
      void payment.checkPay();
      await wait(0);
      steps.length = 0;
      start(BY_ALIPAY);
      await wait(0);
      expect([steps, orders()]).toEqual([expected, made]);
    },
  );

  it('takes another order once a silent Alipay is known to have paid the first one', async () => {
    useUserAgent(IPHONE);
    const { start, payment, steps } = setUp([], { alipayPayment: NEVER });
    start(BY_ALIPAY);
    await wait(2000);
    void payment.checkPay();
    await wait(0);
    start(BY_ALIPAY);
    await wait(0);
    expect(steps).toEqual(['alipayPayment', 'checkPay', 'paid 1', 'alipayPayment']);
  });

  it('goes on offering the check for a second silent payment when the first one answers late', async () => {
    useUserAgent(IPHONE);
    const answers = [new Subject(), NEVER];
    const first = answers[0] as Subject<object>;
    const { start, payment } = setUp([], { ...unpaid, alipayPayment: defer(() => answers.shift()!) });
    start(BY_ALIPAY);
    await wait(2000);
    void payment.checkPay();
    await wait(0);
    start(BY_ALIPAY);
    await wait(2000);
    first.next({});
    await wait(0);
    expect([payment.awaitsCheck(), payment.busy()]).toEqual([true, true]);
  });

  it('goes on offering the check by hand until the server has said something', async () => {
    useUserAgent(IPHONE);
    const alipay = new Subject();
    const answers = [silence('超时'), OK];
    const { start, payment, steps } = setUp([], {
      alipayPayment: alipay,
      checkPay: defer(() => of(answers.shift())),
    });
    start(BY_ALIPAY);
    await wait(2000);
    void payment.checkPay();
    await wait(0);
    expect([payment.awaitsCheck(), payment.busy()]).toEqual([true, true]);
    void payment.checkPay();
    await wait(0);
    alipay.next({});
    await wait(2000);
    expect([payment.awaitsCheck(), payment.busy()]).toEqual([false, false]);
    expect(steps).toEqual(['alipayPayment', 'checkPay', '提示: 超时', 'checkPay', 'paid 1']);
  });

  it('polls for a code only while it is shown and unpaid, and succeeds once', async () => {
    const checkPay = new Subject();
    const { payment, start, steps, sent } = setUp([], { checkPay });
    start(BY_CODE);
    await wait(3000);
    payment.pause();
    // Without a tick, as on a covered page.
    await vi.advanceTimersByTimeAsync(9000);
    expect([steps, sent['checkPay']]).toEqual([['unifiedQR', 'checkPay'], { orderId: 'CZ77', channel: 'alipay' }]);
    payment.resume();
    await wait(3000);
    checkPay.next(OK);
    await wait(9000);
    expect([steps.slice(2), payment.isPaid(), payment.codeUrl()]).toEqual([['checkPay', 'paid 1'], true, undefined]);
  });

  it('keeps the new code when an earlier order turns out paid', async () => {
    const poll = new Subject();
    const checks = [poll, of(no('未查询到支付'))];
    const { payment, start, steps } = setUp([], { checkPay: defer(() => checks.shift()!) });
    start(BY_CODE);
    await wait(3000);
    start(BY_CODE);
    await wait(0);
    poll.next(OK);
    await wait(0);
    expect([steps.at(-1), payment.isPaid(), payment.codeUrl()]).toEqual(['paid 1', false, 'scan-me']);
  });
});
