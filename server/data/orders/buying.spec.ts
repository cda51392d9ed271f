import { describe, expect, it } from 'vitest';
import type { Data } from '@/records/api-response';
import { FORMER_USER } from '../../frame/store';
import { MINUTE, timeOf } from '../../frame/time';
import { newsOf } from '../../push/testing';
import { GOODS, SKUS } from '../../seeds/goods-table';
import { PEOPLE } from '../../seeds/people';
import { pay as payPage } from '../../site/pay';
import { call, setUsableFen, usableFen, useSeededServer } from '../../testing';
import { bindMobile, closeAccount } from '../accounts';
import { allGoods } from '../goods/goods';
import { requireSku, skus } from '../goods/skus';
import { heldFor, ofUser, onway } from '../money/ledger';
import { bar, pass, useStillClock } from '../questions/testing';
import { orders } from './orders';
import { ADDRESS, PARCEL, buy, buyer, mall, owner, paidOrder, pay, readOrder, stranger } from './testing';

useSeededServer();
useStillClock();

const { notebook, notebookBox, compass } = SKUS;
const pieces = (num: unknown, price = 19.9) => ({ price, skuList: [{ skuId: notebook.id, num }] });
const stock = () => requireSku(notebook.id).stock;

/** Hands an order to the simulated Alipay, and answers the way to pay it there. */
async function atAlipay(userId: string, id: string): Promise<() => Promise<string>> {
  const sent = { out_trade_no: `BG${id}` };
  const { data } = await call<Data<{ orderUrl: string }>>(userId, 'POST /velko/finance/alipayUnifiedOrder', sent);
  return async () => {
    const request = { method: 'POST', headers: { accept: 'application/json' } };
    const response = await payPage.request(`/${data.orderUrl.split('/').at(-1)}`, request);
    return ((await response.json()) as { msg: string }).msg;
  };
}

describe('buying', () => {
  it('copies title and lines from the stored goods, and keeps them when that changes or goes', async () => {
    const skuList = [
      { skuId: notebook.id, num: 3, price: 0.01, skuName: '别的' },
      { skuId: notebookBox.id, num: 1 },
    ];
    const { data: id } = await buy(buyer, { title: '别的', price: 104.7, skuList, customerId: stranger, status: '2' });
    skus.remove(notebook.id);
    allGoods.update(GOODS.product.id, { title: '新名字', isDeleted: true });
    expect(await readOrder(buyer, id)).toMatchObject({
      title: '错题本套装',
      price: 104.7,
      status: '1',
      customerId: buyer,
      orderAttr: ADDRESS,
      skuList: [{ skuName: notebook.name, skuSpecs: notebook.subtitle, price: 19.9, num: 3 }, { price: 45 }],
    });
  });

  it.each<[string, object, string]>([
    ['another total', { price: 59.69 }, '价格已变化'],
    ['no pieces', pieces(0), '请确认数量'],
    ['half a piece', pieces(0.5, 9.95), '请确认数量'],
    ['fewer than none', pieces(-1), '请确认数量'],
    ['more than the stock', pieces(121, 2407.9), '库存不足'],
    ['no lines', { skuList: 'x' }, '请先购买商品'],
    ['a line twice', { price: 39.8, skuList: [...pieces(1).skuList, ...pieces(1).skuList] }, '不能重复'],
    ['a SKU of another goods', { price: 6.5, skuList: [{ skuId: compass.id, num: 1 }] }, '不属于该商品'],
    ['an incomplete address', { orderAttr: { ...ADDRESS, receiptMobile: ' ' } }, '请确认送货地址'],
    ['no address', { orderAttr: null }, '请确认送货地址'],
  ])('refuses %s', async (_, changes, reason) => {
    expect((await buy(buyer, changes)).msg).toContain(reason);
    expect((await mall(buyer, 'groupCount')).data).toEqual([]);
  });

  it('refuses the owner, whom he has barred and a stock of 0, and knows no limit without a stock', async () => {
    expect((await buy(owner)).msg).toBe('不能购买自己的商品');
    bar(owner, stranger);
    expect((await buy(stranger)).msg).toBe('双方在黑名单中，不能购买');
    skus.update(notebook.id, { stock: 0 });
    expect((await buy()).msg).toContain('库存不足');
    skus.update(notebook.id, { stock: undefined });
    expect([(await readOrder(buyer, await paidOrder())).status, stock()]).toEqual(['2', undefined]);
  });
});

