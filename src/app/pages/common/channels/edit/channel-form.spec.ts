import { expect, it } from 'vitest';
import type { ChannelInfo } from '@/records/channel';
import { readPriceRow } from '../price-rows';
import { NEW_CHANNEL, checkForm, draftOf, formOf, offeredRows } from './channel-form';

const label = (labelCode: string, labelName = '数学') => ({ labelCode, labelName, sceneCode: '11', sceneName: '初中' });
const priced = (labelCode: string, labelName?: string) =>
  readPriceRow({ ...label(labelCode, labelName), id: 'r', pricePiece: '{"L1":6,"L2":0,"L3":7.5}', priceTime: '坏' });

it.each([
  [{}, '请输入标题,简述,收费设置'],
  [{ resume: '简述' }, '请输入标题,收费设置'],
  [{ name: '标题', priceList: [priced('1')] }, '请输入简述'],
  [{ name: '标题', resume: '简述', priceList: [priced('1')] }, ''],
])('a form with %j reads "%s"', (entered, message) => {
  expect(checkForm({ ...NEW_CHANNEL, ...entered })).toBe(message);
});

it('offers priced labels at their prices, also those that the user does not hold', () => {
  const rows = offeredRows([label('1'), label('2')], [priced('3'), priced('2')]);
  expect(rows.map(({ labelCode, piece }) => `${labelCode}: ${piece.L1}`)).toEqual(['1: 20', '2: 6', '3: 6']);
});

it('sends a price of 0 as 0, and as null what is empty or no number', () => {
  const row = { ...priced('1'), piece: { L1: '6', L2: '0', L3: '5元' } };
  const { priceListCfg } = draftOf({ ...NEW_CHANNEL, priceList: [row] });
  expect(JSON.parse(priceListCfg)).toEqual([
    { ...label('1'), pricePieceJson: { L1: 6, L2: 0, L3: null }, priceTimeJson: { L1: null, L2: null, L3: null } },
  ]);
});

it.each([
  [47, ''],
  [48, '...'],
])('cuts the label names after 50 characters (second name of %i)', (length, ending) => {
  const priceList = [priced('1'), priced('2', '长'.repeat(length))];
  expect(draftOf({ ...NEW_CHANNEL, priceList }).labelNames).toBe(`数学,${'长'.repeat(47)}${ending}`);
});

it('sends a stored channel whole, with its changes', () => {
  const stored = { id: '7', details: '<p>周三答疑</p>', sort: 3, name: '几何', askerQuota: 5 } as ChannelInfo;
  const form = { ...formOf(stored, [priced('1')]), name: '代数', askerQuota: '6' };
  expect(draftOf(form)).toMatchObject({ ...stored, name: '代数', askerQuota: 6 });
});
