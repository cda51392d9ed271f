import type { Maybe } from '@/basics/values';
import type { PageQuery } from './api-response';

// All prices are yuan; one that is missing or 0 is not set.

/** Awaiting audit, audited, sent back. */
export type GoodsState = '0' | '1' | '-1';

/** What an answerer writes about a goods. It has no `id` until it is saved. */
export interface GoodsDraft {
  id?: string;
  /** A service with the four prices below, or a product that its SKUs price. */
  kinds: 'S' | 'P';
  title: string;
  /** HTML. */
  content: string;
  labelCode: string;
  /** Picture addresses joined by commas, the cover first. */
  logo: string;
  videoUrl: string;
  /** A JSON list of `GoodsDoc`, or empty. */
  docs: string;
  /** For watching the whole video, paid once. */
  pricePlay?: Maybe<number>;
  /** For one question. */
  priceOne?: Maybe<number>;
  /** For a minute of answering. */
  priceTime?: Maybe<number>;
  /** For all questions about it, paid once. */
  priceFixed?: Maybe<number>;
}

/** A published goods. */
export interface GoodsInfo extends GoodsDraft {
  id: string;
  resume: string;
  sceneName: string;
  labelName: string;
  state: GoodsState;
  ownerId: string;
  ownerName: string;
  ownerAvatar: string;
  /** The numbers of likes, favourites, appraisals, shares and views. */
  goodjob: number;
  favorites: number;
  appraise: number;
  share: number;
  viewCount: number;
  /** 0 to 5 stars. */
  grade: number;
  createTime: string;
  /** Whether the user has appraised it, where the server says so. */
  appraiseFlag?: boolean;
}

/** The filters of all lists of goods. `labelCode` may hold several codes joined by commas. */
export interface GoodsQuery extends PageQuery {
  title?: string;
  labelCode?: string;
  labelName?: string;
  cityCode?: string;
}

/** An attached document; `size` is in bytes. */
export interface GoodsDoc {
  url: string;
  name: string;
  size: number;
}

/** What an answerer writes about a sale item of the product `spuId`. */
export interface SkuDraft {
  id?: string;
  spuId: string;
  name: string;
  subtitle?: string;
  /** The picture. */
  url: string;
  price: number;
  /** Grams. */
  weight?: Maybe<number>;
  stock?: Maybe<number>;
  /** Approved, not approved, under audit. */
  status: '0' | '1' | '2';
}

/** A sale item of a product. */
export interface GoodsSku extends SkuDraft {
  id: string;
  skuNo: string;
  weight?: number;
  stock?: number;
}

/** Somebody who answers for a goods beside its owner. */
export interface GoodsStaff {
  id: string;
  goodsId: string;
  userId: string;
  userName: string;
  userAvatar: string;
}

/** What the user has paid for on a goods: the whole video, or the fixed price. */
export interface GoodsDemand {
  kinds: 'PLAY' | 'FIXED';
}

/** The user's like of a goods, or its place among the favourites. */
export interface GoodsMark {
  id: string;
  goodsId: string;
}

export interface MarkChange {
  goodsId: string;
  kinds: 'ADD' | 'DEL';
}

/** An appraisal as its author writes it. Only one of an order has `orderId` and `grade`. */
export interface AppraiseDraft {
  id?: string;
  goodsId: string;
  orderId?: string;
  /** 1 to 5 stars. */
  grade?: number;
  /** The JSON text of an `AppraiseContent`, or plain text. */
  content: string;
}

export interface GoodsAppraise extends AppraiseDraft {
  id: string;
  userId: string;
  userName: string;
  userAvatar: string;
  /** The name of the place where it was written. */
  location: string;
  createTime: string;
}

export interface AppraiseContent {
  picArr: string[];
  videoUrl: string | null;
  txt: string | null;
}
