import type { Page } from '@playwright/test';

/** What each method of each plugin answers: `{ VoipPlugin: { call: { code: 0 } } }`. One that is not listed fails. */
export type ShellAnswers = Record<string, Record<string, unknown>>;

export interface ShellCall {
  options: unknown;
  /** By the page's clock. */
  time: number;
}

interface ShellWindow {
  shellCalls: (ShellCall & { name: string })[];
}

/** Puts the page, from its next load on, into a made-up native shell that speaks Capacitor's own bridge. */
export async function enterShell(page: Page, answers: ShellAnswers = {}) {
  const DravelonPlugin = { getNetworkType: { type: 'WIFI' }, addListener: {}, ...answers['DravelonPlugin'] };
  await page.addInitScript(installBridge, { ...answers, DravelonPlugin });
  return {
    /** The calls of one method since the page loaded, such as "VoipPlugin.call". */
    calls: (name: string): Promise<ShellCall[]> =>
      page.evaluate((name) => (window as unknown as ShellWindow).shellCalls.filter((call) => call.name === name), name),
  };
}

function installBridge(plugins: ShellAnswers): void {
  const shellCalls: ShellWindow['shellCalls'] = [];
  const Capacitor = {
    PluginHeaders: Object.entries(plugins).map(([name, methods]) => ({
      name,
      methods: Object.keys(methods).map((method) => ({ name: method, rtype: 'promise' })),
    })),
    nativePromise: async (plugin: string, method: string, options: unknown) => {
      shellCalls.push({ name: `${plugin}.${method}`, options, time: Date.now() });
      return plugins[plugin][method];
    },
  };
  Object.assign(window, { Capacitor, shellCalls });
}
