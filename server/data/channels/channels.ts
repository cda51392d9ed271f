import type { ChannelSettings } from '@/records/channel';
import { refuse } from '../../frame/operation';
import { FORMER_USER, Kind, type Stored } from '../../frame/store';
import { ofChannel, ofUser, type Holder } from '../money/ledger';
import { priceList } from '../money/prices';

/** What an owner sets. Scene and label names follow from the price rows. */
export type Settings = Omit<ChannelSettings, 'sceneCode' | 'sceneName' | 'labelNames'>;

/** A group with prices of its own. Its id is the `channelCode` of other records. */
export interface Channel extends Stored, Settings {
  /** The owner. */
  userId: string;
  details: string;
  /** The record stays, because its old questions and its unpaid top-ups still name it. */
  isDissolved?: true;
}

export const channels = new Kind<Channel>('channel', { parties: ['userId'] });

/** From whom the notices about channels are. */
export const SENDER = '频道';

export function liveChannels(): Readonly<Channel>[] {
  return channels.filter(({ isDissolved }) => !isDissolved);
}

export function channelsOwnedBy(userId: string): Readonly<Channel>[] {
  return liveChannels().filter((channel) => channel.userId === userId);
}

export function requireChannel(channelCode: string): Readonly<Channel> {
  const channel = channels.get(channelCode);
  return channel && !channel.isDissolved ? channel : refuse('频道不存在');
}

export function requireOwned(channelCode: string, userId: string): Readonly<Channel> {
  const channel = requireChannel(channelCode);
  return channel.userId === userId ? channel : refuse('只有频道主才能进行此操作');
}

/** The codes of the labels that it prices, in the owner's order. */
export function labelsOf(channelCode: string): string[] {
  return priceList(channelCode).map(({ labelCode }) => labelCode);
}

/** A channel that takes top-ups. */
export function requirePaying(channelCode: string): Readonly<Channel> {
  const channel = requireChannel(channelCode);
  return channel.payType === '1' ? channel : refuse('该频道不使用频道余额');
}

/** Who gets money that is meant for a channel: itself, or its owner once it is dissolved. Nobody, if he has gone too. */
export function heirOf(channelCode: string): Holder | undefined {
  const { userId = FORMER_USER, isDissolved } = channels.get(channelCode) ?? {};
  if (userId === FORMER_USER) return undefined;
  return isDissolved ? ofUser(userId) : ofChannel(channelCode);
}