describe('paying', () => {
  it('takes money and stock once, and puts the price on the way to the owner', async () => {
    const [{ data: id }, earned] = [await buy(), usableFen(owner)];
    expect([stock(), (await pay(stranger, id)).code]).toEqual([120, 500]);
    await Promise.all([pay(buyer, id), pay(buyer, id)]);
    expect([usableFen(buyer), usableFen(owner), stock()]).toEqual([80_00 - 59_70, earned, 117]);
    expect(heldFor(id)).toEqual([{ place: onway(ofUser(owner)), fen: 59_70 }]);
    expect(await readOrder(buyer, id)).toMatchObject({ status: '2', payType: 'balance', payTime: expect.any(String) });
  });

  it('tells the owner once that he has to ship, however often the payment is reported', async () => {
    const { data: id } = await buy();
    const payOutside = await atAlipay(buyer, id);
    const report = async () => {
      await payOutside();
      return pay(buyer, id);
    };
    expect((await newsOf(report, owner)).news).toEqual([
      '新订单：错题本套装',
      expect.stringContaining('请在15天内发货'),
    ]);
  });

  it('gives the last pieces to the first who pays, and takes nothing from the second', async () => {
    skus.update(notebook.id, { stock: 3 });
    const [{ data: first }, { data: second }] = [await buy(stranger), await buy()];
    const [payFirst, paySecond] = [await atAlipay(stranger, first), await atAlipay(buyer, second)];
    await payFirst();
    expect(await readOrder(stranger, first)).toMatchObject({ status: '2', payType: 'alipay', paySn: `BG${first}` });
    for (const msg of [await paySecond(), (await pay(buyer, second)).msg]) expect(msg).toContain('库存不足');
    expect([usableFen(buyer), stock(), heldFor(second)]).toEqual([80_00, 0, []]);
    expect((await readOrder(buyer, second)).status).toBe('1');
  });

  it('takes no money for a goods that has been deleted since', async () => {
    const { data: id } = await buy();
    allGoods.update(GOODS.product.id, { isDeleted: true });
    expect([(await pay(buyer, id)).msg, (await buy()).code, usableFen(buyer)]).toEqual([
      '商品不存在或已下架',
      500,
      80_00,
    ]);
  });

  it('cancels an order that is unpaid for 30 minutes, by its stored record alone', async () => {
    const [{ data: id }, paid] = [await buy(), await paidOrder()];
    const payOutside = await atAlipay(buyer, id);
    pass(29 * MINUTE);
    expect((await readOrder(buyer, id)).status).toBe('1');
    orders.unload();
    pass(60 * MINUTE);
    const { status, createTime, cancelTime = '' } = await readOrder(buyer, id);
    expect([status, timeOf(cancelTime) - timeOf(createTime)]).toEqual(['5', 30 * MINUTE]);
    expect([(await pay(buyer, id)).msg, await payOutside()]).toEqual(['订单已取消', '订单已取消']);
    expect((await readOrder(buyer, paid)).status).toBe('2');
  });
});

describe('leaving an account', () => {
  const [customer, seller] = [PEOPLE.blankPupil.id, PEOPLE.blankTeacher.id];

  it('is refused to both sides while a price is on the way; the order then outlives its buyer', async () => {
    allGoods.update(GOODS.product.id, { ownerId: seller });
    setUsableFen(customer, 60_00);
    const id = await paidOrder(customer);
    for (const userId of [customer, seller]) {
      expect(() => closeAccount(userId)).toThrow(/进行中的订单|在途/);
      expect(() => bindMobile(userId, stranger)).toThrow(/进行中的订单|在途/);
    }
    await mall(seller, 'delivery', { id, ...PARCEL });
    await mall(customer, 'receipt', { id });
    setUsableFen(customer, 0);
    closeAccount(customer);
    expect(await readOrder(seller, id)).toMatchObject({ status: '4', customerId: FORMER_USER });
  });

  it('cancels its unpaid orders, bought or sold', async () => {
    allGoods.update(GOODS.product.id, { ownerId: seller });
    const [{ data: bought }, { data: sold }] = [await buy(customer), await buy(buyer)];
    closeAccount(customer);
    expect([(await readOrder(seller, bought)).status, (await readOrder(seller, sold)).status]).toEqual(['5', '1']);
    closeAccount(seller);
    expect([(await readOrder(buyer, sold)).status, (await pay(buyer, sold)).msg]).toEqual(['5', '订单已取消']);
  });

  it('takes a running order along to a free number', async () => {
    const [id, mobile] = [await paidOrder(), '13900001234'];
    bindMobile(buyer, mobile);
    await mall(mobile, 'applyRefund', { id });
    await mall(owner, 'procRefund', { id, asStatus: '2' });
    expect(usableFen(mobile)).toBe(80_00);
  });
});
