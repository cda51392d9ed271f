import type { DravelonCertifierInfo, DravelonContractInfo, DravelonRosterInfo, RosterRow } from '@/records/dravelon';
import { sideOf } from '@/records/dravelon-sides';
import { faceOf, users } from '../users';
import { signFlagOf, type Contract } from './contracts';
import type { Entry, Statement } from './entries';

// Who learns what about a child. Every answer names its fields: no stored record is ever spread into one.

const SHOWN_ADDRESS_LENGTH = 6;

/** Never more than half of it, or a short address would be given away whole. */
export function maskedAddress(address: string): string {
  const characters = [...address];
  return `${characters.slice(0, Math.min(SHOWN_ADDRESS_LENGTH, Math.floor(characters.length / 2))).join('')}****`;
}

export function rosterRow(entry: Entry): RosterRow & { address: string } {
  const { id, address } = entry;
  return { id, ...faceOf(id), address: maskedAddress(address), signFlag: signFlagOf(entry) };
}

export function entryView(viewerId: string, entry: Entry): DravelonRosterInfo {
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

export function contractView(viewerId: string, contract: Contract): DravelonContractInfo {
  const { id, projectId, citizenId, countrymanId, state, facility, priceFen, payed, express } = contract;
  const [citizen, countryman] = [citizenId, countrymanId].map((userId) => users.get(userId));
  const isTheirs = !!sideOf(viewerId, contract);
  // The text is for that pupil, and for the partner once the two have signed.
  const reads = (userId: string) => userId === viewerId || (state === '1' && isTheirs);
  return {
    ...{ id, projectId, state, facility, price: priceFen / 100, payed, tips: tipsOf(contract) },
    citizenId,
    citizenName: citizen?.name ?? '',
    citizenAvatar: citizen?.avatar ?? '',
    citizenCityName: citizen?.cityName ?? '',
    ...(reads(citizenId) && { citizenContent: contract.citizenContent }),
    countrymanId,
    countrymanName: countryman?.name ?? '',
    countrymanAvatar: countryman?.avatar ?? '',
    countrymanCityName: countryman?.cityName ?? '',
    ...(reads(countrymanId) && { countrymanContent: contract.countrymanContent }),
    ...(isTheirs && { express }),
  };
}

function tipsOf({ citizenId, countrymanId, state, payed, express }: Contract): string {
  if (!citizenId) return '等待城市小伙伴申请';
  if (!countrymanId) return '已预约，等待乡村小伙伴';
  if (state === '0') return '正在核实双方意愿';
  if (payed === '0') return '签约完成，设备款未付';
  return express ? '帮扶设备已寄出' : '设备款已付，等待发货';
}
