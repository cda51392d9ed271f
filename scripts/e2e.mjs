// Runs browser flows on fresh builds. Arguments go to Playwright: `npm run e2e -- login --headed`.
import { buildApp, buildServer } from './lib/build.mjs';
import { ensureChromium } from './lib/chromium.mjs';
import { ensurePackages } from './lib/packages.mjs';
import { orExit, run, tool } from './lib/run.mjs';

await ensurePackages();
await ensureChromium();
orExit(await buildServer());
orExit(await buildApp('e2e'));
orExit(await run(tool('playwright', 'test', ...process.argv.slice(2))));
