import type { PageQuery } from './api-response';
import type { LabelPlace } from './labels';
import { nameOf, type Maybe } from '@/basics/values';

/** New, in review, certified, refused. */
export type AnswererState = '0' | '1' | '2' | '-1';

/** Whether an answerer takes part in free charity answering. */
export type CharityFlag = 'y' | 'n';

const LEVEL_NAMES = { '1': '初级', '2': '中级', '3': '高级' };

export const MAX_PROOF_PICTURES = 5;
export const MAX_INTRODUCTION_LENGTH = 300;

/** A user's qualification to answer under one label. */
export interface UserAnswerer extends LabelPlace {
  id: string;
  userId: string;
  userName: string;
  avatar: string;
  cityName: string;
  state: AnswererState;
  /** 1 to 3, once certified. */
  level: number;
  free: CharityFlag;
  /** The addresses of the proof pictures, joined by commas. */
  certUrl?: string;
  /** The self-introduction of the last application. */
  auditMind?: string;
  goodjobs?: number;
  badjobs?: number;
}

/** An application for the identities `ids`, joined by commas. */
export interface AuditRequest {
  ids: string;
  auditMind: string | null;
  free: CharityFlag;
}

/** A search among the certified answerers. `free` "1" keeps those who take part in charity. */
export interface AnswererQuery extends PageQuery {
  state?: '2';
  userId?: string | null;
  labelCode?: string | null;
  level?: number | null;
  free?: '1' | null;
  cityCode?: string | null;
  signedTotal?: number;
}

/** Requested by the asker, signed, refused, deleted. */
export type SigningState = 'RE' | 'OK' | 'NO' | 'DL';

/** A server may mark people whom a call shall reach under a label: under any, or under the one whose name follows "L". */
export interface CallMarks {
  queue?: boolean;
  [label: `L${string}`]: unknown;
}

/** A signing between an asker (`user…`, `avatar`) and an answerer (`answerer…`) on one label. */
export interface MemberAnswerer extends CallMarks {
  id: string;
  labelCode: string;
  labelName: string;
  sceneName: string;
  state: SigningState;
  /** The answerer's identity on the label; empty once he has given it up. */
  answererId: string;
  answererUserId: string;
  answererName: string;
  answererAvatar: string;
  cityName: string;
  level: number;
  userId: string;
  userName: string;
  avatar: string;
  userAvatar: string;
}

/** Whether a signing holds or waits for its reply, and so takes a slot. */
export function isStanding({ state }: Pick<MemberAnswerer, 'state'>): boolean {
  return state === 'RE' || state === 'OK';
}

/** The name of an answerer level, which rows hold as a number or as text. */
export function levelName(level: Maybe<number | string>): string {
  return nameOf(LEVEL_NAMES, String(level), LEVEL_NAMES['1']);
}

/** The share of good ratings in whole percent; not a number while nobody has rated. */
export function calcGoodRate({ goodjobs, badjobs }: Pick<UserAnswerer, 'goodjobs' | 'badjobs'>): number {
  const [good, bad] = [goodjobs ?? 0, badjobs ?? 0];
  return Math.round((100 * good) / (good + bad));
}

/** The addresses in a `certUrl`. */
export function proofPictures(certUrl: Maybe<string>): string[] {
  return (certUrl ?? '').split(',').filter(Boolean);
}
