import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, afterEach, beforeAll, beforeEach, expect, vi } from 'vitest';
import { BUCKETS } from '@env/buckets';
import { api } from './api';
import { OUTSIDE, auditLedger, heldSubjects, ofUser, sumsOf, transfer, usable } from './data/money/ledger';
import { startSession } from './data/login/sessions';
import { sendSmsCode, smsCodes } from './data/login/sms-codes';
import { orders } from './data/orders/orders';
import { sideToAct } from './data/orders/steps';
import { questions } from './data/questions/questions';
import { openStorage } from './files/storage';
import { clearAttempts } from './frame/attempts';
import { auditDeadlines } from './frame/deadlines';
import type { Routes } from './frame/operation';
import { seedIfEmpty } from './seeds/seed';
import { settings } from './frame/settings';
import { closeStore, openStore } from './frame/store';

/** An answer of the API; `T` is the payload that the test expects. */
export type Answer<T = Record<string, unknown>> = { code: number; msg: string } & T;

/** An uploaded picture's address, as clients know it. */
export const UPLOADED = `http://localhost:${settings.filesPort}/${BUCKETS[1]}/proof`;

/** Gives each test of the file a freshly seeded server in this process, and audits its money and deadlines afterwards. */
export function useSeededServer(): void {
  beforeAll(() => {
    settings.dataDir = mkdtempSync(join(tmpdir(), 'zefo-'));
    openStorage();
  });
  beforeEach(() => {
    openSeededStore();
    clearAttempts();
  });
  afterEach(() => {
    vi.useRealTimers();
    const faults = { ledger: auditLedger(), forgotten: forgottenHolds(), deadlines: auditDeadlines() };
    closeStore();
    expect(faults).toEqual({ ledger: [], forgotten: [], deadlines: [] });
  });
  afterAll(() => rmSync(settings.dataDir, { recursive: true, force: true }));
}

export function openSeededStore(): void {
  openStore(':memory:');
  seedIfEmpty();
}

/** What money is held for although it is over, or never was: nothing will release that. */
function forgottenHolds(): string[] {
  const running = new Set([...questions.open(), ...orders.filter(sideToAct)].map(({ id }) => id));
  return heldSubjects().filter((id) => !running.has(id));
}

/** Calls an operation as a user, or without a login. `sent` is the query of a GET or DELETE, else the body. */
export function call<T = Record<string, unknown>>(
  userId: string | null,
  route: keyof Routes,
  sent: object = {},
  address?: string,
) {
  return callWithToken<T>(userId === null ? '' : startSession(userId), route, sent, address);
}

export async function callWithToken<T = Record<string, unknown>>(
  token: string,
  route: keyof Routes,
  sent: object = {},
  address = '',
) {
  const [method, path] = route.split(' ');
  const headers = { authorization: `Bearer ${token}` };
  const query = new URLSearchParams(Object.entries(sent).map(([name, value]) => [name, String(value)]));
  const connection = { incoming: { socket: { remoteAddress: address } } };
  const response = await (method === 'GET' || method === 'DELETE'
    ? api.request(query.size ? `${path}?${query}` : path, { method, headers }, connection)
    : api.request(path, { method, headers, body: JSON.stringify(sent) }, connection));
  return (await response.json()) as Answer<T>;
}

export function usableFen(userId: string): number {
  return sumsOf(ofUser(userId)).usable;
}

/** Tops up or cashes out until the user has this much to spend. */
export function setUsableFen(userId: string, fen: number): void {
  const [own, missing] = [usable(ofUser(userId)), fen - usableFen(userId)];
  if (missing > 0) transfer({ from: OUTSIDE, to: own, fen: missing, title: '充值', purpose: 'top-up' });
  else transfer({ from: own, to: OUTSIDE, fen: -missing, title: '提现', purpose: 'cash-out' });
}

/** Sends a code to the number, and reads it off that phone. */
export function smsCodeFor(mobile: string, address = ''): string {
  sendSmsCode(mobile, address);
  return smsCodes.all().at(-1)?.code ?? '';
}
