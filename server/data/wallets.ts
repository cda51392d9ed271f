import { Kind, type Stored } from '../store';

/** A user's money, under the user's id. Sums are whole fen, so that they add up exactly. */
export interface Wallet extends Stored {
  fen: number;
  /** Questions that may still be asked without paying. */
  freeTries: number;
}

export const wallets = new Kind<Wallet>('wallet', { owners: ['id'] });

/** The user's wallet; an empty one is opened at first use. */
export function walletOf(userId: string): Readonly<Wallet> {
  return wallets.get(userId) ?? wallets.add({ id: userId, fen: 0, freeTries: 0 });
}
