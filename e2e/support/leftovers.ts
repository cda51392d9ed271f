import type { Page } from '@playwright/test';
import { watchMedia } from './media';

interface Running {
  /** Where each timer that is still to fire was set. */
  timers: Map<number, string>;
  sockets: WebSocket[];
}

declare const running: Running;

/** Keeps a log of all that a page sets going. Call it before the page opens the app. */
export async function watchLeftovers(page: Page): Promise<void> {
  await watchMedia(page);
  await page.addInitScript(() => {
    const log: Running = { timers: new Map(), sockets: [] };
    const { setTimeout, setInterval, clearTimeout } = window;
    const noted = (id: number, time = 0) => (log.timers.set(id, `${time} ms ${new Error().stack}`), id);
    const clear = (id: number) => (log.timers.delete(id), clearTimeout(id));
    Object.assign(window, {
      running: log,
      setInterval: (run: () => void, time?: number) => noted(setInterval(run, time), time),
      setTimeout(run: (...args: unknown[]) => void, time?: number, ...args: unknown[]) {
        const id: number = setTimeout(() => (log.timers.delete(id), run(...args)), time);
        return noted(id, time);
      },
      clearInterval: clear,
      clearTimeout: clear,
      WebSocket: class extends WebSocket {
        constructor(url: string, protocols?: string[]) {
          super(url, protocols);
          log.sockets.push(this);
        }
      },
    });
  });
}

/** What is still going on, or on the page, of a user who should be gone. */
export function leftoversOf(page: Page, { id, name = id }: { id: string; name?: string }): Promise<string[]> {
  return page.evaluate(
    (traces) => [
      ...running.timers.values(),
      ...running.sockets.filter(({ readyState }) => readyState <= WebSocket.OPEN).map(({ url }) => url),
      ...mediaLog.tracks.filter(({ readyState }) => readyState === 'live').map(({ kind }) => `${kind} device`),
      ...mediaLog.connections.filter(({ signalingState }) => signalingState !== 'closed').map(() => 'call'),
      ...mediaLog.players.filter(({ paused }) => !paused).map(({ currentSrc }) => `player of ${currentSrc}`),
      ...[...document.querySelectorAll('ion-modal, ion-tabs')].map(({ localName }) => localName),
      ...traces.filter((trace) => (document.body.textContent + JSON.stringify(localStorage)).includes(trace)),
    ],
    [id, name],
  );
}
