import { describe, expect, it, vi } from 'vitest';
import { getOrderStateName } from '@/records/mall';
import { withScriptedServer } from '../../../../../testing/scripted-server';
import { actionsOf, type Side } from '../actions/order-actions';
import { OrderDesk } from '../actions/order-desk';
import { OrderList, type Tab } from './order-list';
import { silence } from '../../../../../testing/app-test-bed';

const COUNTS = '/velko/mall/groupCount';
const ORDERS = '/velko/mall/myOrder';
const BADGED: Tab[] = ['2', '3', '4', '6,7'];

function setUp(side: Side) {
  const server = withScriptedServer(() => {
    const list = new OrderList(side);
    return { list, desk: new OrderDesk(list) };
  });
  Object.assign(server.utils, { confirm: vi.fn().mockResolvedValue(true) });
  const { list, desk } = server.subject;
  void list.reload();
  return { ...server, list, desk, badges: () => BADGED.map((tab) => list.badgeOf(tab)) };
}

/** A list that shows this order alone, with one order counted in each status but "4". */
async function showing(side: Side, order: object) {
  const screen = setUp(side);
  const { list, desk } = screen;
  const counts = [...'2367'].map((status) => ({ status, total: 1 }));
  await screen.agree(COUNTS, counts);
  (await screen.take(ORDERS))[0].flush({ code: 200, rows: [{ id: '7', ...order }], total: 1 });
  const card = () => list.orders.rows()[0];
  const tap = (label: string) =>
    void desk.start(
      actionsOf(card(), side).find((a) => a.label === label)!,
      card(),
    );
  return { ...screen, card, tap };
}

describe('the first tab', () => {
  it.each([
    ['', ''],
    ['31', '3'],
    ['76', '6,7'],
    ['5', '5'],
  ])('for counts in the order "%s" is "%s"', async (statuses, status) => {
    const { agree, take } = setUp('sold');
    const counts = [...statuses].map((status) => ({ status, total: 1 }));
    await agree(COUNTS, counts);
    expect((await take(ORDERS)).map(({ request }) => request.body)).toMatchObject([{ status, salesman: 'yes' }]);
  });

  it('is "全部" for a user without orders, whose counts may come as null', async () => {
    const { agree, take } = setUp('bought');
    await agree(COUNTS, null);
    expect((await take(ORDERS)).map(({ request }) => request.body.status)).toEqual(['']);
  });

  it('is the one that the user has tapped meanwhile, also after a refresh', async () => {
    const { list, agree, take } = setUp('bought');
    list.setStatus('');
    void list.reload();
    await agree(COUNTS, [{ status: '3', total: 1 }]);
    expect((await take(ORDERS)).map(({ request }) => request.body.status)).toEqual(['', '']);
  });

  it('is chosen by a refresh when the counts had failed', async () => {
    const { list, agree, refuse, take } = setUp('bought');
    await refuse(COUNTS);
    void list.reload();
    await agree(COUNTS, [{ status: '2', total: 1 }]);
    expect((await take(ORDERS)).map(({ request }) => request.body.status)).toEqual(['2']);
  });
});

describe('an action', () => {
  it.each([
    ['bought', '3', '1', '确认收货', 'receipt', '已完成', [1, 0, 1, 2]],
    ['bought', '2', '1', '申请退款', 'applyRefund', '退款-待处理', [0, 1, 0, 3]],
    ['bought', '3', '2', '申请退货', 'applyReturn', '退货-待处理', [1, 0, 0, 3]],
    ['bought', '6', '1', '撤消退款', 'cancelRefund', '待发货', [2, 1, 0, 1]],
    ['bought', '7', '2', '撤消退货', 'cancelReturn', '待收货', [1, 2, 0, 1]],
    ['sold', '6', '0', '同意退款', 'procRefund', '退款-已同意', [1, 1, 0, 1]],
    ['sold', '6', '0', '拒绝退款', 'procRefund', '退款-已拒绝', [1, 1, 0, 1]],
    ['sold', '7', '0', '拒绝退货', 'procReturn', '退货-已拒绝', [1, 1, 0, 2]],
    ['sold', '7', '3', '确认收货', 'completedReturn', '退货-已完成', [1, 1, 0, 1]],
  ] as const)('%s in %s/%s: %s is sent once on a double tap', async (side, status, asStatus, label, ...after) => {
    const [operation, stateName, counts] = after;
    const { tap, agree, card, badges, utils } = await showing(side, { status, asStatus });
    tap(label);
    tap(label);
    const sent = await agree(`/velko/mall/${operation}`);
    expect(sent).toEqual([{ id: '7', ...(String(operation).startsWith('proc') && { asStatus: card().asStatus }) }]);
    expect([getOrderStateName(card()), badges()]).toEqual([stateName, counts]);
    expect(utils.showToast).not.toHaveBeenCalled();
  });

  it('whose answer was lost is found out by reading the order again', async () => {
    const { tap, reply, agree, card } = await showing('bought', { status: '3' });
    tap('确认收货');
    await reply('/velko/mall/receipt', silence());
    await agree('/velko/mall/getOrderInfo', { id: '7', status: '4' });
    expect(getOrderStateName(card())).toBe('已完成');
  });

  it.each([
    ['whose answer was lost takes its form away once the order has been shipped', silence(), '3', null],
    ['whose answer was lost leaves its form for another try while it has not', silence(), '2', 'deliveryMenu'],
    ['that is refused leaves its form', { code: 500, msg: '不行' }, '6', 'deliveryMenu'],
  ])('%s', async (_, answer, status, sheet) => {
    const { desk, tap, reply, agree } = await showing('sold', { status: '2' });
    tap('发货登记');
    void desk.saveDelivery(desk.sheet()!, { logisticsCompany: '', logisticsCode: '', waybillCode: 'SF1' });
    await reply('/velko/mall/delivery', answer);
    await agree('/velko/mall/getOrderInfo', { id: '7', status });
    expect(desk.sheet()?.name ?? null).toBe(sheet);
  });

  it('opens an empty form for a return that nobody has sent yet', async () => {
    const { desk, tap, agree } = await showing('bought', { status: '7', asStatus: '2' });
    tap('退货寄回');
    await agree('/velko/mall/getOrderAfterSales', { receiptName: '陈老师', waybillCode: null });
    expect(desk.returnShipment()).toEqual({ logisticsCompany: '', logisticsCode: '', waybillCode: '' });
  });

  it('keeps the delivery form after a refusal, and gives the card its waybill after success', async () => {
    const { desk, tap, agree, refuse, card, badges } = await showing('sold', { status: '2' });
    const shipment = { logisticsCompany: '顺丰速运', logisticsCode: 'SF', waybillCode: 'SF1' };
    const save = () => void desk.saveDelivery(desk.sheet()!, shipment);
    tap('发货登记');
    save();
    await refuse('/velko/mall/delivery');
    expect([card(), badges()]).toEqual([{ id: '7', status: '2' }, [1, 1, 0, 2]]);

    save();
    save();
    expect(await agree('/velko/mall/delivery')).toEqual([{ id: '7', ...shipment }]);
    expect([card(), badges(), desk.sheet()]).toEqual([{ id: '7', status: '3', ...shipment }, [0, 2, 0, 2], null]);
  });
});
