/*
 * Sends each step in an order's life as a POST of its own, and reads orders, their counts and
 * their after-sales record by further POSTs. Whether a step fits the order's status is not checked
 * here, and no state is kept, so a caller that shows the order has to load it again after a step.
 * Refund and return both go from applying or cancelling to a decision; a return then continues
 * with `sendReturn` and `completedReturn`.
 */
import { Injectable, inject } from '@angular/core';
import type { Data, Once, Page } from '@/records/api-response';
import { HttpService } from '@/services/core/http.service';
import {
  type AfterSalesDecision,
  type Appointment,
  type DeliveryInfo,
  type MallOrder,
  type OrderAfterSales,
  type OrderAttr,
  type OrderCount,
  type OrderQuery,
  type OrderSide,
  type Purchase,
  type Shipment,
} from '@/records/mall';
import type { Maybe } from '@/basics/values';

/**
 * For the steps that need nothing but the order's id. Calls that need more add their fields to it.
 */
type OrderId = { id: string };

/** Orders of products, from the purchase to the receipt, a refund or a return. */
@Injectable({ providedIn: 'root' })
export class MallService {
  private readonly http = inject(HttpService);

  myOrder = (query: OrderQuery) => this.http.post<Page<MallOrder>>('/velko/mall/myOrder', query);
  groupCount = (body: OrderSide) => this.http.postList<OrderCount>('/velko/mall/groupCount', body);
  /**
   * `data` may be empty, which means that no order matched; `getOrderInfo` is typed to have one.
   */
  searchOrder = (body: Pick<MallOrder, 'goodsId' | 'customerId' | 'status'>) =>
    this.http.post<Data<Maybe<MallOrder>>>('/velko/mall/searchOrder', body);
  getOrderInfo = (body: OrderId) => this.http.post<Data<MallOrder>>('/velko/mall/getOrderInfo', body);
  getOrderAttr = (body: OrderId) => this.http.post<Data<OrderAttr>>('/velko/mall/getOrderAttr', body);

  buyGoods = (body: Once<Purchase>) => this.http.post<Data<string>>('/velko/mall/buy', body);
  /** Saves the seller's `notes`. */
  mark = (body: MallOrder) => this.http.post('/velko/mall/mark', body);
  appoint = (body: Appointment) => this.http.post('/velko/mall/appoint', body);
  delivery = (body: DeliveryInfo) => this.http.post('/velko/mall/delivery', body);
  receipt = (body: OrderId) => this.http.post('/velko/mall/receipt', body);
  deleteOrder = (body: OrderId) => this.http.post('/velko/mall/deleteOrder', body);

  applyRefund = (body: OrderId) => this.http.post('/velko/mall/applyRefund', body);
  cancelRefund = (body: OrderId) => this.http.post('/velko/mall/cancelRefund', body);
  procRefund = (body: AfterSalesDecision) => this.http.post('/velko/mall/procRefund', body);

  applyReturn = (body: OrderId) => this.http.post('/velko/mall/applyReturn', body);
  cancelReturn = (body: OrderId) => this.http.post('/velko/mall/cancelReturn', body);
  /** A seller who agrees names the address for the return. */
  procReturn = (body: AfterSalesDecision & { afterSales?: OrderAttr }) =>
    this.http.post('/velko/mall/procReturn', body);
  getOrderAfterSales = (body: OrderId) =>
    this.http.post<Data<Maybe<OrderAfterSales>>>('/velko/mall/getOrderAfterSales', body);
  /**
   * `afterSales` holds a shipment here, but an `OrderAttr` in `procReturn`: the same key with two
   * shapes.
   */
  sendReturn = (body: OrderId & { afterSales: Shipment }) => this.http.post('/velko/mall/sendReturn', body);
  completedReturn = (body: OrderId) => this.http.post('/velko/mall/completedReturn', body);
}
