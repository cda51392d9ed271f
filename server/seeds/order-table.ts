import type { AfterSalesStatus, OrderStatus } from '@/records/mall';
import { SKUS } from './goods-table';

export interface SeededOrder {
  id: string;
  status: OrderStatus;
  asStatus?: AfterSalesStatus;
  /** How long ago it was made. */
  hours: number;
  lines: [sku: { id: string; goodsId: string }, pieces: number][];
}

const { notebook, notebookBox, tools, compass } = SKUS;

/**
 * What the first pupil has bought from the first teacher, the newest first. Those that are or may again be waiting
 * for shipment are of his second product, so that a video purchase of the first still waits for her order.
 */
// prettier-ignore
export const ORDERS = {
  unpaid: { id: '9000501', status: '1', hours: 0, lines: [[notebookBox, 1]] },
  paid: { id: '9000502', status: '2', hours: 3, lines: [[tools, 1], [compass, 2]] },
  paidToo: { id: '9000503', status: '2', hours: 9, lines: [[compass, 1]] },
  refundAsked: { id: '9000504', status: '6', asStatus: '0', hours: 20, lines: [[tools, 2]] },
  refundRefused: { id: '9000505', status: '6', asStatus: '1', hours: 27, lines: [[compass, 3]] },
  /** Has the chat. */
  shipped: { id: '9000506', status: '3', hours: 49, lines: [[notebook, 2]] },
  shippedToo: { id: '9000507', status: '3', hours: 74, lines: [[tools, 1]] },
  returnAsked: { id: '9000508', status: '7', asStatus: '0', hours: 121, lines: [[notebook, 1]] },
  returnAgreed: { id: '9000509', status: '7', asStatus: '2', hours: 146, lines: [[tools, 1]] },
  returnSent: { id: '9000510', status: '7', asStatus: '3', hours: 191, lines: [[notebookBox, 1]] },
  unappraised: { id: '9000511', status: '4', hours: 222, lines: [[notebook, 1], [notebookBox, 1]] },
  cancelled: { id: '9000512', status: '5', hours: 361, lines: [[notebook, 3]] },
  refunded: { id: '9000513', status: '6', asStatus: '9', hours: 482, lines: [[tools, 1]] },
  appraised: { id: '9000514', status: '4', hours: 670, lines: [[tools, 1]] },
  returnRefused: { id: '9000515', status: '7', asStatus: '1', hours: 889, lines: [[compass, 1]] },
  returned: { id: '9000516', status: '7', asStatus: '9', hours: 1106, lines: [[notebookBox, 1]] },
  appraisedEarlier: { id: '9000517', status: '4', hours: 1535, lines: [[notebook, 1]] },
} satisfies Record<string, SeededOrder>;

/** The session about the shipped order. Each side has one unread line in it. */
export const ORDER_CHAT = { id: ORDERS.shipped.id };
