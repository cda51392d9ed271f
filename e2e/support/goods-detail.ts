/*
 * Builds the in-app address of a goods' detail page, and fetches a goods record straight from the
 * server under the reader's id.
 */
import type { Data } from '@/records/api-response';
import type { GoodsInfo } from '@/records/goods';
import type { Person } from './dispatch';
import type { LocalServer } from './local-server';

export const detailOf = ({ id }: { id: string }) => `/#/goods-detail?id=${id}`;

export async function storedGoods(server: LocalServer, reader: Person, id: string): Promise<GoodsInfo> {
  return (await server.ok<Data<GoodsInfo>>(reader.id, 'POST /velko/goods/seek', { id })).data;
}
