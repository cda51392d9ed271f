import { describe, expect, it, vi } from 'vitest';
import { silence } from '../../../../../testing/app-test-bed';
import { withScriptedServer } from '../../../../../testing/scripted-server';
import type { GoodsDemand, GoodsInfo } from '@/records/goods';
import { DispatchFollower } from '@/shared/asking/dispatch-follower';
import { GoodsAsking } from './goods-asking';
import { Purchases } from './purchases';

const ALL_PRICES = { priceOne: 12, priceTime: 2, priceFixed: 98 };

/** Taps the ask button before the purchases have come. */
async function tapAsk(fields: Partial<GoodsInfo>, bought: GoodsDemand[] = [], answer?: object) {
  const goods = { id: '7', kinds: 'S', labelCode: 'maths', ownerId: '11', ...fields } as GoodsInfo;
  const askPost = vi.fn().mockResolvedValue(answer);
  const onOutdated = vi.fn();
  const create = () => {
    const purchases = new Purchases(goods);
    void purchases.held.reload();
    return new GoodsAsking(goods, purchases, onOutdated);
  };
  const server = withScriptedServer(create, [{ provide: DispatchFollower, useValue: { askPost } }]);
  void server.subject.start();
  void server.subject.start();
  await server.agree('/velko/goodsDemand/seek', bought);
  return {
    ...server,
    onOutdated,
    asking: server.subject,
    asked: () => askPost.mock.calls.map(([question]) => question),
  };
}

describe('asking from a goods', () => {
  it.each<[string, Partial<GoodsInfo>, GoodsDemand[], object]>([
    ['without a price', {}, [], { kinds: '0', batch: '1', money: undefined }],
    ['by the minute alone', { priceTime: 2, pricePlay: 6 }, [], { kinds: '0', batch: '1', money: 2 }],
    ['by the question alone', { priceOne: 12, priceTime: 0 }, [], { kinds: '0', batch: '0', money: 12 }],
    ['at a lone fixed price', { priceFixed: 30 }, [{ kinds: 'PLAY' }], { kinds: '0', batch: '0', money: 30 }],
    ['with the fixed price paid', ALL_PRICES, [{ kinds: 'FIXED' }], { kinds: '-2', batch: '0' }],
  ])('asks once and at once %s', async (_, prices, bought, terms) => {
    const { asked } = await tapAsk(prices, bought);
    expect(asked()).toMatchObject([{ channelCode: 'CW7', answererId: '11', cfg: '{"online":null}', ...terms }]);
  });

  it('offers the ways that have a price, and names the staff who are online', async () => {
    const { asking, asked, agree } = await tapAsk({ priceOne: 12, priceTime: 2 });
    expect(asking.isMenuOpen()).toBe(true);
    expect(asking.ways.map(({ text }) => text)).toEqual(['单次提问', '计时提问']);
    void asking.onlineStaff.reload();
    await agree('/velko/goods/seekStaffOnline', [{ userId: '12' }, { userId: '13' }]);
    await asking.choose('once');
    expect(asked()).toMatchObject([{ batch: '0', money: 12, cfg: '{"online":"12,13"}' }]);
    expect(asking.isMenuOpen()).toBe(false);
  });

  it.each([
    ['is dearer by now', { code: 500, msg: '价格已变化，请确认后重新提问' }, 1],
    ['has another price than before', { code: 500, msg: '该商品没有设置此项价格' }, 1],
    ['costs more than she has', { code: 500, msg: '余额不足' }, 0],
    ['may have been asked from', silence(), 0],
    ['is asked from', { code: 200, data: '7' }, 0],
  ])('has a goods read anew only after a refusal that speaks of it: it %s', async (_, answer, times) => {
    const { asked, onOutdated } = await tapAsk({}, [], answer);
    expect(asked()).toMatchObject([{ agreedPrice: 0 }]);
    expect(onOutdated).toHaveBeenCalledTimes(times);
  });

  it('sends nothing for a goods without a label', async () => {
    const { asked, utils } = await tapAsk({ labelCode: '' });
    expect(utils.showToast).toHaveBeenCalledWith('请选择项目');
    expect(asked()).toEqual([]);
  });
});

it('takes no money while a failed look-up leaves open what has been paid for', async () => {
  const [seek, pay] = ['/velko/goodsDemand/seek', '/velko/goods/payPlay'];
  const create = () => new Purchases({ id: '7', pricePlay: 6 } as GoodsInfo);
  const { subject: purchases, agree, refuse, take, utils } = withScriptedServer(create);
  const { confirm } = Object.assign(utils, { confirm: vi.fn().mockResolvedValue(true) });
  void purchases.payPlay();
  await refuse(seek, '网络异常');
  expect([await take(pay), utils.showToast.mock.calls]).toEqual([[], [['网络异常']]]);
  void purchases.payPlay();
  await agree(seek, [{ kinds: 'PLAY' }]);
  expect([await take(pay), confirm.mock.calls, purchases.canPlay()]).toEqual([[], [], true]);
});
