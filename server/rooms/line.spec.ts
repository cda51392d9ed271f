import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { expect, it, onTestFinished, vi } from 'vitest';
import { Line } from '@/services/net/line';
import { startSession } from '../data/login/sessions';
import { PEOPLE } from '../seeds/people';
import { useSeededServer } from '../testing';
import { attachSockets } from './sockets';
import { next, opened } from './testing';

useSeededServer();

it('comes back to a web socket after one that broke at its opening', async () => {
  const web = createServer();
  const sockets = attachSockets(web);
  await once(web.listen(0, '127.0.0.1'), 'listening');
  const token = startSession(PEOPLE.pupil.id);
  const line = new Line(`http://127.0.0.1:${(web.address() as AddressInfo).port}`, () => ({ token }));
  onTestFinished(async () => {
    line.close();
    await sockets.close();
  });
  await opened(line.socket);
  const lost = next(line.socket, 'disconnect');
  web.prependOnceListener('upgrade', (_, socket) => socket.destroy());
  line.socket.io.engine.close();
  await lost;
  await next(line.socket, 'connect');
  await vi.waitFor(() => expect(line.socket.io.engine.transport.name).toBe('websocket'), 20_000);
});
