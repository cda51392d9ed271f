import { expect, it, onTestFinished, vi } from 'vitest';
import type { Data } from '@/records/api-response';
import type { FinanceOrder } from '@/records/finance';
import type { MemberInfo } from '@/records/membership';
import { Kind, closeStore, dumpStore } from '../../frame/store';
import { DAY, MINUTE, SECOND } from '../../frame/time';
import { LABELS } from '../../seeds/catalogue';
import { GOODS } from '../../seeds/goods-table';
import { PEOPLE } from '../../seeds/people';
import { PLANS } from '../../seeds/plan-table';
import { pay as payPage } from '../../site/pay';
import { call, openSeededStore, setUsableFen, smsCodeFor, useSeededServer } from '../../testing';
import { evening } from '../channels/testing';
import { allGoods } from '../goods/goods';
import { ADDRESS, PARCEL, buy, mall, owner, paidOrder } from '../orders/testing';
import { SIGNED, addContract } from '../pairing/contracts';
import { act, apply, ask, cancelTask, chen, complete, evaluate, online, pupil, queue, su } from '../questions/testing';
import { otherPupil as buyer } from '../questions/testing';
import { pass, useRooms, useStillClock } from '../questions/testing';

useSeededServer();
useStillClock();
const roomOf = useRooms();

/** Sends the request, or lets the moment come, that moves the money. */
type Move = () => Promise<unknown>;

/** A deadline that has failed is tried again a minute later. */
const aMinute: Move = async () => pass(MINUTE);

const rich = PEOPLE.blankPupil.id;
const leaver = PEOPLE.blankTeacher.id;
const balancePay = (userId: string, orderId: string) => call(userId, 'POST /velko/finance/balancePay', { orderId });
const orderCycle = (renewFlag = '0') =>
  call<Data<FinanceOrder>>(rich, 'POST /velko/member/buy', { memId: PLANS.science.id, cycleType: 'm', renewFlag });

async function membership(): Promise<string> {
  setUsableFen(rich, 500_00);
  await balancePay(rich, (await orderCycle()).data.id);
  return (await call<Data<MemberInfo[]>>(rich, 'GET /velko/member/my')).data[0].id;
}

async function lesson(body: object = {}): Promise<string> {
  online(chen);
  const id = await ask(body);
  await act(chen, 'grab', id);
  roomOf(id)('phone he');
  await call(chen, 'POST /velko/questions/startTiming', { id });
  return id;
}

async function answeredTask(): Promise<string> {
  const id = await apply();
  await queue(chen, 'grab', id);
  await complete(chen, id);
  return id;
}

async function shippedOrder(): Promise<string> {
  const id = await paidOrder(buyer);
  await mall(owner, 'delivery', { id, ...PARCEL });
  return id;
}

async function payOutside(userId: string, out_trade_no: string): Promise<Move> {
  const route = 'POST /velko/finance/alipayUnifiedOrder';
  const { data } = await call<Data<{ orderUrl: string }>>(userId, route, { out_trade_no });
  const path = `/${data.orderUrl.split('/').at(-1)}`;
  return async () => void (await payPage.request(path, { method: 'POST' }));
}

/** A goods with a fixed price, of which nobody but the blank teacher is the seller. */
function lonelyGoods() {
  return allGoods.update(GOODS.onlyFixed.id, { ownerId: leaver });
}

async function devices(): Promise<{ id: string; orderId: string }> {
  setUsableFen(rich, 500_00);
  const { id } = addContract({ citizenId: rich, ...SIGNED });
  const { data } = await call<Data<FinanceOrder>>(rich, 'POST /velko/dravelonContract/generateOrder', { id });
  return { id, orderId: data.id };
}

