import type { PageQuery } from './api-response';
import { NO_ADDRESS, type AddressDraft } from './user';
import { entriesOf, nameOf, type Incomplete } from '@/basics/values';

const STATUS_NAMES = {
  '1': '待付款',
  '2': '待发货',
  '3': '待收货',
  '4': '已完成',
  '5': '已取消',
  '6': '退款',
  '7': '退货',
};
const AFTER_SALES_NAMES = { '0': '待处理', '1': '已拒绝', '2': '已同意', '3': '已寄回', '9': '已完成' };
const OTHER_NAME = '其它';

export type OrderStatus = keyof typeof STATUS_NAMES;
export type AfterSalesStatus = keyof typeof AFTER_SALES_NAMES;

/** One line of an order; `price` is that of one piece, in yuan. */
export interface OrderSku {
  /** The goods. */
  spuId: string;
  skuId: string;
  skuNo: string;
  skuName: string;
  skuSpecs?: string;
  skuImage: string;
  num: number;
  price: number;
  /** A note of the server, ready to show. */
  state?: string;
}

/** Who receives a parcel, and where. */
export interface OrderAttr {
  receiptName: string;
  receiptMobile: string;
  /** Province, city and area. */
  receiptAddress: string;
  receiptDetailAddress: string;
}

/** A parcel on its way. The carrier's name and code are a row of the dictionary "FREIGHT_LIST". */
export interface Shipment {
  logisticsCompany: string;
  logisticsCode: string;
  waybillCode: string;
}

/** The seller's shipment of the order `id`. */
export interface DeliveryInfo extends Shipment {
  id: string;
}

/** A return: the seller's address, and the buyer's shipment once there is one. */
export interface OrderAfterSales extends OrderAttr, Incomplete<Shipment> {}

/** What a buyer orders; `price` is the total, in yuan. */
export interface Purchase {
  goodsId: string;
  title: string;
  price: number;
  skuList: OrderSku[];
  orderAttr: OrderAttr;
}

/** An order. What has not happened to it yet is missing. */
export interface MallOrder extends Omit<Purchase, 'orderAttr'>, Incomplete<Shipment> {
  id: string;
  /** The number that users see. */
  orderCode: string;
  /** The buyer. */
  customerId: string;
  /** Where it is missing, `getOrderAttr` has it. */
  orderAttr?: OrderAttr;
  status: OrderStatus;
  /** Counts only during a refund or a return. */
  asStatus?: AfterSalesStatus;
  payType?: 'balance' | 'wechat' | 'alipay';
  paySn?: string;
  /** "1" once the buyer has appraised it. */
  evaluationStatus?: '0' | '1';
  /** The seller's remark. */
  notes?: string;
  createTime: string;
  payTime?: string;
  deliveryTime?: string;
  cancelTime?: string;
  /** When it was completed. */
  evaluationTime?: string;
}

/** The orders that the user has bought or, with `salesman`, sold. */
export interface OrderSide {
  salesman?: 'yes';
}

export interface OrderQuery extends PageQuery, OrderSide {
  title: string;
  /** Empty for all; "6,7" for refunds and returns. */
  status: OrderStatus | '' | '6,7';
}

export interface OrderCount {
  status: OrderStatus;
  total: number;
}

/** The seller refuses ("1") or agrees to ("2") a refund or a return. */
export interface AfterSalesDecision {
  id: string;
  asStatus: '1' | '2';
}

/** Hands an order's chat to the staff member with the user id `staffId`. */
export interface Appointment {
  orderId: string;
  staffId: string;
  sessionId: string;
}

export function getOrderStateName({ status, asStatus }: { status?: string; asStatus?: string }): string {
  const name = nameOf(STATUS_NAMES, status, OTHER_NAME);
  return status === '6' || status === '7' ? `${name}-${nameOf(AFTER_SALES_NAMES, asStatus, OTHER_NAME)}` : name;
}

/** An entry of the address book as an order keeps it. */
export function receiptOf(entry: Incomplete<AddressDraft>): OrderAttr {
  const { liaison, tel, province, city, area, address } = entriesOf(entry, NO_ADDRESS);
  return {
    receiptName: liaison,
    receiptMobile: tel,
    receiptAddress: province + city + area,
    receiptDetailAddress: address,
  };
}

/** An address in one line, for the clipboard. */
export function getFullAddress(address: Partial<OrderAttr>): string {
  const { receiptName, receiptMobile, receiptAddress, receiptDetailAddress } = address;
  return ['姓名:', receiptName, ',电话:', receiptMobile, ',联系地址:', receiptAddress, receiptDetailAddress].join('');
}
