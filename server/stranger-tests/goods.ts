import { addressesOf } from '../data/addresses';
import { addAppraisal } from '../data/goods/appraisals';
import { staffOf } from '../data/goods/staff';
import { DRAFT, send } from '../data/goods/testing';
import { logOf } from '../data/orders/chat';
import { orders } from '../data/orders/orders';
import { ADDRESS, PARCEL, PURCHASE } from '../data/orders/testing';
import { chen, he, otherPupil, pupil, su } from '../data/questions/testing';
import { GOODS, SKUS } from '../seeds/goods-table';
import { ORDERS, ORDER_CHAT } from '../seeds/order-table';
import { forAll, onlyFor, type Rules } from './rule';

const naming = ({ id }: { id: string }) => ({ id, goodsId: id, spuId: id });
const [SERVICE, PRODUCT] = [naming(GOODS.service), naming(GOODS.product)];
const CHAT = { ...ORDER_CHAT, sessionId: ORDER_CHAT.id, orderId: ORDER_CHAT.id, order: ORDER_CHAT };
const AGREED = { asStatus: '2', afterSales: { ...ADDRESS, ...PARCEL } };

const order = (name: keyof typeof ORDERS, more = {}) => ({ id: ORDERS[name].id, orderId: ORDERS[name].id, ...more });
const comment = () => ({ id: addAppraisal({ userId: pupil, goodsId: SERVICE.id, content: '好' }).id, content: '差' });
const address = () => ({ ...addressesOf(pupil).find(({ kinds }) => kinds === '0'), liaison: '别人' });
const after = (operation: string) => async () => {
  await send(otherPupil, operation, { ...SERVICE, kinds: 'ADD' });
  return { goodsId: SERVICE.id };
};

export const GOODS_RULES: Rules = {
  'POST /velko/goods/seek': forAll(SERVICE),
  'POST /velko/goods/save': onlyFor(chen, { ...SERVICE, ...DRAFT, ownerId: chen }),
  'POST /velko/goods/delete': onlyFor(chen, SERVICE),
  'POST /velko/goods/my': onlyFor(chen, { ownerId: chen }),
  'POST /velko/goods/myGoodjob': onlyFor(pupil),
  'POST /velko/goods/myFavorites': onlyFor(pupil),
  'POST /velko/goods/follow': onlyFor(pupil),
  'POST /velko/goods/discover': forAll(),
  'POST /velko/goods/locality': forAll(),
  'POST /velko/goods/search': forAll({ title: '函数' }),
  'POST /velko/goodsDemand/seek': onlyFor(otherPupil, after('payPlay')),
  'POST /velko/goods/payPlay': forAll(SERVICE, 'account'),
  'POST /velko/goods/payFixed': forAll(SERVICE, 'account'),
  'POST /velko/goods/addShare': forAll(SERVICE, 'goods'),
  'POST /velko/goods/goodjob': forAll({ ...SERVICE, userId: otherPupil, kinds: 'ADD' }, 'goods'),
  'POST /velko/goods/favorite': forAll({ ...SERVICE, userId: otherPupil, kinds: 'ADD' }, 'goods'),
  'POST /velko/goods/loadGoodjob': onlyFor(otherPupil, after('goodjob')),
  'POST /velko/goods/loadFavorite': onlyFor(otherPupil, after('favorite')),
  'POST /velko/goods/loadStaff': forAll(SERVICE),
  'POST /velko/goods/seekStaffOnline': forAll(SERVICE),
  'POST /velko/goods/addStaff': onlyFor(chen, { ...SERVICE, userId: su }),
  'POST /velko/goods/removeStaff': onlyFor(chen, () => ({ id: staffOf(SERVICE.id)[0].id })),
  'POST /velko/goods/loadSku': forAll(PRODUCT),
  'POST /velko/goods/saveSku': onlyFor(chen, { ...PRODUCT, ...SKUS.notebook, price: 0.01 }),
  'POST /velko/goods/removeSku': onlyFor(chen, SKUS.notebook),
  'POST /velko/goodsAppraise/load': forAll(PRODUCT),
  'POST /velko/goodsAppraise/withOrder': onlyFor(pupil, order('appraised')),
  'POST /velko/goodsAppraise/save': onlyFor(pupil, comment),
  'POST /velko/goodsAppraise/delete': onlyFor(pupil, comment),

  'POST /velko/address/loadMine': onlyFor(pupil),
  'POST /velko/address/save': onlyFor(pupil, address),
  'POST /velko/address/delete': onlyFor(pupil, address),
  'POST /velko/address/setDefault': onlyFor(pupil, address),

  'POST /velko/mall/buy': forAll({ ...PURCHASE, customerId: pupil }, 'mallOrder'),
  'POST /velko/mall/myOrder': onlyFor(chen, { salesman: chen }),
  'POST /velko/mall/groupCount': onlyFor(chen, { salesman: chen }),
  'POST /velko/mall/searchOrder': onlyFor(chen, { goodsId: PRODUCT.id, customerId: pupil }),
  'POST /velko/mall/getOrderInfo': onlyFor(pupil, order('paid')),
  'POST /velko/mall/getOrderAttr': onlyFor(pupil, order('paid')),
  'POST /velko/mall/getOrderAfterSales': onlyFor(pupil, order('returnAgreed')),
  'POST /velko/mall/mark': onlyFor(chen, order('paid', { notes: '加急' })),
  'POST /velko/mall/appoint': onlyFor(chen, order('shipped', { staffId: he })),
  'POST /velko/mall/deleteOrder': onlyFor(pupil, order('unpaid')),
  'POST /velko/mall/delivery': onlyFor(chen, order('paid', PARCEL)),
  'POST /velko/mall/receipt': onlyFor(pupil, order('shipped')),
  'POST /velko/mall/applyRefund': onlyFor(pupil, order('paid')),
  'POST /velko/mall/cancelRefund': onlyFor(pupil, order('refundAsked')),
  'POST /velko/mall/procRefund': onlyFor(chen, order('refundAsked', AGREED)),
  'POST /velko/mall/applyReturn': onlyFor(pupil, order('shipped')),
  'POST /velko/mall/cancelReturn': onlyFor(pupil, order('returnAgreed')),
  'POST /velko/mall/procReturn': onlyFor(chen, order('returnAsked', AGREED)),
  'POST /velko/mall/sendReturn': onlyFor(pupil, order('returnAgreed', AGREED)),
  'POST /velko/mall/completedReturn': onlyFor(chen, order('returnSent')),

  'GET /velko/chat/sessionList': onlyFor(pupil),
  'POST /velko/chat/getSession': onlyFor(pupil, CHAT),
  'POST /velko/chat/newSession': onlyFor(pupil, { order: order('paid') }),
  'POST /velko/chat/setRead': onlyFor(pupil, CHAT),
  'GET /velko/chat/logList': onlyFor(pupil, CHAT),
  'POST /velko/chat/pushLog': onlyFor(pupil, { ...CHAT, fromUserId: pupil, content: '{"txt":"你好"}' }),
  'POST /velko/chat/deleteLog': onlyFor(pupil, () => ({
    id: logOf(orders.get(CHAT.id)!).find(({ fromUserId }) => fromUserId === pupil)!.id,
  })),
};
