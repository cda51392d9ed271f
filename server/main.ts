import { createServer } from 'node:http';
import { join } from 'node:path';
import { getRequestListener } from '@hono/node-server';
import { noteOldFilms } from './data/goods/demands';
import { adoptOldSums } from './data/money/wallets';
import { holdOpenLabels } from './data/questions/held-labels';
import { createFileServer } from './files/file-server';
import { emptyStorage, openStorage } from './files/storage';
import { addStandIns } from './data/users';
import { greeting } from './site/greeting';
import { closePorts, listen } from './frame/listen';
import { Obstacle } from './frame/obstacle';
import { createBroker } from './push/broker';
import { attachSockets } from './rooms/sockets';
import { seedIfEmpty } from './seeds/seed';
import { settings } from './frame/settings';
import { createSite } from './site/site';
import { closeStore, emptyStore, openStore } from './frame/store';
import { startWatching } from './watch';

let stopWatching: (() => void) | undefined;

async function start(): Promise<void> {
  // First, because its lock keeps a second server away from the files too.
  openStore(join(settings.dataDir, 'records.db'));
  if (process.argv.includes('--afresh')) {
    emptyStore();
    emptyStorage();
  }
  openStorage();
  seedIfEmpty();
  adoptOldSums();
  addStandIns();
  holdOpenLabels();
  noteOldFilms();
  stopWatching = startWatching();

  const web = createServer(getRequestListener(createSite(settings.appDir).fetch));
  attachSockets(web);
  await listen(createFileServer(), settings.filesPort);
  await listen(await createBroker(), settings.pushPort);
  // Last, so that all is ready once this port answers.
  await listen(web, settings.apiPort);
  console.log(greeting());
}

async function stop(): Promise<void> {
  // First, so that open offers outlast the connections that are cut.
  stopWatching?.();
  await closePorts();
  closeStore();
}

function fail(error: unknown): never {
  console.error(error instanceof Obstacle ? error.message : error);
  process.exit(1);
}

// The terminal may be gone or the disk full. The server goes on without its log, and says so nowhere, or that would fail.
for (const output of [process.stdout, process.stderr]) output.on('error', () => undefined);
// A handler that fails has had its writes taken back, so the others can go on. This hears rejected promises too.
process.on('uncaughtException', (error) => console.error(error));
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => stop().then(() => process.exit(0), fail));
start().catch(fail);
