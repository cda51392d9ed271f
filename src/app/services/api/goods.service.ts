/*
 * Gives the app typed calls for goods, their SKUs, staff, marks and appraisals, and sends them
 * through `HttpService` as POSTs, reads included. Except for `checkGoodsSave`, the members only
 * choose an address and a body and return the answer as it comes. Nothing is kept between calls,
 * so after a change the caller has to load a list again or adjust its own copy. The members are
 * arrow functions, so they keep `this` when they are handed over as callbacks.
 */
import { Injectable, inject } from '@angular/core';
import { of } from 'rxjs';
import type { Data, Once, Page, PageQuery, Saved } from '@/records/api-response';
import type {
  AppraiseDraft,
  GoodsAppraise,
  GoodsDemand,
  GoodsDraft,
  GoodsInfo,
  GoodsMark,
  GoodsQuery,
  GoodsSku,
  GoodsStaff,
  MarkChange,
  SkuDraft,
} from '@/records/goods';
import { HttpService, type Answer } from '@/services/core/http.service';
import type { Maybe } from '@/basics/values';

/**
 * For calls that name the goods as `goodsId`; `getInfo` and `deleteGoods` send it as `id` instead.
 */
type OfGoods = { goodsId: string };
/** With the price that the buyer has seen, so that a dearer one takes nothing. */
type GoodsPayment = { id: string; agreedPrice?: Maybe<number> };

/** The services and products that answerers publish, and what users do with them short of an order. */
@Injectable({ providedIn: 'root' })
export class GoodsService {
  private readonly http = inject(HttpService);

  getInfo = (id: string) => this.http.post<Data<GoodsInfo>>('/velko/goods/seek', { id });
  /**
   * The string in the answer is the goods' id. `checkGoodsSave` builds an answer of the same shape
   * for goods that already have one.
   */
  saveGoods = (body: Saved<GoodsDraft>) => this.http.post<Data<string>>('/velko/goods/save', body);
  deleteGoods = (body: { id: string }) => this.http.post('/velko/goods/delete', body);

  /**
   * This list and those after it down to `searchPage` take the same query and answer the same kind
   * of page, so a caller can switch between them by choosing another member.
   */
  loadMyPage = (query: GoodsQuery) => this.http.post<Page<GoodsInfo>>('/velko/goods/my', query);
  loadMyGoodjobPage = (query: GoodsQuery) => this.http.post<Page<GoodsInfo>>('/velko/goods/myGoodjob', query);
  loadMyFavoritesPage = (query: GoodsQuery) => this.http.post<Page<GoodsInfo>>('/velko/goods/myFavorites', query);
  discoverPage = (query: GoodsQuery) => this.http.post<Page<GoodsInfo>>('/velko/goods/discover', query);
  followPage = (query: GoodsQuery) => this.http.post<Page<GoodsInfo>>('/velko/goods/follow', query);
  localityPage = (query: GoodsQuery) => this.http.post<Page<GoodsInfo>>('/velko/goods/locality', query);
  searchPage = (query: GoodsQuery) => this.http.post<Page<GoodsInfo>>('/velko/goods/search', query);

  seekDemandInfo = (body: OfGoods) => this.http.postList<GoodsDemand>('/velko/goodsDemand/seek', body);
  payPlay = (body: Once<GoodsPayment>) => this.http.post('/velko/goods/payPlay', body);
  payFixed = (body: Once<GoodsPayment>) => this.http.post('/velko/goods/payFixed', body);

  addShare = (body: OfGoods) => this.http.post('/velko/goods/addShare', body);
  goodjob = (body: MarkChange) => this.http.post('/velko/goods/goodjob', body);
  favorite = (body: MarkChange) => this.http.post('/velko/goods/favorite', body);
  /** Here and in `loadFavorite`, `goodsId` may hold several ids joined by commas. */
  loadGoodjob = (body: OfGoods) => this.http.postList<GoodsMark>('/velko/goods/loadGoodjob', body);
  loadFavorite = (body: OfGoods) => this.http.postList<GoodsMark>('/velko/goods/loadFavorite', body);

  loadAppraise = (query: PageQuery & OfGoods) =>
    this.http.post<Page<GoodsAppraise>>('/velko/goodsAppraise/load', query);
  /**
   * `data` may be empty even in a good answer, so it has to be checked before the appraisal is
   * read.
   */
  loadWithOrder = (body: OfGoods & { orderId: string }) =>
    this.http.post<Data<Maybe<GoodsAppraise>>>('/velko/goodsAppraise/withOrder', body);
  saveAppraise = (body: Saved<AppraiseDraft>) => this.http.post<Data<string>>('/velko/goodsAppraise/save', body);
  deleteAppraise = (body: { id: string }) => this.http.post('/velko/goodsAppraise/delete', body);

  loadGoodsStaff = (body: OfGoods) => this.http.postList<GoodsStaff>('/velko/goods/loadStaff', body);
  /** `userId` is the goods' owner. */
  seekGoodsStaffOnline = (body: OfGoods & { userId: string }) =>
    this.http.postList<GoodsStaff>('/velko/goods/seekStaffOnline', body);
  /**
   * The id is left out because the row has none before it is stored. `delGoodsStaff` needs an `id`
   * together with the `goodsId`.
   */
  addGoodsStaff = (body: Omit<GoodsStaff, 'id'>) => this.http.post<Data<string>>('/velko/goods/addStaff', body);
  delGoodsStaff = (body: OfGoods & { id: string }) => this.http.post('/velko/goods/removeStaff', body);

  loadGoodsSku = (body: { spuId: string }) => this.http.postList<GoodsSku>('/velko/goods/loadSku', body);
  saveGoodsSku = (body: Saved<SkuDraft>) => this.http.post<Data<string>>('/velko/goods/saveSku', body);
  /**
   * Only `id` is required; `goodsId` may be left out.
   */
  delGoodsSku = (body: { id: string; goodsId?: string }) => this.http.post('/velko/goods/removeSku', body);

  /** Saves a goods that has no id yet. Answers its id like `saveGoods`. */
  checkGoodsSave = (goods: GoodsDraft): Answer<Data<string>> =>
    goods.id ? of({ code: 200, data: goods.id }) : this.saveGoods(goods);
}
