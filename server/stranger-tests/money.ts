import type { Data } from '@/records/api-response';
import type { FinanceOrder } from '@/records/finance';
import { purchases } from '../data/money/memberships';
import { openTrade, tradeNumber } from '../data/money/trades';
import { payTrade } from '../data/money/payments';
import { chen, otherPupil, pupil } from '../data/questions/testing';
import { PEOPLE } from '../seeds/people';
import { PLANS } from '../seeds/plan-table';
import { call } from '../testing';
import { forAll, onlyFor, type Rules } from './rule';

const PLAN = { memId: PLANS.science.id, cycleType: 'm', renewFlag: '0' };

function topUp() {
  const trade = openTrade('CZ', pupil, 10_00);
  return { trade, orderId: tradeNumber(trade), out_trade_no: tradeNumber(trade), channel: 'alipay' };
}

async function unpaidPlan() {
  const { data } = await call<Data<FinanceOrder>>(pupil, 'POST /velko/member/buy', PLAN);
  return { orderId: data.id, id: purchases.all().at(-1)!.id };
}

export const MONEY_RULES: Rules = {
  'GET /velko/finance/loadUserBalance': onlyFor(pupil),
  'GET /velko/finance/loadUserBalanceLog': onlyFor(pupil),
  'POST /velko/finance/deposit': onlyFor(pupil, { amount: 10 }),
  'POST /velko/finance/cashout': onlyFor(chen, { amount: 10, accNo: 'a@b.test', accName: '某人' }),
  'POST /velko/finance/isEnough': onlyFor(chen, { amount: 1200 }),
  'POST /velko/finance/balancePay': onlyFor(pupil, unpaidPlan),
  'POST /velko/finance/alipayUnifiedOrder': onlyFor(pupil, topUp),
  'POST /velko/wx/unifiedOrder/app': onlyFor(pupil, topUp),
  'POST /velko/finance/unifiedQR': onlyFor(pupil, topUp),
  'POST /velko/finance/checkPay': onlyFor(pupil, () => {
    const { trade, orderId } = topUp();
    payTrade(trade, 'alipay');
    return { orderId };
  }),

  'POST /velko/membership/search': forAll(),
  'GET /velko/membership/:id': forAll({ id: PLANS.english.id }),
  'POST /velko/membership/getMembershipLabels': forAll({ id: PLANS.english.id }),
  'GET /velko/member/my': onlyFor(pupil),
  'POST /velko/member/buy': onlyFor(pupil, PLAN),
  'POST /velko/member/delete': onlyFor(otherPupil, () => ({ id: purchases.find(({ state }) => state === '-1')!.id })),
  'POST /velko/member/refund': onlyFor(pupil, async () => {
    const plan = await unpaidPlan();
    await call(pupil, 'POST /velko/finance/balancePay', plan);
    return plan;
  }),

  'POST /velko/finance/incomeSummary': onlyFor(chen, { cycle: 'y' }),
  'POST /velko/user/countSpread': onlyFor(chen, { cycle: 'y' }),
  'GET /velko/user/listSpread': onlyFor(chen),
  // Whoever has no referrer yet can be taken into anybody's team.
  'POST /velko/user/bindingSpread': forAll({ userId: otherPupil, id: PEOPLE.blankPupil.id }, 'user'),
};
