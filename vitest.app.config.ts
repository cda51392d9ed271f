import { defineConfig } from 'vitest/config';

/** What `ng test` adds to its own settings for the app's tests. */
export default defineConfig({
  // Collected output that is still on its way when a test file ends would count as a failure.
  test: { disableConsoleIntercept: true },
});
