import { spawn } from 'node:child_process';

const TOOLS = {
  eslint: 'eslint/bin/eslint.js',
  ng: '@angular/cli/bin/ng.js',
  playwright: '@playwright/test/cli.js',
  prettier: 'prettier/bin/prettier.cjs',
  tsc: 'typescript/bin/tsc',
  vitest: 'vitest/vitest.mjs',
};

/** The command line of an installed tool. Node runs it without a shell, so that it reads alike on every system. */
export const tool = (name, ...args) => [process.execPath, `node_modules/${TOOLS[name]}`, ...args];

/** Starts a command. With `quiet`, what it prints is collected instead of shown. */
export function launch([program, ...args], { env, quiet } = {}) {
  const child = spawn(program, args, { env: { ...process.env, ...env }, stdio: quiet ? 'pipe' : 'inherit' });
  let output = '';
  for (const stream of [child.stdout, child.stderr]) stream?.setEncoding('utf8').on('data', (text) => (output += text));
  child.on('error', (error) => (output += error.message));
  const ended = new Promise((resolve) => child.on('close', (code) => resolve({ ok: code === 0, output })));
  return { child, ended };
}

/** Runs a command to its end and gives `{ ok, output }`. */
export const run = (command, options) => launch(command, options).ended;

/** Ends the script, with the step's output, unless the step went well. */
export function orExit({ ok, output }) {
  if (ok) return;
  if (output) console.error(output);
  process.exit(1);
}
