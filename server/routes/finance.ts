import type { Data, Page } from '@/records/api-response';
import {
  MAX_DEPOSIT,
  type BalanceLogEntry,
  type PaymentCode,
  type UserBalance,
  type WechatPayParameters,
} from '@/records/finance';
import { requirePaying } from '../data/channels/channels';
import { ofUser, statementOf, sumsOf, type StatementLine } from '../data/money/ledger';
import { numberedTrade, ownTrade, payTrade } from '../data/money/payments';
import { simulatedPaymentUrl } from '../data/money/simulated-payments';
import { openTrade, tradeNumber } from '../data/money/trades';
import { cashOut, walletOf } from '../data/money/wallets';
import { matches, oneOf, positiveFen, sized, text } from '../frame/fields';
import { refuse, type Routes } from '../frame/operation';
import { page } from '../frame/paging';

const WRONG_DEPOSIT_TEXT = '请输入正确的充值金额';

export const finance: Routes = {
  'GET /velko/finance/loadUserBalance': ({ userId }): Data<UserBalance> => {
    const { usable, frozen, onway } = sumsOf(ofUser(userId));
    const parts = { usable: usable / 100, frozen: frozen / 100, onway: onway / 100 };
    const { freeTries, payout } = walletOf(userId);
    const binding = {
      bindingNo: payout?.accNo ?? '',
      bindingName: payout?.accName ?? '',
      bindingType: payout ? 'alipay' : '',
    };
    return { data: { balance: (usable + frozen + onway) / 100, ...parts, ...binding, tryCount: freeTries } };
  },
  'GET /velko/finance/loadUserBalanceLog': ({ userId, query }): Page<BalanceLogEntry> => {
    const lines = statementOf(ofUser(userId)).map((line) => ({ ...line, createTime: line.booking.createTime }));
    const { rows, total } = page(lines, { ...query, orderByColumn: 'create_time', isAsc: 'desc' });
    return { rows: rows.map(logEntry), total };
  },

  'POST /velko/finance/deposit': ({ userId, body }): Data<{ id: string }> => {
    const fen = positiveFen(body['amount'], WRONG_DEPOSIT_TEXT);
    if (fen > MAX_DEPOSIT * 100) refuse(WRONG_DEPOSIT_TEXT);
    const channelCode = body['userType'] === 'CHL' ? requirePaying(text(body['userId'])).id : '';
    return { data: { id: openTrade('CZ', userId, fen, channelCode).id } };
  },
  'POST /velko/finance/cashout': ({ userId, body }): void => {
    if (!matches(body['userId'], userId)) refuse('只能提现自己的余额');
    cashOut(userId, positiveFen(body['amount'], '请输入正确的提现金额'), {
      accNo: sized(body['accNo'], 1, 100, '请填写提现账号'),
      accName: sized(body['accName'], 1, 50, '请填写真实姓名'),
    });
  },

  'POST /velko/finance/isEnough': ({ userId, body }): void => {
    // A client's total of several prices may be off by a fraction of a fen.
    const fen = Math.round(Number.parseFloat(text(body['amount'])) * 100);
    if (!(fen <= sumsOf(ofUser(userId)).usable)) refuse('余额不足');
  },
  'POST /velko/finance/balancePay': ({ userId, body }): void => {
    const trade = ownTrade(userId, text(body['orderId']));
    if (trade.kind === 'CZ') refuse('充值不能使用余额支付');
    if (!trade.paidBy) payTrade(trade, 'balance');
  },
  'POST /velko/finance/alipayUnifiedOrder': ({ userId, origin, body }): Data<{ orderUrl: string }> => ({
    data: { orderUrl: simulatedPaymentUrl(numberedTrade(userId, text(body['out_trade_no'])), 'alipay', origin) },
  }),
  'POST /velko/wx/unifiedOrder/app': ({ userId, origin, body }): Data<WechatPayParameters> => ({
    data: { payUrl: simulatedPaymentUrl(numberedTrade(userId, text(body['out_trade_no'])), 'weixin', origin) },
  }),
  'POST /velko/finance/unifiedQR': ({ userId, origin, body }): Data<PaymentCode> => {
    const trade = numberedTrade(userId, text(body['orderId']));
    const codeUrl = simulatedPaymentUrl(trade, oneOf(body['channel'], ['alipay', 'weixin']), origin);
    return { data: { orderId: tradeNumber(trade), codeUrl } };
  },
  'POST /velko/finance/checkPay': ({ userId, body }): void => {
    if (!numberedTrade(userId, text(body['orderId'])).paidBy) refuse('未查询到支付');
  },
};

/** The amounts carry their sign, so that they add up to the usable money; so do the rest of the sums to theirs. */
function logEntry({ booking, usable, frozen, onway }: StatementLine): BalanceLogEntry {
  const { id, title, feeFen, createTime } = booking;
  return {
    ...{ id, title, description: '', createTime },
    types: usable + frozen + onway > 0 ? '+' : '-',
    amount: usable / 100,
    ...(usable > 0 && !!feeFen && { fee: feeFen / 100 }),
    ...(!!frozen && { frozen: frozen / 100 }),
    ...(!!onway && { onway: onway / 100 }),
  };
}
