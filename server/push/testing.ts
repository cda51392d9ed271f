import { onTestFinished } from 'vitest';
import { comeOnline } from './presence';
import { pushEvents } from './publish';

/** A device of the user without a socket: online until `close` or the end of the test. It keeps the texts pushed. */
export function connectDevice(userId: string): { texts: string[]; close: () => void } {
  const texts: string[] = [];
  const receive = (to: string, text: string) => to === userId && texts.push(text);
  pushEvents.setMaxListeners(0).on('published', receive);
  let goOffline: (() => void) | undefined = comeOnline(userId);
  const close = () => {
    pushEvents.off('published', receive);
    goOffline?.();
    goOffline = undefined;
  };
  onTestFinished(close);
  return { texts, close };
}
