import type { PageQuery } from './api-response';
import { readNoticeContent, type NoticeContent } from './notice-content';
import { nameOf, type Incomplete, type Maybe } from '@/basics/values';

// The pairing programme joins a city pupil (the citizen) with a rural one (the countryman).

/** A project, under which pairs are made. */
export interface DravelonProjectInfo {
  id: string;
  title: string;
  /** The summary, HTML. */
  content: string;
  /** The report, plain text. */
  contents: string;
  imgUrl: string;
  /** The publisher's name. */
  creater: string;
  /** The stage: see `projectStateName`. */
  state: string;
  /** The three surveys, each with the time it was completed, or empty. */
  step1: string;
  step1Time: string;
  step2: string;
  step2Time: string;
  step3: string;
  step3Time: string;
}

/** One pair. The fields of a side are empty until somebody has taken it. */
export interface DravelonContractInfo {
  id: string;
  projectId: string;
  citizenId: string;
  citizenName: string;
  citizenAvatar: string;
  citizenCityName: string;
  /** What the citizen writes to the partner. Strangers don't get it. */
  citizenContent?: string | null;
  countrymanId: string;
  countrymanName: string;
  countrymanAvatar: string;
  countrymanCityName: string;
  countrymanContent?: string | null;
  /** Waiting for a side, signed. */
  state: '0' | '1';
  /** The devices for the countryman, their price and whether that is paid. */
  facility: string;
  price: number;
  payed: '0' | '1';
  /** How the devices are shipped; for the two alone. */
  express?: string;
  /** A status line of the operator. */
  tips: string;
}

/** The other side of a contract. */
export interface DravelonPartner {
  partnerId: string;
  partnerName: string;
  partnerAvatar: string;
  partnerCity: string;
}

/** For a place in a project, or for the pupil of a roster entry. */
export type ContractApplication = { projectId: string } | { countrymanId: string };

/** A daily task of a pair. */
export interface DravelonTaskInfo {
  id: string;
  title: string;
  /** "course", "game", "draw", "tell" or "learn". */
  kinds: string;
  /** The JSON text of a `NoticeContent`. */
  cfgJson: string;
  /** HTML. */
  contents: string;
  /** Open, done. */
  state: '0' | '1';
  createTime: string;
}

/** What a pupil in need fills in to get on the roster. */
export interface RosterApplication {
  /** Free answering with the programme, or without it. */
  kinds: '1' | '2';
  contactName: string;
  contactTel: string;
  address: string;
  netType: 'WIFI' | '4G' | 'NONE';
  /** Picture addresses joined by commas. */
  pics: string;
  video: string;
}

/** One pupil on the roster; `id` is that pupil's user id. */
export interface DravelonRosterInfo extends Incomplete<RosterApplication> {
  id: string;
  name: string;
  avatar: string;
  /** The contact as others may see it, masked by the server. */
  contactName2: string;
  contactTel2: string;
  address2: string;
  /** Never submitted, awaiting review, in review, approved, rejected. */
  state: '' | '1' | '2' | '3' | '-1';
  /** Open for pairing, teamed, paired with a citizen; empty for who asked for free answering only. */
  signFlag: '0' | '1' | '2' | '';
  updateTime: string;
}

/** An entry as the public roster lists it. */
export type RosterRow = Pick<DravelonRosterInfo, 'id' | 'name' | 'avatar' | 'address' | 'signFlag'>;

export interface RosterQuery extends PageQuery {
  name: string;
  address: string;
  signFlag: DravelonRosterInfo['signFlag'];
  state: DravelonRosterInfo['state'];
}

/** What somebody attests about a pupil in need. */
export interface DravelonCertifierInfo {
  name: string;
  kinds: '' | '1' | '2' | '3';
  /** HTML. */
  content: string;
  /** Picture addresses joined by commas. */
  pics: string;
  createTime: string;
}

const PROJECT_STATE_NAMES = { '1': '前调中', '2': '详调中', '3': '签约中', '4': '执行中' };

export function projectStateName({ state }: Pick<DravelonProjectInfo, 'state'>): string {
  return nameOf(PROJECT_STATE_NAMES, state, '筹备中');
}

/** The countryman's partner is the citizen; everybody else sees the countryman. */
export function parsePartner(userId: Maybe<string>, contract: DravelonContractInfo): DravelonPartner {
  const side = userId && userId === contract.countrymanId ? 'citizen' : 'countryman';
  return {
    partnerId: contract[`${side}Id`],
    partnerName: contract[`${side}Name`],
    partnerAvatar: contract[`${side}Avatar`],
    partnerCity: contract[`${side}CityName`],
  };
}

/** A task's recording with its text, which goes before a message in the settings. Without settings it shows nothing. */
export function parseTaskContent(task: Pick<DravelonTaskInfo, 'cfgJson' | 'contents'>): NoticeContent {
  const content = readNoticeContent(task.cfgJson, null);
  return task.cfgJson && task.contents ? { ...content, message: task.contents } : content;
}
