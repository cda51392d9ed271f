import { jsonObject, type Maybe } from '@/basics/values';

/** What an asker has set for one label. */
export interface AskSettings {
  /** A live question, or a task. */
  kinds: '0' | '1';
  /** Priced per question, or per minute. */
  batch: '0' | '1';
  /** Empty for the default channel. */
  channel: string;
  level: '1' | '2' | '3';
  /** "common" asks without a picture. */
  pic: 'camera' | 'album' | 'common';
}

/** The settings with their quote, which is empty while there is none. */
export interface AskCfg extends AskSettings {
  price: string | number;
  priceDesc: string;
}

export const LEVELS: AskSettings['level'][] = ['1', '2', '3'];

export const DEFAULT_SETTINGS: AskSettings = { kinds: '0', batch: '0', channel: '', level: '1', pic: 'camera' };

/** The settings in a stored `AskCfg`. Whatever can't be read is as by default. */
export function readSettings(text: Maybe<string>): AskSettings {
  const stored = jsonObject<Record<string, unknown>>(text, {});
  const oneOf = <Name extends keyof AskSettings>(name: Name, values: AskSettings[Name][]) =>
    values.find((value) => value === String(stored[name])) ?? DEFAULT_SETTINGS[name];
  const kinds = oneOf('kinds', ['0', '1']);
  return {
    kinds,
    batch: oneOf('batch', kinds === '1' ? ['0'] : ['0', '1']),
    channel: ['string', 'number'].includes(typeof stored['channel']) ? String(stored['channel']) : '',
    level: oneOf('level', LEVELS),
    pic: oneOf('pic', kinds === '1' ? ['camera', 'album'] : ['camera', 'album', 'common']),
  };
}
