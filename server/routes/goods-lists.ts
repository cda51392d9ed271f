import type { Page } from '@/records/api-response';
import type { GoodsInfo } from '@/records/goods';
import { hasBought } from '../data/goods/goods-access';
import { allGoods, goodsInfo, goodsOwnedBy, isPublic, requireGoods, type Goods } from '../data/goods/goods';
import { marksOf, type MarkKind } from '../data/goods/marks';
import { rosterOf } from '../data/rosters';
import { users } from '../data/users';
import { filter, text } from '../frame/fields';
import type { Fields, Operation, Routes } from '../frame/operation';
import { page } from '../frame/paging';

/** The code of the label that stands for all. */
const ALL_LABELS = 'suggest';

export const goodsLists: Routes = {
  'POST /velko/goods/my': ({ userId, body }): Page<GoodsInfo> => pageOf(goodsOwnedBy(userId), body),
  'POST /velko/goods/myGoodjob': marked('goodjob'),
  'POST /velko/goods/myFavorites': marked('favorites'),
  'POST /velko/goods/discover': ({ body }): Page<GoodsInfo> => pageOf(allGoods.filter(isPublic), body),
  'POST /velko/goods/search': ({ body }): Page<GoodsInfo> => pageOf(allGoods.filter(isPublic), body),
  'POST /velko/goods/follow': ({ userId, body }): Page<GoodsInfo> => {
    const followed = new Set(rosterOf(userId, 'follow').map(({ partnerId }) => partnerId));
    return pageOf(
      publicOf((ownerId) => followed.has(ownerId)),
      body,
    );
  },
  'POST /velko/goods/locality': ({ body }): Page<GoodsInfo> => {
    const cityCode = filter(body['cityCode']);
    return pageOf(
      publicOf((ownerId) => !cityCode || users.get(ownerId)?.cityCode === cityCode),
      body,
    );
  },
};

function publicOf(isWanted: (ownerId: string) => boolean): Readonly<Goods>[] {
  return allGoods.filter((goods) => isPublic(goods) && isWanted(goods.ownerId));
}

/** Ordered by when the mark was set, the latest first. Whoever has bought there still finds a deleted goods here. */
function marked(kind: MarkKind): Operation<Page<GoodsInfo>> {
  return ({ userId, body }) => {
    const isWanted = sentFilter(body);
    const listed = marksOf(userId, kind)
      .map(({ goodsId, createTime }) => ({ createTime, goods: requireGoods(goodsId) }))
      .filter(({ goods }) => (isPublic(goods) || hasBought(userId, goods.id)) && isWanted(goods));
    const { rows, total } = page(listed, body);
    return { rows: rows.map(({ goods }) => goodsInfo(goods)), total };
  };
}

function pageOf(found: readonly Goods[], body: Fields): Page<GoodsInfo> {
  const { rows, total } = page(found.filter(sentFilter(body)), body);
  return { rows: rows.map(goodsInfo), total };
}

/** Every list takes a part of the title, and one or several labels. */
function sentFilter(body: Fields): (goods: Goods) => boolean {
  const part = text(body['title']).trim().toLowerCase();
  const codes = filter(body['labelCode'])?.split(',') ?? [ALL_LABELS];
  return ({ title, labelCode }) =>
    (codes.includes(ALL_LABELS) || codes.includes(labelCode)) && (!part || title.toLowerCase().includes(part));
}
