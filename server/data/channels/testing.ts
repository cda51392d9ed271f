import type { Data, Page } from '@/records/api-response';
import type { ChannelInfo, ChannelMemberInfo } from '@/records/channel';
import { CHANNELS } from '../../seeds/channel-table';
import { UPLOADED, call } from '../../testing';
import { channels, channelsOwnedBy } from './channels';
import { dissolve } from './owning';

type Side = 'Asker' | 'Answerer';

export const [geometry, evening, contest] = [CHANNELS.geometry.id, CHANNELS.evening.id, CHANNELS.contest.id];

export const PROOF = { certUrl: UPLOADED, auditMind: '想加入' };

/** An owner can't leave the marketplace before this. */
export function dissolveChannelsOf(userId: string): void {
  channelsOwnedBy(userId).forEach(({ id }) => dissolve(id, userId));
}

/** A `priceListCfg` in which each label costs `L1` a question at the first level. */
export function priceCfg(labelCodes: string[], L1: unknown = 6): string {
  const prices = { pricePieceJson: { L1, L2: 25, L3: 30 }, priceTimeJson: { L1: 1, L2: 1.5, L3: 2 } };
  return JSON.stringify(labelCodes.map((labelCode) => ({ labelCode, ...prices })));
}

/** The channel as its owner sees it. */
export const infoOf = async (id: string) =>
  (await call<Data<ChannelInfo>>(channels.get(id)!.userId, `GET /velko/channel/${id}`)).data;

/** The owner saves the channel as he has loaded it, with changes. */
export async function edit(id: string, priceListCfg: string, changes: object = {}) {
  const info = await infoOf(id);
  return call(info.userId, 'POST /velko/channel/save', { ...info, priceListCfg, ...changes });
}

export const member = (userId: string, side: Side, action: 'apply' | 'audit' | 'delete', body: object) =>
  call(userId, `POST /velko/channel${side}/${action}`, body);
export const searchMembers = (userId: string, side: Side, query: object = {}) =>
  call<Page<ChannelMemberInfo>>(userId, `GET /velko/channel${side}/search`, query);
export const dissolution = (userId: string, id?: string) => call(userId, 'POST /velko/channel/dissolution', { id });
