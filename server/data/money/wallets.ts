import { Kind, atomic, type Fresh, type Stored } from '../../frame/store';
import { OUTSIDE, ofUser, transfer, usable } from './ledger';

export interface PayoutAccount {
  accNo: string;
  accName: string;
}

/** What belongs to a user's money without being any, under the user's id. The sums are in the ledger. */
export interface Wallet extends Stored {
  /** Questions that may still be asked without paying. */
  freeTries: number;
  /** Where the last cash-out went. */
  payout?: PayoutAccount;
  /** Only in a data folder from before the ledger. */
  fen?: number;
}

export const wallets = new Kind<Wallet>('wallet', { owners: ['id'] });

/** The user's wallet, which is stored at its first change. */
export function walletOf(userId: string): Readonly<Fresh<Wallet>> {
  return wallets.get(userId) ?? { id: userId, freeTries: 0 };
}

/** Nobody is paid: the money only leaves the books. */
export function cashOut(userId: string, fen: number, payout: PayoutAccount): void {
  transfer({ from: usable(ofUser(userId)), to: OUTSIDE, fen, title: '提现（模拟）', purpose: 'cash-out' });
  wallets.add({ ...walletOf(userId), payout });
}

export function addFreeTries(userId: string, count: number): void {
  const wallet = walletOf(userId);
  wallets.add({ ...wallet, freeTries: wallet.freeTries + count });
}

/** Books what a user had before the books began. */
export function bookOpeningSum(userId: string, fen: number, createTime?: string): void {
  transfer({ from: OUTSIDE, to: usable(ofUser(userId)), fen, title: '期初余额', purpose: 'top-up', createTime });
}

/** Takes the sums of an older data folder into the ledger, once. */
export function adoptOldSums(): void {
  atomic(() => {
    for (const { id, fen = 0 } of wallets.filter((wallet) => wallet.fen)) {
      bookOpeningSum(id, fen);
      wallets.update(id, { fen: undefined });
    }
  });
}
