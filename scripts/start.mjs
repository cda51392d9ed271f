// Installs and builds what is missing or stale, then runs the local server. With --afresh that drops its data.
import { pathToFileURL } from 'node:url';
import { buildApp, buildServer, SERVER_BUNDLE } from './lib/build.mjs';
import { ensurePackages } from './lib/packages.mjs';
import { orExit } from './lib/run.mjs';

await ensurePackages();
orExit(await buildServer());
orExit(await buildApp('production'));

// The server runs in this very process, so that whatever ends the command ends the server.
process.setSourceMapsEnabled(true);
await import(pathToFileURL(SERVER_BUNDLE.outfile).href);
