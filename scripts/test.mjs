// Runs every check and test, shows the output of those that fail, and closes with the line "N passed, N failed".
import { mkdirSync, rmSync } from 'node:fs';
import { resolve } from 'node:path';
import { buildApp, buildServer } from './lib/build.mjs';
import { ensureChromium } from './lib/chromium.mjs';
import { ensurePackages } from './lib/packages.mjs';
import { playwrightCounts, vitestCounts } from './lib/reports.mjs';
import { run, tool } from './lib/run.mjs';

const REPORTS = resolve('.run/reports');
const total = { passed: 0, failed: 0 };

const quietly = (...command) => run(tool(...command), { quiet: true });

/** Only tests count as passed. A step that fails counts as at least one failure, whatever its report says. */
async function step(name, work) {
  const start = Date.now();
  const { ok, output, passed = 0, failed = 0 } = await work();
  total.passed += passed;
  total.failed += Math.max(failed, ok ? 0 : 1);
  if (!ok && output) console.log(`\n${output.trim()}\n`);
  const tests = passed + failed ? `${passed} of ${passed + failed} tests, ` : '';
  console.log(`${ok ? '✓' : '✗'} ${name} (${tests}${Math.round((Date.now() - start) / 1000)} s)`);
  return ok;
}

async function appTests() {
  const report = `${REPORTS}/app.json`;
  const reporters = ['--reporters=json', '--reporters=default', `--output-file=${report}`];
  return { ...(await quietly('ng', 'test', '--watch=false', ...reporters)), ...vitestCounts(report) };
}

async function serverTests() {
  const report = `${REPORTS}/server.json`;
  const reporters = ['--reporter=json', '--reporter=default', `--outputFile.json=${report}`];
  return { ...(await quietly('vitest', 'run', '--allowOnly=false', ...reporters)), ...vitestCounts(report) };
}

async function flows() {
  const report = `${REPORTS}/flows.json`;
  const command = tool('playwright', 'test', '--project=flows', '--forbid-only', '--reporter=dot,json');
  return { ...(await run(command, { env: { PLAYWRIGHT_JSON_OUTPUT_FILE: report } })), ...playwrightCounts(report) };
}

await ensurePackages();
await ensureChromium();
rmSync(REPORTS, { recursive: true, force: true });
mkdirSync(REPORTS, { recursive: true });

// Three lanes side by side; all at once would need more memory than a small machine has.
const hasServer = await step('server build', buildServer);
const [hasApp] = await Promise.all([
  (async () => {
    await step('production build', () => buildApp('production'));
    return step('build for the flows', () => buildApp('e2e'));
  })(),
  (async () => {
    await step('format', () => quietly('prettier', '--check', '.'));
    await step('lint', () => quietly('eslint'));
    await step('types', () => quietly('tsc', '--project', 'tsconfig.node.json'));
  })(),
  (async () => {
    await step('app tests', appTests);
    await step('server tests', serverTests);
  })(),
]);
// The browsers come last and have the processor to themselves.
if (hasServer && hasApp) await step('flows', flows);
else console.log('The flows need both builds and did not run.');

console.log(`\n${total.passed} passed, ${total.failed} failed`);
process.exitCode = total.failed ? 1 : 0;
