// Live reload for app and server. Angular's development server takes PORT and passes the server's paths on to it.
import { mkdirSync, writeFileSync } from 'node:fs';
import { SERVER_BUNDLE } from './lib/build.mjs';
import { ensurePackages } from './lib/packages.mjs';
import { launch, tool } from './lib/run.mjs';

const PROXY_FILE = '.run/proxy.json';
// The app comes from the development server, so the local server gets an empty folder in its place.
const NO_APP = '.run/no-app';
const SERVER_PATHS = ['/prod-api', '/socket.io', '/dev', '/velko'];
const host = process.env.HOST ?? '127.0.0.1';
const port = Number(process.env.PORT ?? 8100);
// Files and push stay on the two ports after the page's, where the app looks for them.
const apiPort = port + 3;

await ensurePackages();
const { context } = await import('esbuild');
mkdirSync(NO_APP, { recursive: true });

let server;
async function restartServer({ errors }) {
  if (errors.length) return;
  server?.child.kill();
  await server?.ended;
  const env = { API_PORT: apiPort, APP_DIR: NO_APP };
  server = launch([process.execPath, '--enable-source-maps', SERVER_BUNDLE.outfile], { env });
}
const plugins = [{ name: 'restart', setup: (build) => build.onEnd(restartServer) }];
const bundler = await context({ ...SERVER_BUNDLE, logLevel: 'warning', plugins });
await bundler.watch();

const target = `http://${host === '0.0.0.0' ? '127.0.0.1' : host}:${apiPort}`;
const proxy = Object.fromEntries(SERVER_PATHS.map((path) => [`${path}/`, { target, ws: true }]));
writeFileSync(PROXY_FILE, JSON.stringify(proxy));
const app = launch(tool('ng', 'serve', `--host=${host}`, `--port=${port}`, `--proxy-config=${PROXY_FILE}`));

for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => app.child.kill());
await app.ended;
await bundler.dispose();
server?.child.kill();
process.exitCode = app.child.killed ? 0 : 1;
