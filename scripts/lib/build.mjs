import { createHash } from 'node:crypto';
import { existsSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { brotliCompress, constants } from 'node:zlib';
import { run, tool } from './run.mjs';

const OUTPUT = { production: 'dist/app', e2e: 'dist/e2e' };
const BUILD_FILES = ['angular.json', 'package-lock.json', 'tsconfig.json', 'tsconfig.app.json'];
const COMPRESSIBLE = /\.(js|css|html|json|svg|wasm)$/;

export const SERVER_BUNDLE = {
  entryPoints: ['server/main.ts'],
  outfile: '.run/server.mjs',
  bundle: true,
  packages: 'external',
  platform: 'node',
  format: 'esm',
  target: 'node20',
  sourcemap: true,
};

/** Bundles the server. That takes less time than finding out whether it is needed. */
export async function buildServer() {
  // Not imported at the top: this file loads before the packages are installed.
  const { build } = await import('esbuild');
  return build({ ...SERVER_BUNDLE, logLevel: 'silent' }).then(
    () => ({ ok: true, output: '' }),
    (error) => ({ ok: false, output: error.message }),
  );
}

/** Builds the app as "production" or "e2e", unless the last build was made from the same sources. */
export async function buildApp(configuration) {
  const stamp = join(OUTPUT[configuration], 'sources.sha256');
  const sources = fingerprint();
  if (existsSync(stamp) && readFileSync(stamp, 'utf8') === sources) return { ok: true, output: '' };

  console.log(`Building the app (${configuration}) …`);
  // Joins the first load's forty small files into one, which arrives sooner and compresses a tenth better.
  const env = { NG_BUILD_OPTIMIZE_CHUNKS: '1' };
  const result = await run(tool('ng', 'build', '--configuration', configuration), { quiet: true, env });
  if (!result.ok) return result;
  if (configuration === 'production') await compress(join(OUTPUT.production, 'browser'));
  writeFileSync(stamp, sources);
  return result;
}

function fingerprint() {
  const hash = createHash('sha256');
  const sources = filesIn('src').filter((file) => !file.endsWith('.spec.ts'));
  for (const file of [...BUILD_FILES, ...sources]) hash.update(`${file}\0`).update(readFileSync(file));
  return hash.digest('hex');
}

/** Writes the ".br" copies that the server sends in place of the files. */
async function compress(folder) {
  const params = { [constants.BROTLI_PARAM_QUALITY]: constants.BROTLI_MAX_QUALITY };
  const write = async (file) =>
    writeFile(`${file}.br`, await promisify(brotliCompress)(await readFile(file), { params }));
  await Promise.all(
    filesIn(folder)
      .filter((file) => COMPRESSIBLE.test(file))
      .map(write),
  );
}

function filesIn(folder) {
  const paths = readdirSync(folder, { recursive: true }).map((name) => join(folder, name));
  return paths.filter((path) => statSync(path).isFile()).sort();
}
