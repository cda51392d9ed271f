import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { Injector, runInInjectionContext, signal } from '@angular/core';
import { Subject } from 'rxjs';
import { Server } from 'socket.io';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import type { NetEvents, RoomCommand } from '@/records/net';
import { EventPool } from '@/services/core/event-pool';
import { GlobalData } from '@/services/core/global-data';
import { RoomConnection } from '@/services/net/room-connection';

vi.mock('@/services/core/global-data', () => ({ GlobalData: class {} }));
vi.mock('@/services/net/transfers', () => ({ answerTransfers: () => undefined }));

/** Who has come and gone, in the order in which the server has learned it. */
let log: string[];

/** A server that takes the library as it is: it drops what comes together with the end of a line. */
beforeEach(async () => {
  const news: string[] = (log = []);
  const web = createServer();
  const server = new Server(web);
  server.on('connection', (socket) => {
    socket.on('join-room', ({ roomId, userId }) => {
      void socket.join(roomId);
      news.push(`${userId} came`);
      socket.on('disconnect', () => news.push(`${userId} went`));
    });
    socket.on('sync-message', (command) => {
      news.push('a word');
      server.to(command.roomId).emit('sync-message', command);
    });
    socket.on('logout', ({ userId }) => news.push(`${userId} logged out`));
  });
  await once(web.listen(0, '127.0.0.1'), 'listening');
  onTestFinished(() => server.close());
  const websocketUrl = `http://127.0.0.1:${(web.address() as AddressInfo).port}`;
  Object.assign(GlobalData, { websocketUrl });
  for (const name of ['addEventListener', 'removeEventListener']) vi.stubGlobal(name, () => undefined);
  onTestFinished(() => void vi.unstubAllGlobals());
});

/** Enters the room, and keeps what is heard there. */
async function enter(userId: string) {
  const heard: RoomCommand[] = [];
  const net = Object.assign(new EventPool<NetEvents>(), { openings: new Subject<void>(), isOpen: signal(false) });
  net.addEventListener('EVNET_SKETCHPAD', (command) => heard.push(command));
  const joined = new Promise((resolve) => net.addEventListener('rejoined', resolve));
  const profile = { provide: GlobalData, useValue: { userProfile: () => ({ token: userId }) } };
  const connection = runInInjectionContext(
    Injector.create({ providers: [profile] }),
    () => new RoomConnection(net, { roomId: 'A1', userId }),
  );
  onTestFinished(() => connection.discard());
  await joined;
  await vi.waitFor(() => expect(log.at(-1)).toBe(`${userId} came`), 10_000);
  return { connection, heard };
}

/** Lets the sockets work until this is so, also while the clock stands. */
async function until(isSo: () => boolean): Promise<void> {
  while (!isSo()) await new Promise((resolve) => setImmediate(resolve));
}

it.each([
  ['logs out', (connection: RoomConnection) => connection.logout('she'), ['a word', 'she logged out']],
  ['leaves a chat', (connection: RoomConnection) => connection.exit(), ['a word']],
])('who stays hears the last word of whoever %s, who hears nothing more', async (_, leave, lastWords) => {
  const [she, he] = [await enter('she'), await enter('he')];
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const farewell = { roomId: 'A1', code: '900' };
  she.connection.send('sync-message', farewell);
  leave(she.connection);
  const hasGone = () => log.includes('she went');
  await until(() => (log.at(-1) === lastWords.at(-1) && he.heard.length > 0) || hasGone());
  vi.advanceTimersByTime(300);
  await until(hasGone);
  expect(log).toEqual(['she came', 'he came', ...lastWords, 'she went']);
  expect([she.heard, he.heard]).toEqual([[], [farewell]]);
});

it('a connection that takes the place of one just left finds that gone', async () => {
  const { connection } = await enter('she');
  connection.exit();
  connection.discard();
  await enter('she');
  expect(log).toEqual(['she came', 'she went', 'she came']);
});
