import { fileURLToPath } from 'node:url';
import { defineConfig } from 'vitest/config';

const folder = (path: string) => fileURLToPath(new URL(path, import.meta.url));

/** The local server's tests. The app's own run through `ng test`. */
export default defineConfig({
  resolve: { alias: { '@': folder('src/app'), '@env': folder('src/environments') } },
  // Collected output that is still on its way when a test file ends would count as a failure.
  test: { include: ['server/**/*.spec.ts'], testTimeout: 60_000, hookTimeout: 60_000, disableConsoleIntercept: true },
});
