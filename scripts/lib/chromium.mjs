import { statSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { orExit, run } from './run.mjs';

const NAMES = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'chrome.exe'];
const USUAL_PLACES = [
  '/Applications/Chromium.app/Contents/MacOS/Chromium',
  '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
  ...[process.env.PROGRAMFILES, process.env['PROGRAMFILES(X86)'], process.env.LOCALAPPDATA]
    .filter(Boolean)
    .flatMap((folder) => [
      join(folder, 'Google/Chrome/Application/chrome.exe'),
      join(folder, 'Microsoft/Edge/Application/msedge.exe'),
    ]),
];

/** Makes the setting CHROMIUM name a browser for the tests, and installs one where that is possible. */
export async function ensureChromium() {
  const setting = process.env.CHROMIUM;
  if (setting && !isFile(setting)) orExit({ output: `CHROMIUM is set to ${setting}, but there is no such program.` });
  const found = setting || find() || (await install());
  if (!found)
    orExit({ output: 'Please install Chromium or Chrome for the tests, or set CHROMIUM to its program file.' });
  process.env.CHROMIUM = found;
}

function find() {
  return [...NAMES.flatMap(onPath), ...USUAL_PLACES].find(isFile);
}

async function install() {
  if (process.getuid?.() !== 0 || !onPath('apt-get').some(isFile)) return undefined;
  console.log('Installing Chromium and a Chinese font, only this once …');
  const apt = (...args) => run(['apt-get', ...args], { quiet: true, env: { DEBIAN_FRONTEND: 'noninteractive' } });
  // One unreachable source fails the update, though the others may well have the packages.
  await apt('update');
  const { ok, output } = await apt('install', '--yes', '--no-install-recommends', 'chromium', 'fonts-wqy-microhei');
  if (!ok) console.error(output);
  return find();
}

function onPath(name) {
  return (process.env.PATH ?? '').split(delimiter).map((folder) => join(folder, name));
}

function isFile(path) {
  try {
    return statSync(path).isFile();
  } catch {
    return false;
  }
}
