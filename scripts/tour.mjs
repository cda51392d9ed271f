// Photographs every screen on phone, tablet and desktop. Arguments go to Playwright: `npm run tour -- -g settings`.
import { mkdirSync, readdirSync, writeFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { run } from './lib/run.mjs';

const FOLDER = resolve('.run/tour');
const DEVICES = ['phone', 'tablet', 'desktop'];

mkdirSync(FOLDER, { recursive: true });
const flows = [
  process.execPath,
  'scripts/e2e.mjs',
  '--project=flows',
  '--project=picture',
  '(tour|picture).spec',
  ...process.argv.slice(2),
];
const { ok } = await run(flows, { env: { TOUR_FOLDER: FOLDER } });

const shots = readdirSync(FOLDER).filter((name) => name.endsWith('.png'));
const rows = new Set(shots.map((name) => name.split('.')[0]));
const link = (file) => `<a href="${file}"><img src="${file}" alt="${file}" height="420" loading="lazy"></a>`;
const section = (row) => `<h2>${row}</h2><p>${DEVICES.map((device) => link(`${row}.${device}.png`)).join(' ')}</p>`;
writeFileSync(
  join(FOLDER, 'index.html'),
  `<!doctype html><meta charset="utf-8"><title>Tour</title>
<body style="margin: 24px; background: #e4e8e6; font-family: system-ui; white-space: nowrap">
${[...rows].map(section).join('\n')}`,
);
console.log(`The screenshots: ${join(FOLDER, 'index.html')}`);
process.exitCode = ok ? 0 : 1;
