import type { AppraiseContent, GoodsAppraise, GoodsDoc, GoodsInfo, GoodsState } from './goods';
import { split } from '@/basics/texts';
import { jsonList, jsonObject, nameOf } from '@/basics/values';

// Each parser gives a copy of its goods with the fields that screens show.

const STATE_NAMES: Record<GoodsState, string> = { '0': '待审核', '1': '已审核', '-1': '已退回' };

/** The ways of paying for a question: where the price stands, and its words. */
const PRICE_KINDS = {
  once: { field: 'priceOne', tips: '单次' },
  time: { field: 'priceTime', tips: '按分钟计时' },
  fixed: { field: 'priceFixed', tips: '一口价' },
} as const;

export type PriceKind = keyof typeof PRICE_KINDS;

interface ShownPictures {
  logoArr: string[];
  /** The cover; missing without pictures. */
  defaultLogo?: string;
}

interface ShownPrice {
  pricekinds: PriceKind;
  price?: number;
  priceTips: string;
}

/** A goods as the lists and the detail show it. */
export interface ShownGoods extends GoodsInfo, ShownPictures, ShownPrice {
  docsArr: GoodsDoc[];
  stateName: string;
}

/** A goods with whether the user likes it and keeps it among the favourites. */
export type MarkedGoods<Goods = GoodsInfo> = Goods & { goodjobFlag: boolean; favoritesFlag: boolean };

export function parseJsonProc(goods: GoodsInfo): ShownGoods {
  return showPrice(parseState(parseDocs(parseLogo(goods))), 'time');
}

export function parseLogo<Goods extends Partial<GoodsInfo>>(goods: Goods): Goods & ShownPictures {
  const logoArr = split(goods.logo, ',');
  return { ...goods, logoArr, defaultLogo: logoArr.at(0) };
}

export function parseDocs<Goods extends Partial<GoodsInfo>>(goods: Goods): Goods & { docsArr: GoodsDoc[] } {
  return { ...goods, docsArr: jsonList<GoodsDoc>(goods.docs) };
}

export function parseState<Goods extends Partial<GoodsInfo>>(goods: Goods): Goods & { stateName: string } {
  return { ...goods, stateName: nameOf(STATE_NAMES, goods.state, STATE_NAMES['0']) };
}

export function showPrice<Goods extends Partial<GoodsInfo>>(goods: Goods, pricekinds: PriceKind): Goods & ShownPrice {
  const { field, tips } = PRICE_KINDS[pricekinds];
  return { ...goods, pricekinds, price: goods[field] ?? undefined, priceTips: tips };
}

/** An appraisal's pictures, video and text. Anybody may type a JSON object as a comment, so each member is checked. */
export function parseAppraiseJson({ content }: Partial<Pick<GoodsAppraise, 'content'>>): AppraiseContent {
  const { picArr, videoUrl, txt } = jsonObject<Record<string, unknown>>(content, { txt: content ?? '' });
  return {
    picArr: Array.isArray(picArr) ? picArr.filter((url) => typeof url === 'string') : [],
    videoUrl: typeof videoUrl === 'string' ? videoUrl : null,
    txt: typeof txt === 'string' ? txt : null,
  };
}
