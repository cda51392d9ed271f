import { describe, expect, it } from 'vitest';
import { findAppCalls } from './called-operations';
import { OPERATIONS } from './operations';

const calls = findAppCalls();
const called = calls.flatMap(({ route }) => route ?? []);
const served = Object.keys(OPERATIONS).map((route) => route.replace(/:\w+/g, ':id'));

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
      calls.filter(({ route }) => route && !served.includes(route)).map(({ route, place }) => `'${route}' (${place})`),
      'Called but not served. Correct verb and path, or serve it in server/routes:',
    ));

  it('the app calls every operation that the server knows', () =>
    expectNone(
      served.filter((route) => !called.includes(route)),
      'Served but never called. Correct verb and path, add it to its service, or remove it from server/routes:',
    ));
});