/** Every way on which money is taken, held, paid out or given back. Each leads up to its move. */
const ROADS: Record<string, () => Promise<Move>> = {
  'a top-up': async () => {
    const { data } = await call<Data<{ id: string }>>(buyer, 'POST /velko/finance/deposit', { amount: 50 });
    return payOutside(buyer, `CZ${data.id}`);
  },
  'a cash-out': async () => () =>
    call(chen, 'POST /velko/finance/cashout', {
      amount: 10,
      accNo: 'chen@example.com',
      accName: '陈明',
      requestId: 'a',
    }),

  'a question that is cancelled': async () => {
    const id = await ask();
    return () => act(pupil, 'cancel', id);
  },
  'a task that its asker takes back': async () => {
    const id = await apply();
    return () => cancelTask(pupil, id);
  },
  'a lesson that its teacher breaks off': async () => {
    const id = await lesson({ answererLevel: 2 });
    return () => cancelTask(chen, id);
  },
  'a minute of a lesson': async () => {
    const id = await lesson({ batch: '1' });
    vi.setSystemTime(Date.now() + SECOND);
    return () => call(pupil, 'POST /velko/questions/updateTiming', { id });
  },
  'a settlement': async () => {
    await evaluate(pupil, await answeredTask());
    return aMinute;
  },
  'a question under a fixed price': async () => {
    const id = await lesson({ channelCode: `CW${GOODS.onlyFixed.id}` });
    await evaluate(pupil, id);
    return aMinute;
  },

  'a membership': async () => {
    setUsableFen(rich, 500_00);
    const { id } = (await orderCycle()).data;
    return () => balancePay(rich, id);
  },
  'a renewal': async () => {
    await membership();
    const { id } = (await orderCycle('1')).data;
    return () => balancePay(rich, id);
  },
  'a membership that is refunded': async () => {
    const id = await membership();
    await call(rich, 'POST /velko/questionsQueue/apply', LABELS.maths);
    return () => call(rich, 'POST /velko/member/refund', { id });
  },

  'a video': async () => () => call(buyer, 'POST /velko/goods/payPlay', { id: GOODS.service.id }),
  'a fixed price': async () => () => call(buyer, 'POST /velko/goods/payFixed', { id: GOODS.onlyFixed.id }),
  'a fixed price whose last teacher leaves': async () => {
    const { id } = lonelyGoods();
    await call(buyer, 'POST /velko/goods/payFixed', { id });
    return () => call(leaver, 'POST /velko/user/logoff');
  },
  'an order of goods': async () => {
    const { data: id } = await buy(buyer);
    return () => balancePay(buyer, id);
  },
  'an order of goods that is paid outside': async () => {
    const { data: id } = await buy(buyer);
    return payOutside(buyer, `BG${id}`);
  },
  'an order that nobody ships': async () => {
    await paidOrder(buyer);
    pass(15 * DAY - MINUTE);
    return aMinute;
  },
  'an order that is received': async () => {
    const id = await shippedOrder();
    return () => mall(buyer, 'receipt', { id });
  },
  'an order that is refunded': async () => {
    const id = await paidOrder(buyer);
    await mall(buyer, 'applyRefund', { id });
    return () => mall(owner, 'procRefund', { id, asStatus: '2' });
  },
  'an order that is sent back': async () => {
    const id = await shippedOrder();
    await mall(buyer, 'applyReturn', { id });
    await mall(owner, 'procReturn', { id, asStatus: '2', afterSales: ADDRESS });
    await mall(buyer, 'sendReturn', { id, afterSales: PARCEL });
    return () => mall(owner, 'completedReturn', { id });
  },

  'the devices of a pair': async () => {
    const { orderId } = await devices();
    return () => balancePay(rich, orderId);
  },
  'a pair that is dissolved': async () => {
    const { id, orderId } = await devices();
    await balancePay(rich, orderId);
    return () => call(rich, 'POST /velko/dravelonContract/cancel', { id });
  },
  'a channel that is dissolved': async () => () => call(su, 'POST /velko/channel/dissolution', { id: evening }),
  'an account that is merged': async () => {
    setUsableFen(rich, 500_00);
    return () => call(rich, 'POST /velko/user/bindingMobile', { mobile: buyer, code: smsCodeFor(buyer) });
  },
};

/** All sums and bookings. */
function books(): string[] {
  return [...dumpStore()].filter(([key]) => /^(account|booking) /.test(key)).map(([, body]) => body);
}

function accountSums(): unknown[] {
  return [...dumpStore()]
    .filter(([key]) => key.startsWith('account '))
    .map(([, body]) => ({ ...JSON.parse(body), createTime: '' }));
}

/** Lets the server fail at the write of this number, counted from now. */
function failAt(number: number): { hasFailed: () => boolean } {
  let writes = 0;
  const store = Kind.prototype as unknown as { write: (record: object) => object };
  const { write } = store;
  const spy = vi.spyOn(store, 'write').mockImplementation(function (this: object, record) {
    if (++writes === number) throw new Error('The server is killed');
    return write.call(this, record);
  });
  onTestFinished(() => spy.mockRestore());
  return {
    hasFailed: () => {
      spy.mockRestore();
      return writes >= number;
    },
  };
}

it.each(Object.entries(ROADS))('%s moves money whole or not at all, and once', async (_, lead) => {
  vi.spyOn(console, 'error').mockReturnValue();
  const move = await lead();
  const before = books();
  for (let write = 1, isDone = false; !isDone; write++) {
    const failure = failAt(write);
    await Promise.resolve()
      .then(move)
      .catch(() => undefined);
    isDone = !failure.hasFailed();
    if (!isDone) expect(books(), `killed at write ${write}`).toEqual(before);
  }
  const after = books();
  expect(after.length).toBeGreaterThan(before.length);
  await Promise.all([move(), move()]);
  expect(books()).toEqual(after);
});

/** What all accounts hold once a new server has been asked for the move so many times at once. */
async function sumsAfter(times: number, lead: () => Promise<Move>): Promise<unknown[]> {
  closeStore();
  openSeededStore();
  const move = await lead();
  await Promise.all(Array.from({ length: times }, move));
  return accountSums();
}

it.each(Object.entries(ROADS))('%s moves money once for two requests at once', async (_, lead) => {
  expect(await sumsAfter(2, lead)).toEqual(await sumsAfter(1, lead));
});
