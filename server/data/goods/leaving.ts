import { refuse } from '../../frame/operation';
import { FORMER_USER } from '../../frame/store';
import { MARKETPLACE, ofUser, sumsOf, transfer, usable } from '../money/ledger';
import { inform } from '../notices';
import { demands, demandsFor } from './demands';
import { allGoods } from './goods';
import { sellersOf, staffEntries } from './staff';

// Whoever has paid a fixed price may ask for good, so its goods need somebody who answers, deleted or not.

/**
 * Pays back the fixed prices of the goods for which nobody is left once this user is gone. Their owner has had the
 * money; when he left before the last of his staff, the marketplace stands in.
 */
export function returnFixedPrices(leaverId: string): void {
  const isDeserted = (goodsId: string) =>
    sellersOf(goodsId).includes(leaverId) && sellersOf(goodsId).every((id) => id === leaverId || id === FORMER_USER);
  const owed = allGoods
    .filter(({ id }) => isDeserted(id))
    .flatMap(({ id, title, ownerId, prices }) =>
      demandsFor(id)
        .filter(({ userId, kinds }) => kinds === 'FIXED' && userId !== leaverId)
        .map(({ id, userId, fen = prices.fixed }) => ({ id, userId, fen, title, isOwn: ownerId === leaverId })),
    );
  const own = usable(ofUser(leaverId));
  const debt = owed.reduce((sum, { fen, isOwn }) => sum + (isOwn ? fen : 0), 0);
  const missing = debt - sumsOf(own.holder).usable;
  if (missing > 0) refuse(`有学员付过包教包会，注销前需退还${debt / 100}元，请先充值${missing / 100}元`);
  for (const { id, userId, fen, title, isOwn } of owed) {
    const from = isOwn ? own : MARKETPLACE;
    transfer({ from, to: usable(ofUser(userId)), fen, title: `${title}（包教包会）退款`, purpose: 'refund' });
    demands.remove(id);
    inform(userId, '商品服务', `包教包会已结束：${title}`, `已没有老师可以答疑，您付的${fen / 100}元已退回余额。`);
  }
}

/** Under a new number the user goes on answering for others' goods, and for the own ones, which are deleted by then. */
export function handOverGoods(userId: string, heirId: string): void {
  for (const { id, goodsId } of staffEntries.filter((entry) => entry.userId === userId))
    if (sellersOf(goodsId).includes(heirId)) staffEntries.remove(id);
    else staffEntries.update(id, { userId: heirId });
  for (const { id } of allGoods.filter(({ ownerId }) => ownerId === userId)) allGoods.update(id, { ownerId: heirId });
}
