import type { GoodsSku } from '@/records/goods';
import { refuse } from '../../frame/operation';
import { Kind, type Stored } from '../../frame/store';

/** A sale item of a product. Without `stock` it has no limit. */
export interface Sku extends Stored, Omit<GoodsSku, 'spuId' | 'skuNo' | 'price' | 'status'> {
  goodsId: string;
  priceFen: number;
}

export const skus = new Kind<Sku>('sku');

export const skusOf = skus.index(({ goodsId }) => [goodsId]);

export function requireSku(id: string): Readonly<Sku> {
  return skus.get(id) ?? refuse('单品不存在或已下架');
}

/** The SKU of this id, if that many pieces of it are there. */
export function requireInStock(id: string, quantity: number): Readonly<Sku> {
  const sku = requireSku(id);
  return quantity <= (sku.stock ?? Infinity) ? sku : refuse(`“${sku.name}”库存不足`);
}

export function takeStock(id: string, quantity: number): void {
  const { stock } = requireInStock(id, quantity);
  if (stock !== undefined) skus.update(id, { stock: stock - quantity });
}

/** Never refuses: a refund must go through even if the SKU is gone. */
export function returnStock(id: string, quantity: number): void {
  const stock = skus.get(id)?.stock;
  if (stock !== undefined) skus.update(id, { stock: stock + quantity });
}

export function skuRow({ goodsId, priceFen, createTime, ...sku }: Sku): GoodsSku {
  return { ...sku, spuId: goodsId, skuNo: sku.id, price: priceFen / 100, status: '0' };
}
