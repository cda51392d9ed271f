import { expect, onTestFinished } from 'vitest';
import { noticesOf } from '../data/notices';
import { comeOnline } from './presence';
import { isMeant, pushEvents, type Logins } from './publish';

/**
 * A device of the user without a socket: online until `close` or the end of the test. It keeps the texts pushed.
 * Without a token it is the device on which the user acts, whichever login that is.
 */
export function connectDevice(userId: string, token?: string): { texts: string[]; close: () => void } {
  const texts: string[] = [];
  const receive = (to: string, text: string, { except, only }: Logins) =>
    to === userId && isMeant(token ?? except ?? only ?? '', { except, only }) && texts.push(text);
  pushEvents.setMaxListeners(0).on('published', receive);
  let goOffline: (() => void) | undefined = comeOnline(userId, token);
  const close = () => {
    pushEvents.off('published', receive);
    goOffline?.();
    goOffline = undefined;
  };
  onTestFinished(close);
  return { texts, close };
}

/**
 * Does something twice, and answers both codes with what the user's notices say of it. Open devices must hear the title of
 * each at once.
 */
export async function newsOf(act: () => Promise<{ code: number }>, userId: string) {
  const [{ texts }, known] = [connectDevice(userId), noticesOf(userId).length];
  const codes = [(await act()).code, (await act()).code];
  const notices = noticesOf(userId).slice(known);
  expect(texts.map((text) => JSON.parse(text))).toEqual(notices.map(({ title }) => ({ type: 'urge', title })));
  return { codes, news: notices.flatMap(({ title, content }) => [title, content]) };
}
