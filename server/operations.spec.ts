import { describe, expect, it } from 'vitest';
import { findAppCalls } from './called-operations';
import { OPERATIONS } from './operations';
import { SERVED_LATER } from './served-later';

const calls = findAppCalls();
const called = calls.flatMap(({ route }) => route ?? []);
const served = Object.keys(OPERATIONS).map((route) => route.replace(/:\w+/g, ':id'));
const servedLater: string[] = SERVED_LATER;

/** Fails with the advice and one line for each offender, in full. */
function expectNone(offenders: string[], advice: string): void {
  if (offenders.length) expect.fail([advice, ...offenders].join('\n  '));
}

describe('the app and the local server', () => {
  it('the source says where every request goes', () =>
    expectNone(
      calls.filter(({ route }) => !route).map(({ place }) => place),
      'Write the path into the call itself, as a plain text or as path`/…/${id}`:',
    ));

  it('the server knows every operation that the app calls', () =>
    expectNone(
      calls
        .filter(({ route }) => route && !served.includes(route) && !servedLater.includes(route))
        .map(({ route, place }) => `'${route}' (${place})`),
      'Called but not served. Correct verb and path, serve it in server/routes, or add it to server/served-later.ts:',
    ));

  it('the app calls every operation that the server knows', () =>
    expectNone(
      served.filter((route) => !called.includes(route)),
      'Served but never called. Correct verb and path, add it to its service, or remove it from server/routes:',
    ));

  it('only what is called and not yet served waits for later', () =>
    expectNone(
      servedLater.filter((route) => served.includes(route) || !called.includes(route)),
      'Served by now, or no longer called. Remove from server/served-later.ts:',
    ));
});
