import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { serve } from '@hono/node-server';
import { serveStatic } from '@hono/node-server/serve-static';
import { Hono } from 'hono';
import { api } from './api';
import { seedIfEmpty } from './seeds/seed';
import { settings } from './settings';
import { openStore } from './store';

mkdirSync(settings.dataDir, { recursive: true });
openStore(join(settings.dataDir, 'records.db'));
seedIfEmpty();

const site = new Hono().route('/prod-api', api).use(serveStatic({ root: settings.appDir, precompressed: true }));
serve({ fetch: site.fetch, port: settings.port, hostname: settings.host }, () =>
  console.log(`Open http://localhost:${settings.port}`),
);
