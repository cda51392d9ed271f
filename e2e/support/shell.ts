import type { Page } from '@playwright/test';
import type { PushPacket } from '@/services/native/plugins/dravelon-plugin';

/** What each method of each plugin answers: `{ VoipPlugin: { call: { code: 0 } } }`. One that is not listed fails. */
export type ShellAnswers = Record<string, Record<string, unknown>>;

export interface ShellCall {
  options: unknown;
  /** By the page's clock. */
  time: number;
}

interface ShellWindow {
  shellAnswers: ShellAnswers;
  shellCalls: (ShellCall & { name: string })[];
  pushListeners: ((packet: PushPacket) => void)[];
}

/** Puts the page, from its next load on, into a made-up native shell that speaks Capacitor's own bridge. */
export async function enterShell(page: Page, answers: ShellAnswers = {}) {
  const DravelonPlugin = { getNetworkType: { type: 'WIFI' }, addListener: {}, ...answers['DravelonPlugin'] };
  await page.addInitScript(installBridge, { ...answers, DravelonPlugin });
  return {
    /** The calls of one method since the page loaded, such as "VoipPlugin.call". */
    calls: (name: string): Promise<ShellCall[]> =>
      page.evaluate((name) => (window as unknown as ShellWindow).shellCalls.filter((call) => call.name === name), name),
    /** Changes what a listed method answers, until the page loads again. */
    answer: (name: string, answer: unknown): Promise<void> =>
      page.evaluate(
        ({ name: [plugin, method], answer }) => {
          (window as unknown as ShellWindow).shellAnswers[plugin][method] = answer;
        },
        { name: name.split('.'), answer },
      ),
    /** Hands a message to whoever listens for pushes just now. */
    push: (message: object): Promise<void> =>
      page.evaluate(
        (message) =>
          (window as unknown as ShellWindow).pushListeners.forEach((hear) => hear({ message, time: Date.now() })),
        JSON.stringify(message),
      ),
  };
}

function installBridge(plugins: ShellAnswers): void {
  const shellCalls: ShellWindow['shellCalls'] = [];
  const pushListeners: ShellWindow['pushListeners'] = [];
  const Capacitor = {
    PluginHeaders: Object.entries(plugins).map(([name, methods]) => ({
      name,
      methods: Object.keys(methods).map((method) => ({
        name: method,
        rtype: method === 'addListener' ? 'callback' : 'promise',
      })),
    })),
    nativePromise: async (plugin: string, method: string, options: unknown) => {
      shellCalls.push({ name: `${plugin}.${method}`, options, time: Date.now() });
      if (`${plugin}.${method}` === 'DravelonPlugin.removeAllListeners') pushListeners.length = 0;
      return plugins[plugin][method];
    },
    nativeCallback: (_plugin: string, _method: string, options: { eventName: string }, listener: () => void) => {
      if (options.eventName === 'onPushMessage') pushListeners.push(listener);
    },
  };
  Object.assign(window, { Capacitor, shellAnswers: plugins, shellCalls, pushListeners });
}
