import { fileURLToPath } from 'node:url';
import { defineConfig } from 'vitest/config';

const folder = (path: string) => fileURLToPath(new URL(path, import.meta.url));

/** The local server's tests. The app's own run through `ng test`. */
export default defineConfig({
  resolve: { alias: { '@': folder('src/app'), '@env': folder('src/environments') } },
  test: { include: ['server/**/*.spec.ts'], testTimeout: 30_000, silent: 'passed-only' },
});
