import { Kind, atomic, type Stored } from '../frame/store';
import { OUTSIDE, ofUser, transfer, usable } from './ledger';

/** What belongs to a user's money without being any, under the user's id. The sums are in the ledger. */
export interface Wallet extends Stored {
  /** Questions that may still be asked without paying. */
  freeTries: number;
  /** Only in a data folder from before the ledger. */
  fen?: number;
}

export const wallets = new Kind<Wallet>('wallet', { owners: ['id'] });

/** The user's wallet; an empty one is opened at first use. */
export function walletOf(userId: string): Readonly<Wallet> {
  return wallets.get(userId) ?? wallets.add({ id: userId, freeTries: 0 });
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
