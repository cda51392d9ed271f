/*
 * Checks the display name of an order's state and the one-line form of an address.
 */
import { describe, expect, it } from 'vitest';
import { getFullAddress, getOrderStateName } from './mall';

describe('getOrderStateName', () => {
  // The after-sales status counts only for 6 and 7, so "9" leaves status 2 unchanged.
  it.each([
    ['2', '9', '待发货'],
    ['6', '0', '退款-待处理'],
    ['7', '9', '退货-已完成'],
    ['7', undefined, '退货-其它'],
    ['8', '0', '其它'],
    [undefined, undefined, '其它'],
  ])('%j with %j is "%s"', (status, asStatus, name) => expect(getOrderStateName({ status, asStatus })).toBe(name));
});

describe('getFullAddress', () => {
  // Missing parts leave their labels standing, since join writes undefined as nothing.
  it.each([
    [
      { receiptName: 'A', receiptMobile: 'P', receiptAddress: 'R', receiptDetailAddress: 'S' },
      '姓名:A,电话:P,联系地址:RS',
    ],
    [{ receiptName: 'A' }, '姓名:A,电话:,联系地址:'],
  ])('writes %j as "%s"', (address, line) => expect(getFullAddress(address)).toBe(line));
});
