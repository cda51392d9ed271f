import type { DravelonCertifierInfo, DravelonContractInfo, DravelonRosterInfo } from '@/records/dravelon';
import { sideOf, type Side } from '@/records/dravelon-sides';
import { faceOf, users } from '../users';
import { signFlagOf, type Contract } from './contracts';
import type { Entry, Statement } from './entries';

// Who learns what about a child. Every answer names its fields: no stored record is ever spread into one.

const SHOWN_ADDRESS_LENGTH = 6;

type RosterRow = Pick<DravelonRosterInfo, 'id' | 'name' | 'avatar' | 'signFlag'> & { address: string };

/** Never more than half of it, or a short address would be given away whole. */
export function maskedAddress(address: string): string {
  const characters = [...address];
  return `${characters.slice(0, Math.min(SHOWN_ADDRESS_LENGTH, Math.floor(characters.length / 2))).join('')}****`;
}

export function rosterRow(entry: Entry): RosterRow {
  const { id, address } = entry;
  return { id, ...faceOf(id), address: maskedAddress(address), signFlag: signFlagOf(entry) };
}

export function entryView(viewerId: string, entry: Entry): Partial<DravelonRosterInfo> {
  const { kinds, contactName, contactTel, address, netType, pics, video, state, updateTime } = entry;
  const { address: address2, ...pupil } = rosterRow(entry);
  const contactName2 = `${[...contactName][0]}**`;
  const contactTel2 = `${contactTel.slice(0, 3)}****${contactTel.slice(-4)}`;
  const shown = { ...pupil, kinds, contactName2, contactTel2, address2, netType, pics, video, state, updateTime };
  return entry.id === viewerId ? { ...shown, contactName, contactTel, address } : shown;
}

export function statementView({ name, kinds, createTime, content, pics }: Statement): DravelonCertifierInfo {
  return { name, kinds, createTime, content, pics };
}

export function contractView(viewerId: string, contract: Contract): Partial<DravelonContractInfo> {
  const { id, projectId, state, facility, priceFen, payed, express } = contract;
  const terms = { id, projectId, state, facility, price: priceFen / 100, payed, tips: tipsOf(contract) };
  const sides = { ...sideView(viewerId, contract, 'citizen'), ...sideView(viewerId, contract, 'countryman') };
  return { ...terms, ...sides, ...(sideOf(viewerId, contract) && { express }) };
}

/** The text is for that pupil, and for the partner once the two have signed. */
function sideView(viewerId: string, contract: Contract, side: Side): Partial<DravelonContractInfo> {
  const userId = contract[`${side}Id`];
  const { name = '', avatar = '', cityName = '' } = users.get(userId) ?? {};
  const person = {
    [`${side}Id`]: userId,
    [`${side}Name`]: name,
    [`${side}Avatar`]: avatar,
    [`${side}CityName`]: cityName,
  };
  const isTrusted = userId === viewerId || (contract.state === '1' && sideOf(viewerId, contract));
  return { ...person, ...(isTrusted && { [`${side}Content`]: contract[`${side}Content`] }) };
}

function tipsOf({ citizenId, countrymanId, state, payed, express }: Contract): string {
  if (!citizenId) return '等待城市小伙伴申请';
  if (!countrymanId) return '已预约，等待乡村小伙伴';
  if (state === '0') return '正在核实双方意愿';
  if (payed === '0') return '签约完成，设备款未付';
  return express ? '帮扶设备已寄出' : '设备款已付，等待发货';
}
