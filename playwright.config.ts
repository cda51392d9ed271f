import { defineConfig } from '@playwright/test';

/** This list replaces Playwright's own, so it repeats the entries that matter here. */
const DISABLED_FEATURES = [
  ...['DestroyProfileOnBrowserClose', 'HttpsUpgrades', 'MediaRouter', 'PaintHolding', 'ThirdPartyStoragePartitioning'],
  ...['AimEnabled', 'LensOverlay', 'NetworkTimeServiceQuerying', 'OptimizationHints', 'PreconnectToSearch'],
  // The browser's own toolbar, which nobody sees and which costs a quarter of the run.
  ...['InitialWebUI', 'PreloadTopChromeWebUI', 'WebUIOmniboxAimPopup', 'WebUIOmniboxPopup', 'WebUIReloadButton'],
];

/** Flows in a real browser. `npm run e2e` builds what they need and finds Chromium. */
export default defineConfig({
  fullyParallel: true,
  // Time limits only end what hangs, so they leave room for a busy machine.
  timeout: 300_000,
  expect: { timeout: 40_000 },
  reporter: 'list',
  projects: [
    { name: 'flows', testDir: 'e2e', testIgnore: ['**/e2e/scratch/**', '**/e2e/picture/**'] },
    // Part of `npm run tour`: it makes a picture and checks nothing.
    { name: 'picture', testDir: 'e2e/picture' },
    // Throw-away specs, for instance to take screenshots. Git and `npm test` leave them out.
    { name: 'scratch', testDir: 'e2e/scratch' },
  ],
  use: {
    actionTimeout: 40_000,
    locale: 'zh-CN',
    screenshot: 'only-on-failure',
    launchOptions: {
      executablePath: process.env['CHROMIUM'],
      args: [
        // A made-up camera and microphone; each context's `permissions` decide whether a page gets them.
        '--use-fake-device-for-media-stream',
        '--autoplay-policy=no-user-gesture-required',
        `--disable-features=${DISABLED_FEATURES}`,
        // Nothing leaves this machine.
        '--allow-loopback-in-peer-connection',
        '--disable-background-networking',
        '--no-proxy-server',
        '--host-resolver-rules=MAP * ~NOTFOUND, EXCLUDE 127.0.0.1, EXCLUDE localhost',
      ],
    },
  },
});
