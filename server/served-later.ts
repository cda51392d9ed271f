import type { Routes } from './frame/operation';

/** What the app's services offer and the local server does not know yet. Whoever serves one removes its line. */
export const SERVED_LATER: (keyof Routes)[] = [
  // apps.service.ts
  'GET /velko/appStore/list',
  'GET /velko/appStore/whiteList',
  'GET /velko/appMine/list',
  'POST /velko/appMine',
  'DELETE /velko/appMine/:id',

  // chat.service.ts
  'GET /velko/chat/sessionList',
  'POST /velko/chat/getSession',
  'POST /velko/chat/newSession',
  'POST /velko/chat/setRead',
  'GET /velko/chat/logList',
  'POST /velko/chat/pushLog',
  'POST /velko/chat/deleteLog',

  // discover.service.ts
  'GET /velko/resLink/list',

  // mall.service.ts
  'POST /velko/mall/myOrder',
  'POST /velko/mall/groupCount',
  'POST /velko/mall/searchOrder',
  'POST /velko/mall/getOrderInfo',
  'POST /velko/mall/getOrderAttr',
  'POST /velko/mall/buy',
  'POST /velko/mall/mark',
  'POST /velko/mall/appoint',
  'POST /velko/mall/delivery',
  'POST /velko/mall/receipt',
  'POST /velko/mall/deleteOrder',
  'POST /velko/mall/applyRefund',
  'POST /velko/mall/cancelRefund',
  'POST /velko/mall/procRefund',
  'POST /velko/mall/applyReturn',
  'POST /velko/mall/cancelReturn',
  'POST /velko/mall/procReturn',
  'POST /velko/mall/getOrderAfterSales',
  'POST /velko/mall/sendReturn',
  'POST /velko/mall/completedReturn',
];
