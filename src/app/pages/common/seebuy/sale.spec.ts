/*
 * Enters a purchase room as the seller, with scripted records and simulated time, and checks how
 * `Sale` finds goods and buyer and how often it asks.
 */
import { describe, expect, it } from 'vitest';
import { LINE_MS, pass, setUpRoom } from '../../../../testing/room-test-bed';
import { Sale } from './sale';
import { silence } from '../../../../testing/app-test-bed';

const RECORDS = {
  'goods/seek': { code: 200, data: { id: '7' } },
  'questions/905': { code: 200, data: { askerId: '12' } },
};

function enterAsSeller(roomId: string, records: Record<string, object> = RECORDS) {
  const { answers, enter } = setUpRoom(records);
  const { room, create, seen, posted } = enter('seller', { roomId, type: 'buy', key: '7', initiator: '1' });
  return { answers, seen, posted, sale: create(() => new Sale(room)) };
}

describe('the seller in a purchase room', () => {
  // "905" leads to a question, whose `askerId` is the buyer; "B34" carries the buyer's id in the
  // name itself.
  it.each([
    ['905', '12'],
    ['B34', '34'],
  ])('finds the buyer of the room %s', async (roomId, buyer) => {
    const { sale } = enterAsSeller(roomId);
    await pass(LINE_MS);
    expect(sale.buyer()).toBe(buyer);
  });

  // Goods and question fail separately, hence two toasts, and no more of them within ten seconds.
  // Once the records answer, both values arrive within three seconds.
  it('reads again what failed on entering, and says so once', async () => {
    const failure = silence('网络异常');
    const { sale, answers, seen } = enterAsSeller('905', { 'goods/seek': failure, 'questions/905': failure });
    await pass(10_000);
    expect(seen).toEqual(['toast 网络异常', 'toast 网络异常']);
    Object.assign(answers, RECORDS);
    await pass(3000);
    expect([sale.goods()?.id, sale.buyer()]).toEqual(['7', '12']);
  });

  // Over a minute the refused goods are asked for just twice, with one toast.
  it('asks a server that has said no only when the line has opened', async () => {
    const { posted, seen } = enterAsSeller('B12', { 'goods/seek': { code: 500, msg: '商品已删除' } });
    await pass(60_000);
    expect([posted, seen]).toEqual([Array(2).fill(['goods/seek', { id: '7' }]), ['toast 商品已删除']]);
  });
});
