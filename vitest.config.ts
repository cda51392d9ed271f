import { fileURLToPath } from 'node:url';
import { defineConfig } from 'vitest/config';

/** The local server's tests. The app's own run through `ng test`. */
export default defineConfig({
  resolve: { alias: { '@': fileURLToPath(new URL('src/app', import.meta.url)) } },
  test: { include: ['server/**/*.spec.ts'], testTimeout: 30_000, silent: 'passed-only' },
});
