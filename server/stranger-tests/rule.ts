import type { Fields, Routes } from '../frame/operation';

/** A request's fields, or the steps that make the records which it names. An `id` also fills the path. */
type Sent = Fields | (() => Fields | Promise<Fields>);

/** What a stranger may do with one operation. */
export interface Rule {
  /** Whose records the request names. Sent by that user it works; a stranger neither changes nor sees them. */
  owner?: string;
  /** The kinds of others' records that it may change or add on purpose. */
  changes?: string[];
  isRefused?: true;
  sent: Sent;
}

export type Rules = Record<keyof Routes, Rule>;

export const STRANGER = '13900009999';

export const onlyFor = (owner: string, sent: Sent = {}): Rule => ({ owner, sent });

/** Everybody gets an answer, but no secret in it. Others' records stay as they are, except for the kinds named. */
export const forAll = (sent: Sent = {}, ...changes: string[]): Rule => ({ sent, changes });

export const refused = (sent: Sent = {}): Rule => ({ sent, isRefused: true });
