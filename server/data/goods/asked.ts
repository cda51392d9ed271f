import { GOODS_CHANNEL, PURCHASE_CHANNEL, QUESTION_KINDS } from '@/records/question';
import { refuse } from '../../frame/operation';
import type { Question, Terms } from '../questions/questions';
import { UNPRICED_TEXT, hasPaid } from './demands';
import { requireGoods, requireOnSale, type Goods } from './goods';

type Asked = Pick<Question, 'askerId' | 'kinds' | 'channelCode' | 'batch'>;

const { live, courseware, purchase } = QUESTION_KINDS;

/** The code on which each kind of goods is asked, and the kinds of question that it takes. */
const MANNERS: Record<Goods['kinds'], { prefix: string; kinds: Question['kinds'][] }> = {
  S: { prefix: GOODS_CHANNEL, kinds: [live, courseware] },
  P: { prefix: PURCHASE_CHANNEL, kinds: [purchase] },
};

/** The goods that a question's channel code names, or empty. */
export function goodsIdOf({ channelCode }: Pick<Question, 'channelCode'>): string {
  const prefix = [GOODS_CHANNEL, PURCHASE_CHANNEL].find((start) => channelCode.startsWith(start));
  return prefix ? channelCode.slice(prefix.length) : '';
}

/** The goods from which a new question is asked, if it is. Kind, code and goods must fit each other. */
export function askedGoods(asked: Asked): Readonly<Goods> | undefined {
  const id = goodsIdOf(asked);
  if (!id) return asked.kinds === courseware || asked.kinds === purchase ? refuse('参数不正确') : undefined;
  // Who has paid for all questions goes on asking, whatever becomes of the goods.
  const goods = holdsFixedPrice(asked, id) ? requireGoods(id) : requireOnSale(id);
  const { prefix, kinds } = MANNERS[goods.kinds];
  return asked.channelCode === prefix + id && kinds.includes(asked.kinds) ? goods : refuse('该商品不支持这种提问');
}

/** What the goods decides of a question, whatever its asker sent. Only a price per minute makes it a timed one. */
export function decidedBy({ id, labelCode, prices }: Goods, asked: Asked) {
  const isPriced = !!(prices.time || prices.one) && !holdsFixedPrice(asked, id);
  const isTimed = asked.kinds === live && asked.batch === '1' && isPriced;
  return { labelCode, batch: isTimed ? '1' : '0', answererLevel: 1, answererId: '', cfg: '{}' } as const;
}

/** What a question on a goods costs. */
export function priceOn({ id, prices }: Goods, asked: Asked): Pick<Terms, 'priceFen' | 'isFixedPrice'> {
  if (holdsFixedPrice(asked, id)) return { priceFen: 0 };
  if (asked.kinds === courseware) refuse('请先支付一口价');
  if (asked.kinds !== live) return { priceFen: 0 };
  if (prices.one || prices.time)
    return { priceFen: (asked.batch === '1' ? prices.time : prices.one) || refuse(UNPRICED_TEXT) };
  return prices.fixed ? { priceFen: prices.fixed, isFixedPrice: true } : { priceFen: 0 };
}

function holdsFixedPrice({ askerId }: Asked, goodsId: string): boolean {
  return hasPaid({ userId: askerId, goodsId, kinds: 'FIXED' });
}
