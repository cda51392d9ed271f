import type { Data, Page } from '@/records/api-response';
import type { BalanceLogEntry, UserBalance } from '@/records/finance';
import { ofUser, statementOf, sumsOf } from '../data/ledger';
import { walletOf } from '../data/wallets';
import type { Routes } from '../frame/operation';
import { page } from '../frame/paging';

export const finance: Routes = {
  'GET /velko/finance/loadUserBalance': ({ userId }): Data<UserBalance> => {
    const { usable, frozen, onway } = sumsOf(ofUser(userId));
    const parts = { usable: usable / 100, frozen: frozen / 100, onway: onway / 100 };
    const payout = { bindingNo: '', bindingName: '', bindingType: '' };
    const tryCount = walletOf(userId).freeTries;
    return { data: { balance: (usable + frozen + onway) / 100, ...parts, ...payout, tryCount } };
  },
  'GET /velko/finance/loadUserBalanceLog': ({ userId, query }): Page<BalanceLogEntry> =>
    page(moneyLog(userId), { ...query, orderByColumn: 'create_time', isAsc: 'desc' }),
};

/** The amounts carry their sign, so that they add up to the usable money. */
function moneyLog(userId: string): BalanceLogEntry[] {
  return statementOf(ofUser(userId)).map(({ booking: { title, feeFen, createTime }, fen }) => ({
    title,
    description: '',
    types: fen > 0 ? '+' : '-',
    amount: fen / 100,
    ...(fen > 0 && !!feeFen && { fee: feeFen / 100 }),
    createTime,
  }));
}
