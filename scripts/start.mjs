// Installs and builds what is missing or stale, then runs the local server. With --afresh it first drops the data.
import { rmSync } from 'node:fs';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { buildApp, buildServer, SERVER_BUNDLE } from './lib/build.mjs';
import { ensurePackages } from './lib/packages.mjs';
import { orExit } from './lib/run.mjs';

await ensurePackages();
orExit(await buildServer());
orExit(await buildApp('production'));

if (process.argv.includes('--afresh')) {
  // DATA_DIR may be a folder with other things in it, so only what the server keeps there goes.
  for (const name of ['records.db', 'records.db-wal', 'records.db-shm', 'files']) {
    rmSync(join(process.env.DATA_DIR ?? '.data', name), { recursive: true, force: true });
  }
}

// The server runs in this very process, so that whatever ends the command ends the server.
process.setSourceMapsEnabled(true);
await import(pathToFileURL(SERVER_BUNDLE.outfile).href);
