import { once } from 'node:events';
import { createServer, type Server } from 'node:http';
import type { AddressInfo, Socket } from 'node:net';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { Line } from '@/services/net/line';
import { openRelay } from '../../e2e/support/relay';
import { startSession } from '../data/login/sessions';
import { PEOPLE } from '../seeds/people';
import { useSeededServer } from '../testing';
import { attachSockets } from './sockets';
import { next, opened } from './testing';

useSeededServer();

/** The browser's own events, such as "online". */
let browser: EventTarget;

beforeEach(() => {
  browser = new EventTarget();
  for (const name of ['addEventListener', 'removeEventListener'] as const)
    vi.stubGlobal(name, browser[name].bind(browser));
  onTestFinished(() => void vi.unstubAllGlobals());
});

async function openWeb(): Promise<Server> {
  const web = createServer();
  const sockets = attachSockets(web);
  await once(web.listen(0, '127.0.0.1'), 'listening');
  onTestFinished(() => sockets.close());
  return web;
}

const portOf = (web: Server) => (web.address() as AddressInfo).port;

function newLine(url: string) {
  const token = startSession(PEOPLE.pupil.id);
  const line = new Line(url, () => ({ token }));
  onTestFinished(() => line.close());
  return line;
}

/** A line that was open and has broken. `spoil` gets the server before. */
async function brokenLine(spoil: (web: Server) => void) {
  const web = await openWeb();
  const line = newLine(`http://127.0.0.1:${portOf(web)}`);
  await opened(line.socket);
  const lost = next(line.socket, 'disconnect');
  spoil(web);
  line.socket.io.engine.close();
  await lost;
  return line.socket;
}

it('comes back to a web socket after one that broke at its opening', async () => {
  const socket = await brokenLine((web) => web.prependOnceListener('upgrade', (_, attempt) => attempt.destroy()));
  await next(socket, 'connect');
  await vi.waitFor(() => expect(socket.io.engine.transport.name).toBe('websocket'), 20_000);
});

it('doesn’t wait for an attempt over a dead line once the device is back in a network', async () => {
  let attempt: Promise<Socket> | undefined;
  const socket = await brokenLine((web) => {
    const answer = web.listeners('upgrade')[0] as () => void;
    web.off('upgrade', answer);
    attempt = once(web, 'upgrade').then(([, held]) => (web.on('upgrade', answer), held));
  });
  const failed = vi.fn();
  socket.io.on('reconnect_error', failed);
  const held = await attempt;
  const isBack = next(socket, 'connect');
  browser.dispatchEvent(new Event('online'));
  await isBack;
  held?.destroy();
  expect(failed).not.toHaveBeenCalled();
});

it('opens over a line on which everything takes 2.5 s each way', async () => {
  const relay = await openRelay(portOf(await openWeb()));
  onTestFinished(() => relay.close());
  relay.slowDown(2500);
  await opened(newLine(relay.url).socket);
});
