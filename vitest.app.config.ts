import { defineConfig } from 'vitest/config';

/** What `ng test` adds to its own settings for the app's tests. */
export default defineConfig({
  // Time limits only end what hangs, so they leave room for a busy machine. And collected output that is still on its way
  // when a test file ends would count as a failure.
  test: { testTimeout: 60_000, hookTimeout: 60_000, disableConsoleIntercept: true },
});
