import type { AfterSalesStatus, MallOrder, OrderAttr, OrderStatus, Shipment } from '@/records/mall';
import type { MallService } from '@/services/api/mall.service';
import type { Answer } from '@/services/core/http.service';

/** Whose actions a screen offers. Its opener says so, and the server checks each of them. */
export type Side = 'bought' | 'sold';

export type Sheet = 'deliveryMenu' | 'deliveryForm' | 'returnAddress' | 'returnShipment' | 'appraisal';

/** What the user has entered in an action's sheet. */
export interface Entries {
  shipment: Shipment;
  address?: OrderAttr;
}

export interface OrderAction {
  label: string;
  /** Missing for both. */
  side?: Side;
  when: (order: MallOrder) => boolean;
  highlighted?: true;
  /** The button under which a list gathers it. */
  group?: string;
  /** Is sent once the user has confirmed the action. */
  confirmed?: (mall: MallService, id: string) => Answer<object>;
  leadsTo?: Sheet | 'goods' | 'waybill';
  /** Is sent from its sheet. */
  submitted?: (mall: MallService, id: string, entries: Entries) => Answer<object>;
  /** What the shown order takes on at once after success. */
  sets?: Pick<Partial<MallOrder>, 'status' | 'asStatus'>;
  /** How a list's counts move after success. */
  moves?: Partial<Record<OrderStatus, 1 | -1>>;
}

const inStatus =
  (...statuses: OrderStatus[]) =>
  ({ status }: MallOrder) =>
    statuses.includes(status);
const inCase = (status: '6' | '7', asStatus: AfterSalesStatus) => (order: MallOrder) =>
  order.status === status && order.asStatus === asStatus;

/** Stands apart, under "更多". The server refuses it while the price is on its way. */
export const DELETION: OrderAction = {
  label: '删除订单',
  when: () => true,
  confirmed: (mall, id) => mall.deleteOrder({ id }),
};

/** Everything else that buyer and seller can do with an order, in the order of their menus. */
const ACTIONS: OrderAction[] = [
  {
    label: '确认收货',
    side: 'bought',
    when: inStatus('3'),
    highlighted: true,
    confirmed: (mall, id) => mall.receipt({ id }),
    sets: { status: '4' },
    moves: { '3': -1, '4': 1 },
  },
  {
    label: '申请退款',
    side: 'bought',
    when: inStatus('2'),
    confirmed: (mall, id) => mall.applyRefund({ id }),
    sets: { status: '6', asStatus: '0' },
    moves: { '2': -1, '6': 1 },
  },
  {
    label: '申请退货',
    side: 'bought',
    when: inStatus('3'),
    confirmed: (mall, id) => mall.applyReturn({ id }),
    sets: { status: '7', asStatus: '0' },
    moves: { '3': -1, '7': 1 },
  },
  {
    label: '撤消退款',
    side: 'bought',
    when: ({ status, asStatus }) => status === '6' && asStatus !== '9',
    confirmed: (mall, id) => mall.cancelRefund({ id }),
    sets: { status: '2' },
    moves: { '6': -1, '2': 1 },
  },
  {
    label: '退货寄回',
    side: 'bought',
    when: inCase('7', '2'),
    leadsTo: 'returnShipment',
    submitted: (mall, id, { shipment }) => mall.sendReturn({ id, afterSales: shipment }),
    sets: { asStatus: '3' },
  },
  {
    label: '撤消退货',
    side: 'bought',
    when: inCase('7', '2'),
    confirmed: (mall, id) => mall.cancelReturn({ id }),
    sets: { status: '3' },
    moves: { '7': -1, '3': 1 },
  },
  { label: '再来一单', side: 'bought', when: inStatus('4'), leadsTo: 'goods' },
  {
    label: '发货登记',
    side: 'sold',
    when: inStatus('2'),
    leadsTo: 'deliveryMenu',
    submitted: (mall, id, { shipment }) => mall.delivery({ id, ...shipment }),
    sets: { status: '3' },
    moves: { '2': -1, '3': 1 },
  },
  {
    label: '同意退款',
    side: 'sold',
    when: inCase('6', '0'),
    group: '退款操作',
    confirmed: (mall, id) => mall.procRefund({ id, asStatus: '2' }),
    sets: { asStatus: '2' },
    moves: { '6': -1 },
  },
  {
    label: '拒绝退款',
    side: 'sold',
    when: inCase('6', '0'),
    group: '退款操作',
    confirmed: (mall, id) => mall.procRefund({ id, asStatus: '1' }),
    sets: { asStatus: '1' },
    moves: { '6': -1 },
  },
  {
    label: '同意退货',
    side: 'sold',
    when: inCase('7', '0'),
    group: '退货操作',
    leadsTo: 'returnAddress',
    submitted: (mall, id, { address }) => mall.procReturn({ id, asStatus: '2', afterSales: address }),
    sets: { asStatus: '2' },
  },
  {
    label: '拒绝退货',
    side: 'sold',
    when: inCase('7', '0'),
    group: '退货操作',
    confirmed: (mall, id) => mall.procReturn({ id, asStatus: '1' }),
    sets: { asStatus: '1' },
  },
  {
    label: '确认收货',
    side: 'sold',
    when: inCase('7', '3'),
    confirmed: (mall, id) => mall.completedReturn({ id }),
    sets: { asStatus: '9' },
    moves: { '7': -1 },
  },
  { label: '查看物流', when: inStatus('3', '4'), leadsTo: 'waybill' },
  {
    label: '评价',
    side: 'bought',
    when: ({ status, evaluationStatus }) => status === '4' && evaluationStatus !== '1',
    highlighted: true,
    leadsTo: 'appraisal',
  },
];

export function actionsOf(order: MallOrder, side: Side): OrderAction[] {
  return ACTIONS.filter((action) => (action.side ?? side) === side && action.when(order));
}
