import type { Data, Page } from '@/records/api-response';
import type { GoodsInfo } from '@/records/goods';
import { LABELS } from '../../seeds/catalogue';
import { call } from '../../testing';

export const OK = '操作成功';
export const DRAFT = { kinds: 'S', title: '新的讲解', content: '<p>内容</p>', labelCode: LABELS.maths.labelCode };

/** Calls an operation whose path goes on from "/velko/goods/". */
export const send = <T = unknown>(userId: string, operation: string, body: object = {}) =>
  call<Data<T>>(userId, `POST /velko/goods/${operation}`, body);

export const seek = (userId: string, id: string) => send<GoodsInfo>(userId, 'seek', { id });

export const publish = async (userId: string, body: object = {}) =>
  (await send<string>(userId, 'save', { ...DRAFT, ...body })).data;

export const list = (userId: string, name: string, query: object = {}) =>
  call<Page<GoodsInfo>>(userId, `POST /velko/goods/${name}`, {
    ...{ pageSize: 100, orderByColumn: 'create_time', isAsc: 'desc' },
    ...query,
  });

export const listedIds = async (userId: string, name: string, query?: object) =>
  (await list(userId, name, query)).rows.map(({ id }) => id);

export const paidFor = async (userId: string, goodsId: string) =>
  (await call<Data<{ kinds: string }[]>>(userId, 'POST /velko/goodsDemand/seek', { goodsId })).data.map(
    ({ kinds }) => kinds,
  );
