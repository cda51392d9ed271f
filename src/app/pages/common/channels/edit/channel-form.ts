import { numberOf } from '@/basics/number-text';
import {
  labelNamesOf,
  type ChannelDraft,
  type ChannelInfo,
  type ChannelPriceEntry,
  type ChannelSettings,
} from '@/records/channel';
import type { LabelPlace, LevelPrices } from '@/records/labels';
import { placeOf, type PriceRow, type PriceTexts } from '../price-rows';

const FIRST_PRICES = { piece: { L1: '20', L2: '25', L3: '30' }, time: { L1: '1', L2: '1.5', L3: '2' } };

/** A channel as it stands in the editor, with its numbers as they are typed. */
export interface ChannelForm extends Pick<
  ChannelSettings,
  'name' | 'resume' | 'logo' | 'verifyFlag' | 'visibleType' | 'payType'
> {
  id?: string;
  askerQuota: string;
  answererQuota: string;
  priceList: PriceRow[];
  /** The record that is being changed. */
  stored?: ChannelInfo;
}

export const NEW_CHANNEL: ChannelForm = {
  name: '',
  resume: '',
  logo: '',
  verifyFlag: '11',
  visibleType: '0',
  payType: '0',
  askerQuota: '2',
  answererQuota: '1',
  priceList: [],
};

export const CHOICES = [
  {
    field: 'verifyFlag',
    label: '审核设置',
    options: [
      { value: '01', text: '问生需审核' },
      { value: '10', text: '答主需审核' },
      { value: '11', text: '均需要审核' },
    ],
  },
  {
    field: 'visibleType',
    label: '频道类型',
    options: [
      { value: '0', text: '私有频道-特定可见' },
      { value: '1', text: '公共频道-全体可见' },
    ],
  },
  {
    field: 'payType',
    label: '费用支付',
    options: [
      { value: '0', text: '自行支付-谁问谁付' },
      { value: '1', text: '公户支出-频道余额' },
    ],
  },
] as const;

export function formOf(channel: ChannelInfo, priceList: PriceRow[]): ChannelForm {
  const { name, resume, logo, verifyFlag, visibleType, payType } = channel;
  const quotas = { askerQuota: String(channel.askerQuota), answererQuota: String(channel.answererQuota) };
  const origin = { id: channel.id, stored: channel };
  return { ...origin, name, resume, logo, verifyFlag, visibleType, payType, ...quotas, priceList };
}

/** What the label box offers: the user's labels and then the table's others, each with the prices it has or would get. */
export function offeredRows(ownLabels: readonly LabelPlace[], priceList: readonly PriceRow[]): PriceRow[] {
  const rows = [...ownLabels.map((label) => ({ ...placeOf(label), ...FIRST_PRICES })), ...priceList];
  return [...new Map(rows.map((row) => [row.labelCode, row])).values()];
}

/** What is still missing, as one message; empty when the form can be sent. */
export function checkForm({ name, resume, priceList }: ChannelForm): string {
  const missing = [!name && '标题', !resume && '简述', !priceList.length && '收费设置'].filter(Boolean);
  return missing.length ? `请输入${missing.join()}` : '';
}

/**
 * The whole stored record with its changes: a backend may keep just what it is sent.
 * What is empty or no number goes as null and never as 0, so that the server refuses it and says why.
 */
export function draftOf({ stored, priceList, askerQuota, answererQuota, ...settings }: ChannelForm): ChannelDraft {
  const entries = priceList.map((row): ChannelPriceEntry => ({
    ...placeOf(row),
    pricePieceJson: pricesOf(row.piece),
    priceTimeJson: pricesOf(row.time),
  }));
  return {
    ...stored,
    ...settings,
    askerQuota: sentNumber(askerQuota),
    answererQuota: sentNumber(answererQuota),
    sceneCode: priceList[0].sceneCode,
    sceneName: priceList[0].sceneName,
    labelNames: labelNamesOf(priceList),
    priceListCfg: JSON.stringify(entries),
  };
}

function pricesOf({ L1, L2, L3 }: PriceTexts): LevelPrices {
  return { L1: sentNumber(L1), L2: sentNumber(L2), L3: sentNumber(L3) };
}

function sentNumber(text: string): number {
  return numberOf(text) ?? NaN;
}
