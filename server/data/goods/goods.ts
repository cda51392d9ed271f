import type { GoodsDraft, GoodsInfo, GoodsState } from '@/records/goods';
import { onDeadline } from '../../frame/deadlines';
import { refuse } from '../../frame/operation';
import { reviewEndFromNow } from '../../frame/settings';
import { Kind, type Fresh, type Stored } from '../../frame/store';
import { answererOf } from '../identities';
import { placeOf } from '../labels';
import { faceOf } from '../users';

/** In fen; 0 is not set. For the whole video, one question, one minute, and all questions. */
export type GoodsPrices = Record<'play' | 'one' | 'time' | 'fixed', number>;

/** What the owner decides about a goods. */
export interface Written extends Omit<GoodsDraft, 'id' | 'pricePlay' | 'priceOne' | 'priceTime' | 'priceFixed'> {
  prices: GoodsPrices;
}

/** A service or product as it is stored. */
export interface Goods
  extends
    Stored,
    Written,
    Pick<GoodsInfo, 'resume' | 'ownerId' | 'goodjob' | 'favorites' | 'appraise' | 'share' | 'grade'> {
  state: GoodsState;
  /** When the running review ends, in milliseconds. */
  reviewEnd?: number;
  /** The record stays for its orders and for those who have paid for it. */
  isDeleted?: true;
}

export const allGoods = new Kind<Goods>('goods', { parties: ['ownerId'] });

onDeadline(
  allGoods,
  ({ state, reviewEnd }) => (state === '0' ? reviewEnd : undefined),
  ({ id }) => allGoods.update(id, { state: '1', reviewEnd: undefined }),
);

export const GONE_TEXT = '商品不存在或已下架';

/** The goods of this id, even a deleted one. */
export function requireGoods(id: string): Readonly<Goods> {
  return allGoods.get(id) ?? refuse(GONE_TEXT);
}

export function requireUndeleted(id: string): Readonly<Goods> {
  const goods = requireGoods(id);
  return goods.isDeleted ? refuse(GONE_TEXT) : goods;
}

/** For all that takes money or starts a dispatch. */
export function requireOnSale(id: string): Readonly<Goods> {
  const goods = requireUndeleted(id);
  return goods.state === '-1' ? refuse('商品未通过审核') : goods;
}

export function requireOwn(id: string, userId: string): Readonly<Goods> {
  const goods = requireUndeleted(id);
  return goods.ownerId === userId ? goods : refuse('只能修改自己发布的商品');
}

/** What a user has published and not deleted, in every state. */
export function goodsOwnedBy(userId: string): Readonly<Goods>[] {
  return allGoods.filter(({ ownerId, isDeleted }) => ownerId === userId && !isDeleted);
}

/** Whether the lists show it to others. */
export function isPublic({ state, isDeleted }: Goods): boolean {
  return state === '1' && !isDeleted;
}

const newReview = () => ({ state: '0' as const, reviewEnd: reviewEndFromNow() });

/** A goods as it starts: under review, and unknown to everybody. */
function newGoods(ownerId: string, written: Written): Fresh<Goods> {
  const counters = { goodjob: 0, favorites: 0, appraise: 0, share: 0, grade: 0 };
  return { ...written, ...counters, ownerId, resume: '', ...newReview() };
}

/** Publishes a goods, or changes the one of `id`. That keeps its state, unless it was returned: its correction is reviewed. */
export function saveGoods(userId: string, id: string, written: Written): Readonly<Goods> {
  // Orders hang on a product's items, and what users have paid for on a service's prices.
  const stored = id ? requireOwn(id, userId) : undefined;
  if (stored && stored.kinds !== written.kinds) refuse('服务与商品不能互相更改');
  if (answererOf(userId, written.labelCode)?.state !== '2') refuse('请先通过此项审核');
  if (!stored) return allGoods.add(newGoods(userId, written));
  return allGoods.update(id, { ...written, ...(stored.state === '-1' && newReview()) });
}

export function deleteGoods({ id }: Goods): void {
  allGoods.update(id, { isDeleted: true });
}

export function goodsInfo({ prices, reviewEnd, isDeleted, ...goods }: Goods): GoodsInfo {
  const { sceneName, labelName } = placeOf(goods.labelCode);
  const { name, avatar } = faceOf(goods.ownerId);
  const yuan = (fen: number) => fen / 100 || undefined;
  return {
    ...goods,
    sceneName,
    labelName,
    ownerName: name,
    ownerAvatar: avatar,
    pricePlay: yuan(prices.play),
    priceOne: yuan(prices.one),
    priceTime: yuan(prices.time),
    priceFixed: yuan(prices.fixed),
    viewCount: 0,
  };
}
