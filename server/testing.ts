import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, afterEach, beforeAll, beforeEach, vi } from 'vitest';
import { api } from './api';
import { startSession } from './data/sessions';
import { sendSmsCode, smsCodes } from './data/sms-codes';
import { openStorage } from './files/storage';
import type { Routes } from './operation';
import { seedIfEmpty } from './seeds/seed';
import { settings } from './settings';
import { closeStore, openStore } from './store';

/** An answer of the API; `T` is the payload that the test expects. */
export type Answer<T = Record<string, unknown>> = { code: number; msg: string } & T;

/** Gives each test of the file a freshly seeded server of its own, in this process. Call it once, at the top. */
export function useSeededServer(): void {
  beforeAll(() => {
    settings.dataDir = mkdtempSync(join(tmpdir(), 'zefo-'));
    openStorage();
  });
  beforeEach(() => {
    openStore(':memory:');
    seedIfEmpty();
  });
  afterEach(() => {
    vi.useRealTimers();
    closeStore();
  });
  afterAll(() => rmSync(settings.dataDir, { recursive: true, force: true }));
}

/** Calls an operation as a user, or without a login. `sent` is the query of a GET or DELETE, else the body. */
export function call<T = Record<string, unknown>>(userId: string | null, route: keyof Routes, sent: object = {}) {
  return callWithToken<T>(userId === null ? '' : startSession(userId), route, sent);
}

export async function callWithToken<T = Record<string, unknown>>(
  token: string,
  route: keyof Routes,
  sent: object = {},
) {
  const [method, path] = route.split(' ');
  const headers = { authorization: `Bearer ${token}` };
  const query = new URLSearchParams(Object.entries(sent).map(([name, value]) => [name, String(value)]));
  const response = await (method === 'GET' || method === 'DELETE'
    ? api.request(query.size ? `${path}?${query}` : path, { method, headers })
    : api.request(path, { method, headers, body: JSON.stringify(sent) }));
  return (await response.json()) as Answer<T>;
}

/** Sends a code to the number, and reads it off that phone. */
export function smsCodeFor(mobile: string): string {
  sendSmsCode(mobile);
  return smsCodes.get(mobile)?.code ?? '';
}
