import type { GoodsDemand } from '@/records/goods';
import { refuse } from '../../frame/operation';
import { Kind, atomic, type Stored } from '../../frame/store';
import { ofUser, transfer, usable } from '../money/ledger';
import { isBlacklisted } from '../rosters';
import { requireGoods, requireOnSale, type Goods } from './goods';
import { sellersOf } from './staff';

/** Says that a user has paid for the whole video of a service, or its fixed price. */
interface Demand extends Stored, GoodsDemand {
  userId: string;
  goodsId: string;
  /** What it has cost. Older data folders don't say. */
  fen?: number;
  /** The film that was paid for, which its goods may lose. */
  videoUrl?: string;
}

type Wanted = Pick<Demand, 'userId' | 'goodsId' | 'kinds'>;

const CHANGED_GOODS_TEXT = '商品价格已变化，请重新打开商品';
export const UNPRICED_TEXT = '该商品没有设置此项价格';

const ITEMS = { PLAY: { price: 'play', name: '视频' }, FIXED: { price: 'fixed', name: '包教包会' } } as const;

export const demands = new Kind<Demand>('goodsDemand', { owners: ['userId'] });
const demandsOfUser = demands.index(({ userId }) => [userId]);
export const demandsFor = demands.index(({ goodsId }) => [goodsId]);

export function demandsOf(userId: string, goodsId: string): Readonly<Demand>[] {
  return demandsOfUser(userId).filter((demand) => demand.goodsId === goodsId);
}

export function hasPaid({ userId, goodsId, kinds }: Wanted): boolean {
  return demandsOf(userId, goodsId).some((demand) => demand.kinds === kinds);
}

/** Pays the owner the stored price, once and without commission. `agreedFen` is the one that the buyer has seen. */
export function payDemand(wanted: Wanted, agreedFen?: number): void {
  if (hasPaid(wanted)) return;
  const { kinds, title, prices, videoUrl, ownerId } = requireOnSale(wanted.goodsId);
  const isBarred = sellersOf(wanted.goodsId).every((sellerId) => isBlacklisted(wanted.userId, sellerId));
  // A film plays all the same, but nobody would ever answer the questions that a fixed price pays for.
  if (isBarred && wanted.kinds === 'FIXED') refuse('双方在黑名单中，不能购买');
  const { price, name } = ITEMS[wanted.kinds];
  // A goods keeps the prices of a video or a kind that it no longer has.
  if (kinds !== 'S' || !prices[price] || (price === 'play' && !videoUrl)) refuse(UNPRICED_TEXT);
  if (prices[price] !== (agreedFen ?? prices[price])) refuse(CHANGED_GOODS_TEXT);
  const [from, to] = [usable(ofUser(wanted.userId)), usable(ofUser(ownerId))];
  transfer({ from, to, fen: prices[price], title: `${title}（${name}）`, purpose: 'earning' });
  demands.add({ ...wanted, fen: prices[price], ...(price === 'play' && { videoUrl }) });
}

/** The film that a user finds at a goods. Who has paid for one that its owner has taken out keeps it. */
export function filmFor(userId: string, { id, ownerId, videoUrl }: Goods): string {
  if (videoUrl || ownerId === userId) return videoUrl;
  return demandsOf(userId, id).find(({ kinds }) => kinds === 'PLAY')?.videoUrl ?? '';
}

/** Notes the films of an older data folder with the payments for them, once. */
export function noteOldFilms(): void {
  const unnoted = demands.filter(({ kinds, videoUrl }) => kinds === 'PLAY' && videoUrl === undefined);
  atomic(() => unnoted.forEach(({ id, goodsId }) => demands.update(id, { videoUrl: requireGoods(goodsId).videoUrl })));
}

/** What an account has paid for goes with its money to the account that it is merged into. */
export function handOverDemands(userId: string, heirId: string): void {
  for (const { id, goodsId, kinds } of [...demandsOfUser(userId)])
    if (!hasPaid({ userId: heirId, goodsId, kinds })) demands.update(id, { userId: heirId });
}
