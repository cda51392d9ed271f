import { split } from '@/basics/texts';
import { jsonList, type Maybe } from '@/basics/values';
import type { Data } from '@/records/api-response';
import type { GoodsDemand, GoodsDoc, GoodsInfo, GoodsMark, GoodsSku, GoodsStaff } from '@/records/goods';
import { requireReadable } from '../data/goods/goods-access';
import { hasAppraised } from '../data/goods/appraisals';
import { demandsOf, filmFor, payDemand } from '../data/goods/demands';
import { allGoods, deleteGoods, goodsInfo, requireOwn, requireUndeleted, saveGoods } from '../data/goods/goods';
import type { Written } from '../data/goods/goods';
import { marksOf, setMark, type MarkKind } from '../data/goods/marks';
import { requireSku, skuRow, skus, skusOf, type Sku } from '../data/goods/skus';
import { addStaff, staffEntries, staffOf, staffRow } from '../data/goods/staff';
import { seesOnline } from '../data/online';
import { oneOf, positiveFen, text, webAddress, wholeFen, wholeNumber } from '../frame/fields';
import { refuse, taking, type Call, type Fields, type Operation, type Routes } from '../frame/operation';
import type { Fresh } from '../frame/store';

const MAX_NAME_LENGTH = 100;
const MAX_LONG_TEXT = 100_000;
/** For several of them. */
const MAX_GOODS_BYTES = 6 * MAX_LONG_TEXT;
const MAX_PICTURES = 6;
const MAX_AMOUNT = 1_000_000_000;
const PRICE_TEXT = '价格不能为负数，最多两位小数';

export const goods: Routes = {
  'POST /velko/goods/seek': ({ userId, body }): Data<GoodsInfo> => {
    const goods = requireReadable(text(body['id']), userId);
    const own = { videoUrl: filmFor(userId, goods), appraiseFlag: hasAppraised(userId, goods.id) };
    return { data: { ...goodsInfo(goods), ...own } };
  },
  'POST /velko/goods/save': taking(MAX_GOODS_BYTES, ({ userId, body }): Data<string> => ({
    data: saveGoods(userId, text(body['id']), writtenOf(body)).id,
  })),
  'POST /velko/goods/delete': ({ userId, body }): void => deleteGoods(requireOwn(text(body['id']), userId)),

  'POST /velko/goodsDemand/seek': ({ userId, body }): Data<GoodsDemand[]> => ({
    data: demandsOf(userId, text(body['goodsId'])).map(({ kinds }) => ({ kinds })),
  }),
  'POST /velko/goods/payPlay': (call): void => pay(call, 'PLAY'),
  'POST /velko/goods/payFixed': (call): void => pay(call, 'FIXED'),

  'POST /velko/goods/addShare': ({ body }): void => {
    const { id, share } = requireUndeleted(text(body['goodsId']));
    allGoods.update(id, { share: share + 1 });
  },
  'POST /velko/goods/goodjob': changeMark('goodjob'),
  'POST /velko/goods/favorite': changeMark('favorites'),
  'POST /velko/goods/loadGoodjob': loadMarks('goodjob'),
  'POST /velko/goods/loadFavorite': loadMarks('favorites'),

  'POST /velko/goods/loadStaff': ({ userId, body }): Data<GoodsStaff[]> => ({ data: readStaff(body, userId) }),
  'POST /velko/goods/seekStaffOnline': ({ userId, body }): Data<Maybe<GoodsStaff[]>> => {
    const online = readStaff(body, userId).filter((member) => seesOnline(userId, member.userId));
    return { data: online.length ? online : null };
  },
  'POST /velko/goods/addStaff': ({ userId, body }): Data<string> => ({
    data: addStaff(requireOwn(text(body['goodsId']), userId), text(body['userId'])).id,
  }),
  'POST /velko/goods/removeStaff': ({ userId, body }): void => {
    const entry = staffEntries.get(text(body['id']));
    // One that is gone already may have left with its account.
    if (!entry) return;
    requireOwn(entry.goodsId, userId);
    staffEntries.remove(entry.id);
  },

  'POST /velko/goods/loadSku': ({ userId, body }): Data<GoodsSku[]> => ({
    data: skusOf(requireReadable(text(body['spuId']), userId).id).map(skuRow),
  }),
  'POST /velko/goods/saveSku': ({ userId, body }): Data<string> => {
    const id = text(body['id']);
    const goodsId = requireOwn(id ? requireSku(id).goodsId : text(body['spuId']), userId).id;
    return { data: (id ? skus.update(id, skuOf(body)) : skus.add({ ...skuOf(body), goodsId })).id };
  },
  'POST /velko/goods/removeSku': ({ userId, body }): void => {
    const { id, goodsId } = requireSku(text(body['id']));
    requireOwn(goodsId, userId);
    skus.remove(id);
  },
};

