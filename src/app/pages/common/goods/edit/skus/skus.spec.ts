import { describe, expect, it } from 'vitest';
import { withScriptedServer } from '../../../../../../testing/scripted-server';
import type { GoodsInfo } from '@/records/goods';
import { GoodsForm } from '../goods-form';
import { LabelList } from '../label-list';
import { Skus } from './skus';

const [LOAD, SAVE] = ['/velko/goods/loadSku', '/velko/goods/saveSku'];
const STORED = { id: '7', kinds: 'P', title: '错题本', content: '<p>两册</p>', logo: 'a.jpg' } as GoodsInfo;
const SKU = { id: '1', spuId: '7', status: '0' as const, url: 'a.jpg', name: '两册', price: 19.9, stock: 5 };

/** The item whose form is open, with what its seller has typed since. Three of its pieces are sold by now. */
function saving(typed: object, opened: object = SKU) {
  const server = withScriptedServer(() => new Skus(new GoodsForm(new LabelList(), STORED)));
  const skus = server.subject;
  skus.opened.set(opened);
  void skus.save({ ...SKU, ...opened, ...typed });
  return { ...server, skus };
}

describe('the stock of a sale item', () => {
  it('stays as it is by now when he changes only the price', async () => {
    const { agree } = saving({ price: 25 });
    await agree(LOAD, [{ ...SKU, stock: 2 }]);
    expect(await agree(SAVE, '1')).toMatchObject([{ id: '1', price: 25, stock: 2 }]);
  });

  it.each([
    ['he has counted anew', { stock: 6 }, SKU],
    ['he makes it unlimited', { stock: null }, SKU],
    ['it has no limit', { stock: null }, { ...SKU, stock: undefined }],
  ])('is what the form says when %s', async (_, typed, opened) => {
    const { agree } = saving(typed, opened);
    expect(await agree(SAVE, '1')).toMatchObject([typed]);
  });

  it('is not guessed when it can’t be read: the form stays, and says why', async () => {
    const { skus, refuse, take, utils } = saving({ price: 25 });
    await refuse(LOAD, '网络异常');
    expect([await take(SAVE), utils.showToast.mock.calls, skus.opened()]).toEqual([[], [['网络异常']], SKU]);
  });
});
