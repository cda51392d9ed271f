import { defineConfig } from '@playwright/test';
import flows from '../playwright.config';

/** Measurements run one at a time, so that none slows another. */
export default defineConfig({
  testMatch: '*.bench.ts',
  outputDir: '../test-results',
  workers: 1,
  timeout: 300_000,
  expect: flows.expect,
  reporter: 'list',
  use: flows.use,
});
