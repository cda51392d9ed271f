import { mkdirSync } from 'node:fs';
import { createServer } from 'node:http';
import { join } from 'node:path';
import { getRequestListener } from '@hono/node-server';
import { adoptOldSums } from './data/wallets';
import { createFileServer } from './files/file-server';
import { openStorage } from './files/storage';
import { greeting } from './site/greeting';
import { closePorts, listen } from './frame/listen';
import { Obstacle } from './frame/obstacle';
import { createBroker } from './push/broker';
import { attachSockets } from './rooms/sockets';
import { seedIfEmpty } from './seeds/seed';
import { settings } from './frame/settings';
import { createSite } from './site/site';
import { closeStore, openStore } from './frame/store';
import { startWatching } from './watch';

let stopWatching: (() => void) | undefined;

async function start(): Promise<void> {
  mkdirSync(settings.dataDir, { recursive: true });
  // First, because its lock keeps a second server away from the files too.
  openStore(join(settings.dataDir, 'records.db'));
  openStorage();
  seedIfEmpty();
  adoptOldSums();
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
  process.exit(0);
}

process.on('SIGINT', stop).on('SIGTERM', stop);
start().catch((error: unknown) => {
  console.error(error instanceof Obstacle ? error.message : error);
  process.exit(1);
});
