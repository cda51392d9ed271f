import { refuse } from '../../frame/operation';
import { ofChannel, ofUser, sumsOf, transfer, usable } from '../money/ledger';
import { channelPrices, type LabelPrices } from '../money/prices';
import { inform } from '../notices';
import { abandon } from '../questions/billing';
import { isOffered } from '../questions/dispatch';
import { questionsOf } from './asked';
import { SENDER, channels, channelsOwnedBy, requireOwned, type Settings } from './channels';
import { giveUp, members, rowsOf } from './members';

export type PriceRow = Pick<LabelPrices, 'labelCode' | 'pricePiece' | 'priceTime'>;

/** Changes the user's channel, or without a code opens a new one. Answers its code. */
export function saveChannel(userId: string, channelCode: string, settings: Settings, prices: PriceRow[]): string {
  if (channelCode) requireOwned(channelCode, userId);
  if (channelsOwnedBy(userId).some(({ id, name }) => name === settings.name && id !== channelCode))
    refuse('您已有同名的频道');
  const { id } = channelCode
    ? channels.update(channelCode, settings)
    : channels.add({ ...settings, userId, details: '' });
  setPrices(id, prices);
  return id;
}

/** Replaces the price rows. A label that is dropped takes its answerers' rows along. */
export function setPrices(channelCode: string, prices: PriceRow[]): void {
  for (const { id } of channelPrices.filter((row) => row.channelCode === channelCode)) channelPrices.remove(id);
  for (const row of prices) channelPrices.add({ ...row, channelCode });
  for (const member of rowsOf({ channelCode, role: 'answerer' }))
    if (!prices.some(({ labelCode }) => labelCode === member.labelCode)) giveUp(member);
}

/** Money is frozen only for a question that is not over, so all of the balance is usable here. */
export function dissolve(channelCode: string, userId: string): void {
  const { name } = requireOwned(channelCode, userId);
  const asked = questionsOf(channelCode);
  // A search for somebody to answer live ends by itself within minutes.
  if (asked.some(({ id, state }) => ['1', '2', '3'].includes(state) || isOffered(id))) refuse('频道还有未结束的提问');
  // Nobody could take these any more, and their askers may never come back to call them off.
  for (const { id, askerId } of asked.filter(({ state }) => state === '0')) {
    abandon(id, '-1');
    inform(askerId, SENDER, `频道“${name}”已解散，您的提问已退回`, '您可以在其他频道重新提问。');
  }
  const [from, to] = [usable(ofChannel(channelCode)), usable(ofUser(userId))];
  transfer({ from, to, fen: sumsOf(from.holder).usable, title: `${name}解散退回`, purpose: 'top-up' });
  setPrices(channelCode, []);
  for (const { id } of members.filter((member) => member.channelCode === channelCode)) members.remove(id);
  channels.update(channelCode, { isDissolved: true });
}
