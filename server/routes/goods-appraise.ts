import type { Maybe } from '@/basics/values';
import type { Data, Page } from '@/records/api-response';
import type { GoodsAppraise } from '@/records/goods';
import { requireReadable } from '../data/goods/goods-access';
import { appraisalOfOrder, appraisalRow, appraisalsOf, deleteAppraisal, saveAppraisal } from '../data/goods/appraisals';
import { text, wholeNumber } from '../frame/fields';
import { taking, type Routes } from '../frame/operation';
import { page } from '../frame/paging';

/** A text of 4,000 characters as JSON, with the addresses of its pictures and video. */
const MAX_CONTENT_LENGTH = 10_000;
const FULL_STARS = 5;

export const goodsAppraise: Routes = {
  'POST /velko/goodsAppraise/load': ({ userId, body }): Page<GoodsAppraise> => {
    const { rows, total } = page(appraisalsOf(requireReadable(text(body['goodsId']), userId).id), body);
    return { rows: rows.map((row) => appraisalRow(row, userId)), total };
  },
  'POST /velko/goodsAppraise/withOrder': ({ userId, body }): Data<Maybe<GoodsAppraise>> => {
    const appraisal = appraisalOfOrder(text(body['orderId']));
    return { data: appraisal?.userId === userId ? appraisalRow(appraisal, userId) : null };
  },
  'POST /velko/goodsAppraise/save': taking(4 * MAX_CONTENT_LENGTH, ({ userId, body }): Data<string> => ({
    data: saveAppraisal(userId, {
      id: text(body['id']),
      goodsId: text(body['goodsId']),
      orderId: text(body['orderId']),
      grade: wholeNumber(body['grade'] ?? FULL_STARS, 1, FULL_STARS, '请给星级评分'),
      content: text(body['content'], MAX_CONTENT_LENGTH),
    }).id,
  })),
  'POST /velko/goodsAppraise/delete': ({ userId, body }): void => deleteAppraisal(text(body['id']), userId),
};
