import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test as base, expect, type BrowserContext, type BrowserContextOptions, type Page } from '@playwright/test';
import { DEVICES, type Screen } from './devices';
import { LocalServer } from './local-server';
import { claimPorts } from './ports';
import { openRelay, type Relay } from './relay';

export { expect };
export { PEOPLE } from '../../server/seeds/people';
export { answerAlert, expectAlert, expectRoute, expectToast, topModal } from './screen';

/** Beside these, every option of a browser context, such as `permissions: ['camera', 'microphone']`. */
export interface VisitOptions extends BrowserContextOptions {
  device?: Screen;
  /** The address to open, such as "/#/phone/home". With null the page stays blank until the test opens one. */
  path?: string | null;
  /** What local storage holds at the first visit. */
  storage?: Record<string, string>;
  /** Puts the page's time under `page.clock`. It runs on from now, or from this date. */
  clock?: true | Date;
}

export interface Options {
  /** The built app that the server hands out. */
  appDir: string;
  /** Settings of the server, as in `test.use({ serverEnv: { … } })`. */
  serverEnv: Record<string, string>;
}

interface Fixtures {
  /** This test's own, freshly seeded server. */
  server: LocalServer;
  /** Makes a line to the server that can fall silent, for a page opened with `baseURL: line.url`. */
  newLine: () => Promise<Relay>;
  /** Uncaught errors and content-policy violations of all pages. Any that is left at the end fails the test. */
  pageErrors: string[];
  /** Opens the app in a browser of its own with nobody logged in. */
  visitor: (options?: VisitOptions) => Promise<Page>;
  /** Opens the app in a browser of its own in which this person has logged in before. */
  user: (person: { id: string; name?: string }, options?: VisitOptions) => Promise<Page>;
}

/**
 * Angular catches what the app throws and logs it after the word "ERROR"; also a busy browser's notice that it puts off
 * a resize to the next frame, which is no fault.
 */
const FAULT_IN_CONSOLE = /^ERROR\b(?! Error: ResizeObserver loop)|Content Security Policy/;

/** Somebody who has logged in before has agreed to the terms and closed the tablet's guide. */
const SEEN_BEFORE = { isAgreeVelkoPrivacy: 'yes', skip_guide_velko: 'YES' };

export const test = base.extend<Options & Fixtures>({
  appDir: ['dist/e2e/browser', { option: true }],
  serverEnv: [{}, { option: true }],

  server: async ({ appDir, serverEnv }, use, testInfo) => {
    const ports = await claimPorts();
    const dataDir = await mkdtemp(join(tmpdir(), 'zefo-'));
    const server = new LocalServer(ports.port, { APP_DIR: appDir, DATA_DIR: dataDir, ...serverEnv });
    try {
      await server.start();
      await use(server);
    } finally {
      await server.kill();
      await Promise.all([ports.release(), rm(dataDir, { recursive: true, force: true })]);
    }
    if (testInfo.status !== testInfo.expectedStatus) await testInfo.attach('server', { body: server.output });
  },

  newLine: async ({ server }, use) => {
    const lines: Relay[] = [];
    await use(async () => {
      const line = await openRelay(server.port);
      lines.push(line);
      return line;
    });
    await Promise.all(lines.map((line) => line.close()));
  },

  pageErrors: async ({}, use) => {
    const errors: string[] = [];
    await use(errors);
    expect(errors, 'uncaught errors and content-policy violations').toEqual([]);
  },

  visitor: async ({ browser, server, pageErrors }, use) => {
    const contexts: BrowserContext[] = [];
    await use(async ({ device = 'phone', path = '/', storage = {}, clock, baseURL = server.url, ...options } = {}) => {
      const localStorage = Object.entries(storage).map(([name, value]) => ({ name, value }));
      const storageState = { cookies: [], origins: [{ origin: baseURL, localStorage }] };
      const context = await browser.newContext({ ...DEVICES[device], baseURL, storageState, ...options });
      contexts.push(context);
      context.on('weberror', (event) => pageErrors.push(event.error().stack || event.error().message));
      context.on('console', (message) => {
        if (message.type() === 'error' && FAULT_IN_CONSOLE.test(message.text())) pageErrors.push(message.text());
      });
      if (clock) await context.clock.install(clock === true ? {} : { time: clock });
      const page = await context.newPage();
      if (path !== null) await page.goto(path);
      return page;
    });
    await Promise.all(contexts.map((context) => context.close()));
  },

  user: async ({ server, visitor }, use) => {
    await use(async (person, options = {}) => {
      const profile = JSON.stringify(await server.login(person.id));
      const storage = { velko_storage_user: profile, ...SEEN_BEFORE, ...options.storage };
      return visitor({ ...options, storage });
    });
  },
});
