import { mkdirSync } from 'node:fs';
import { createServer } from 'node:http';
import { join } from 'node:path';
import { getRequestListener } from '@hono/node-server';
import { createFileServer } from './files/file-server';
import { openStorage } from './files/storage';
import { greeting } from './greeting';
import { closePorts, listen } from './listen';
import { Obstacle } from './obstacle';
import { createBroker } from './push/broker';
import { attachSockets } from './rooms/sockets';
import { seedIfEmpty } from './seeds/seed';
import { settings } from './settings';
import { createSite } from './site/site';
import { closeStore, openStore } from './store';

async function start(): Promise<void> {
  mkdirSync(settings.dataDir, { recursive: true });
  // First, because its lock keeps a second server away from the files too.
  openStore(join(settings.dataDir, 'records.db'));
  openStorage();
  seedIfEmpty();

  const web = createServer(getRequestListener(createSite(settings.appDir).fetch));
  attachSockets(web);
  await listen(createFileServer(), settings.filesPort);
  await listen(await createBroker(), settings.pushPort);
  // Last, so that all is ready once this port answers.
  await listen(web, settings.apiPort);
  console.log(greeting());
}

async function stop(): Promise<void> {
  await closePorts();
  closeStore();
  process.exit(0);
}

process.on('SIGINT', stop).on('SIGTERM', stop);
start().catch((error: unknown) => {
  console.error(error instanceof Obstacle ? error.message : error);
  process.exit(1);
});