function pay({ userId, body }: Call, kinds: GoodsDemand['kinds']): void {
  const agreed = text(body['agreedPrice']);
  payDemand({ userId, goodsId: text(body['id']), kinds }, agreed ? wholeFen(agreed, PRICE_TEXT) : undefined);
}

function changeMark(kind: MarkKind): Operation<void> {
  return ({ userId, body }) => {
    const goodsId = requireReadable(text(body['goodsId']), userId).id;
    setMark({ userId, goodsId, kind }, oneOf(body['kinds'], ['ADD', 'DEL']) === 'ADD');
  };
}

function loadMarks(kind: MarkKind): Operation<Data<GoodsMark[]>> {
  return taking(2 * MAX_LONG_TEXT, ({ userId, body }) => {
    const ids = new Set(split(text(body['goodsId'], MAX_LONG_TEXT), ','));
    const found = marksOf(userId, kind).filter(({ goodsId }) => ids.has(goodsId));
    return { data: found.map(({ id, goodsId }) => ({ id, goodsId })) };
  });
}

function readStaff(body: Fields, userId: string) {
  return staffOf(requireReadable(text(body['goodsId']), userId).id).map(staffRow);
}

function writtenOf(body: Fields): Written {
  const fen = (field: string) => wholeFen(text(body[field]) || 0, PRICE_TEXT);
  const pictures = split(text(body['logo'], MAX_LONG_TEXT), ',').map(webAddress);
  if (pictures.length > MAX_PICTURES) refuse(`最多只能上传${MAX_PICTURES}张图片`);
  return {
    kinds: oneOf(body['kinds'] || 'S', ['S', 'P']),
    title: text(body['title'], MAX_NAME_LENGTH).trim() || refuse('请输入商品标题'),
    content: text(body['content'], MAX_LONG_TEXT),
    labelCode: text(body['labelCode']),
    logo: pictures.join(),
    videoUrl: webAddress(body['videoUrl']),
    docs: docsOf(text(body['docs'], MAX_LONG_TEXT)),
    prices: { play: fen('pricePlay'), one: fen('priceOne'), time: fen('priceTime'), fixed: fen('priceFixed') },
  };
}

function docsOf(sent: string): string {
  const docs = jsonList<Fields>(sent).map((doc): GoodsDoc => ({
    url: webAddress(doc['url']) || refuse('文件地址不正确'),
    name: text(doc['name']),
    size: Number(text(doc['size'])) || 0,
  }));
  return docs.length ? JSON.stringify(docs) : '';
}

function skuOf(body: Fields): Omit<Fresh<Sku>, 'goodsId'> {
  const amount = (field: string, msg: string) =>
    text(body[field]) ? wholeNumber(body[field], 0, MAX_AMOUNT, msg) : undefined;
  return {
    name: text(body['name'], MAX_NAME_LENGTH).trim() || refuse('请输入单品名称'),
    subtitle: text(body['subtitle'], MAX_NAME_LENGTH),
    url: webAddress(body['url']),
    priceFen: positiveFen(body['price'], '单品价格须大于0，最多两位小数'),
    weight: amount('weight', '重量须为整数克'),
    stock: amount('stock', '库存须为不小于0的整数'),
  };
}
