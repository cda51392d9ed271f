import type { AppraiseDraft, GoodsAppraise } from '@/records/goods';
import { refuse } from '../../frame/operation';
import { Kind, type Fresh, type Stored } from '../../frame/store';
import { orders, requireAppraisable } from '../orders/orders';
import { HOME_CITY, faceOf, requireUser } from '../users';
import { allGoods, requireUndeleted } from './goods';

/** A comment on a goods, or with `orderId` and `grade` its buyer's verdict. */
export type Appraisal = Omit<GoodsAppraise, 'userName' | 'userAvatar'> & Stored;

const appraisals = new Kind<Appraisal>('goodsAppraisal', { parties: ['userId'] });

export const appraisalsOf = appraisals.index(({ goodsId }) => [goodsId]);

export function hasAppraised(userId: string, goodsId: string): boolean {
  return appraisalsOf(goodsId).some((appraisal) => appraisal.userId === userId);
}

export function appraisalOfOrder(orderId: string): Readonly<Appraisal> | undefined {
  return appraisalsOf(orders.get(orderId)?.goodsId ?? '').find((appraisal) => appraisal.orderId === orderId);
}

export function addAppraisal(fresh: Omit<Fresh<Appraisal>, 'location'>): Readonly<Appraisal> {
  const appraisal = appraisals.add({ ...fresh, location: requireUser(fresh.userId).cityName || HOME_CITY.cityName });
  recount(appraisal.goodsId);
  return appraisal;
}

/** Adds an appraisal, or changes the one of `id`. An order has only one, so a second changes the first. */
export function saveAppraisal(userId: string, draft: AppraiseDraft): Readonly<Appraisal> {
  const { goodsId, orderId, grade, content } = draft;
  const id = draft.id || (orderId && appraisalOfOrder(orderId)?.id);
  if (id) return change(requireOwn(id, userId), draft);
  if (!orderId) return addAppraisal({ userId, goodsId: requireUndeleted(goodsId).id, content });
  if (requireAppraisable(orderId, userId).goodsId !== goodsId) refuse('订单与商品不符');
  orders.update(orderId, { evaluationStatus: '1' });
  return addAppraisal({ userId, goodsId, orderId, grade, content });
}

export function deleteAppraisal(id: string, userId: string): void {
  const { goodsId, orderId } = requireOwn(id, userId);
  appraisals.remove(id);
  if (orderId) orders.update(orderId, { evaluationStatus: '0' });
  recount(goodsId);
}

/** Takes away what a leaver has written and shown. The stars of what they have bought stay, for they are the seller's. */
export function forgetAppraisals(userId: string): void {
  for (const { id, orderId, goodsId } of appraisals.filter((appraisal) => appraisal.userId === userId)) {
    if (orderId) appraisals.update(id, { content: '', location: '' });
    else appraisals.remove(id);
    recount(goodsId);
  }
}

/** Only its author learns which order it belongs to. */
export function appraisalRow({ orderId, ...appraisal }: Appraisal, readerId: string): GoodsAppraise {
  const { name, avatar } = faceOf(appraisal.userId);
  return { ...appraisal, ...(appraisal.userId === readerId && { orderId }), userName: name, userAvatar: avatar };
}

function requireOwn(id: string, userId: string): Readonly<Appraisal> {
  const appraisal = appraisals.get(id) ?? refuse('评论不存在');
  return appraisal.userId === userId ? appraisal : refuse('只能修改或删除自己的评论');
}

function change({ id, goodsId, orderId }: Appraisal, { content, grade }: AppraiseDraft): Readonly<Appraisal> {
  const changed = appraisals.update(id, { content, ...(orderId && { grade }) });
  recount(goodsId);
  return changed;
}

function recount(goodsId: string): void {
  const all = appraisalsOf(goodsId);
  const stars = all.flatMap(({ grade }) => grade ?? []);
  const grade = stars.reduce((sum, count) => sum + count, 0) / (stars.length || 1);
  allGoods.update(goodsId, { appraise: all.length, grade });
}
