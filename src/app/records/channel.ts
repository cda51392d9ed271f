import type { PageQuery } from './api-response';
import type { LabelPlace, LevelPrices } from './labels';

// Other records hold a channel's `id` as `channelCode`.
// The empty code is the default channel, where the labels' own prices hold.

/** Whether the owner audits answerers (first character) and askers (second). */
export type VerifyFlag = '00' | '01' | '10' | '11';

/** Waiting for the audit, a member, rejected or gone. */
export type ChannelMemberState = '1' | '2' | '-1';

/** What an owner decides about a channel. */
export interface ChannelSettings {
  name: string;
  /** The summary, one line. */
  resume: string;
  logo: string;
  sceneCode: string;
  sceneName: string;
  /** Its labels, ready to show. */
  labelNames: string;
  /** How many it admits. */
  askerQuota: number;
  answererQuota: number;
  verifyFlag: VerifyFlag;
  /** Private, public. */
  visibleType: '0' | '1';
  /** Each asker pays, the channel's balance pays. */
  payType: '0' | '1';
}

/** A group of askers and answerers with prices of its own. */
export interface ChannelInfo extends ChannelSettings {
  id: string;
  /** The owner's id, for the owner alone; empty for others. */
  userId: string;
  /** The long description, HTML. */
  details: string;
  askerCount: number;
  answererCount: number;
  /** Yuan. */
  balance?: number;
  /** "2" for a channel that the search finds. */
  state: string;
  sort: number;
  createTime: string;
}

/** A channel as it is saved: without `id` the first time. */
export interface ChannelDraft extends ChannelSettings {
  id?: string;
  /** A JSON list of `ChannelPriceEntry`. */
  priceListCfg: string;
}

/** A label's prices per question and per minute, as they are saved. */
export interface ChannelPriceEntry extends LabelPlace {
  pricePieceJson: LevelPrices;
  priceTimeJson: LevelPrices;
}

/** A label's prices in a channel, as they are read. In the default channel, `id` is the label code. */
export interface ChannelLabelInfo extends LabelPlace {
  id: string;
  /** `LevelPrices` per question, as JSON. */
  pricePiece: string;
  /** Stands in for an empty `pricePiece`. */
  price?: string;
  /** `LevelPrices` per minute, as JSON. */
  priceTime: string;
}

export interface ChannelQuery extends PageQuery {
  /** A channel's name or code. */
  searchKey?: string;
  labelCode?: string;
  state: '2';
  parentId: '0';
}

/** An asker in a channel, or an answerer with one of their labels. */
export interface ChannelMemberInfo extends Partial<LabelPlace> {
  id: string;
  channelCode: string;
  channelName: string;
  /** A stand-in for whoever hasn't met the member. */
  userId: string;
  userName: string;
  avatar: string;
  cityName: string;
  /** An answerer's level. */
  userLevel?: string;
  state: ChannelMemberState;
  /** What the applicant wrote. */
  auditMind: string;
  /** Proof pictures, joined by commas. */
  certUrl: string;
  createTime: string;
}

export type MemberQuery = Partial<
  PageQuery & Pick<ChannelMemberInfo, 'channelCode' | 'userId' | 'labelCode' | 'state'>
>;

/** The member whom the owner removes. Without `userId`, the user leaves. */
export interface MemberRemoval {
  channelCode: string;
  userId?: string;
}

export interface ChannelApplication {
  channelCode: string;
  auditMind?: string;
  certUrl?: string | null;
}

/** The owner's decision about an applicant, with a remark. */
export interface ChannelAudit {
  channelCode: string;
  userId: string;
  auditMind?: string;
}

const MAX_LABEL_NAMES = 50;

/** A channel's `labelNames`, from its price rows. */
export function labelNamesOf(rows: readonly Pick<LabelPlace, 'labelName'>[]): string {
  const names = rows.map(({ labelName }) => labelName).join();
  return names.length > MAX_LABEL_NAMES ? `${names.slice(0, MAX_LABEL_NAMES)}...` : names;
}
