import { signal } from '@angular/core';
import { describe, expect, it, vi } from 'vitest';
import type { GoodsSku } from '@/records/goods';
import type { UserAddress } from '@/records/user';
import { withScriptedServer } from '../../../testing/scripted-server';
import { Checkout } from './checkout';

const [BUY, LOAD_SKU, LOAD_ADDRESS] = ['/velko/mall/buy', '/velko/goods/loadSku', '/velko/address/loadMine'];
const GOODS = { id: '7', title: '错题本套装' };
const HOME: UserAddress = {
  id: '1',
  liaison: '小满',
  tel: '139',
  province: '浙江省',
  city: '杭州市',
  area: '西湖区',
  address: '文三路1号',
  kinds: '1',
};

const sku = (id: string, price: number): GoodsSku => ({
  id,
  price,
  spuId: '7',
  skuNo: `No${id}`,
  name: id,
  url: '',
  status: '0',
});
const [book, box, gift] = [sku('book', 19.9), sku('box', 0.1), sku('gift', 0)];

async function openCheckout(addresses = [HOME]) {
  const goods = signal(GOODS);
  const { subject: checkout, ...server } = withScriptedServer(() => new Checkout(() => goods().id, vi.fn()));
  void checkout.addresses.read.reload();
  void checkout.basket.read.reload();
  await server.agree(LOAD_ADDRESS, addresses);
  await server.agree(LOAD_SKU, [book, box, gift]);
  return { ...server, goods, checkout, basket: checkout.basket };
}

describe('buying a product', () => {
  it.each([
    { typed: '3', shown: '3', total: 59.7 },
    { typed: '007', shown: '7', total: 139.3 },
    { typed: '', shown: '', total: 0 },
    { typed: '2.5', shown: '2', total: 39.8 },
    { typed: '-1', shown: '2', total: 39.8 },
    { typed: '1e3', shown: '2', total: 39.8 },
  ])('counts whole pieces, and sums in fen: %o', async ({ typed, shown, total }) => {
    const { basket } = await openCheckout();
    basket.type(book, '2');
    expect([basket.type(book, typed), basket.totalMoney()]).toEqual([shown, total]);
  });

  it('steps on from what was typed, never below nothing, and presets only an empty first item', async () => {
    const { basket } = await openCheckout();
    basket.addUnit(box, -1);
    basket.type(book, '2');
    basket.addUnit(book, 1);
    basket.presetFirst();
    expect([basket.quantityOf(book), basket.quantityOf(box)]).toEqual([3, 0]);
  });

  it('keeps what was chosen when the same goods comes with other marks, and nothing for another', async () => {
    const { goods, basket } = await openCheckout();
    basket.type(book, '2');
    goods.set({ ...GOODS });
    expect(basket.quantityOf(book)).toBe(2);
    goods.set({ ...GOODS, id: '8' });
    expect(basket.quantityOf(book)).toBe(0);
  });

  it.each([
    { addresses: [], chosen: [book], toast: '请确认送货地址' },
    { addresses: [HOME], chosen: [], toast: '请先购买商品' },
    { addresses: [HOME], chosen: [gift], toast: '请确认数量' },
  ])('orders nothing and says $toast', async ({ addresses, chosen, toast }) => {
    const { checkout, basket, utils, take } = await openCheckout(addresses);
    chosen.forEach((item) => basket.addUnit(item, 1));
    await checkout.postBuyGoods(GOODS);
    expect([utils.showToast.mock.calls, await take(BUY)]).toEqual([[[toast]], []]);
  });

  it('orders the chosen items once on a double tap, and keeps them after a refusal', async () => {
    const { checkout, basket, refuse } = await openCheckout();
    basket.type(box, '3');
    basket.type(book, '1');
    void checkout.postBuyGoods(GOODS);
    void checkout.postBuyGoods(GOODS);
    expect(await refuse(BUY)).toMatchObject([
      {
        goodsId: '7',
        price: 20.2,
        skuList: [
          { skuId: 'book', num: 1, price: 19.9 },
          { skuId: 'box', num: 3, price: 0.1 },
        ],
        orderAttr: {
          receiptName: '小满',
          receiptMobile: '139',
          receiptAddress: '浙江省杭州市西湖区',
          receiptDetailAddress: '文三路1号',
        },
      },
    ]);
    expect([basket.totalMoney(), checkout.payment.busy()]).toEqual([20.2, false]);
  });

  it('shows after a refusal what an item costs now, and cost before', async () => {
    const { checkout, basket, refuse, agree } = await openCheckout();
    basket.addUnit(book, 1);
    void checkout.postBuyGoods(GOODS);
    await refuse(BUY, '商品价格已变化，请重新下单');
    await agree(LOAD_SKU, [{ ...book, price: 21 }, box, gift]);
    const formerPrices = basket.skuList().map((item) => basket.formerPrice(item));
    expect([basket.totalMoney(), formerPrices]).toEqual([21, [19.9, undefined, undefined]]);
  });

  it('sends the chosen address as it is by now, and the default one once that is deleted', async () => {
    const school: UserAddress = { ...HOME, id: '2', kinds: '0' };
    const { checkout, agree, utils } = await openCheckout([HOME, school]);
    Object.assign(utils, { confirm: vi.fn().mockResolvedValue(true) });
    const { addresses, addressId } = checkout;
    addressId.set('2');
    addresses.edit({ ...school, address: '文三路3号' });
    void addresses.save();
    await agree('/velko/address/save', '2');
    expect(checkout.receipt()?.receiptDetailAddress).toBe('文三路3号');

    void addresses.delete(school);
    await agree('/velko/address/delete');
    expect(checkout.receipt()?.receiptDetailAddress).toBe('文三路1号');
  });
});
