import { existsSync, readFileSync } from 'node:fs';
import { orExit, run } from './run.mjs';

/** Installs the packages when any is missing or has another version than the lock file names. */
export async function ensurePackages() {
  const [major, minor] = process.versions.node.split('.').map(Number);
  if (major < 20 || (major === 20 && minor < 19)) {
    orExit({ output: `Please install Node.js 20.19 or newer; this is ${process.versions.node}.` });
  }
  const wanted = Object.entries(packagesIn('package-lock.json')).filter(([path]) => path);
  // npm writes this file last, so an interrupted install counts as none.
  const installed = packagesIn('node_modules/.package-lock.json');
  const isInPlace = ([path, { version, optional, peer }]) =>
    installed[path] ? installed[path].version === version : optional || peer;
  if (wanted.every(isInPlace)) return;

  console.log('Installing the packages, only this once …');
  const npm = process.env.npm_execpath ? [process.execPath, process.env.npm_execpath] : ['npm'];
  orExit(await run([...npm, 'ci', '--include=dev', '--no-audit', '--no-fund', '--loglevel=error']));
}

function packagesIn(lockFile) {
  return existsSync(lockFile) ? JSON.parse(readFileSync(lockFile, 'utf8')).packages : {};
}
