// Measures and prints. Arguments go to Playwright: `npm run bench -- first-load`.
import { buildApp, buildServer } from './lib/build.mjs';
import { ensureChromium } from './lib/chromium.mjs';
import { ensurePackages } from './lib/packages.mjs';
import { orExit, run, tool } from './lib/run.mjs';

await ensurePackages();
await ensureChromium();
const builds = await Promise.all([buildServer(), buildApp('production'), buildApp('e2e')]);
builds.forEach(orExit);
orExit(await run(tool('playwright', 'test', '--config=bench/playwright.config.ts', ...process.argv.slice(2))));
