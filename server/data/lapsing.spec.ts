import { expect, it } from 'vitest';
import { startSession } from './login/sessions';
import { pass, pupil, useStillClock, chen } from './questions/testing';
import { dumpStore } from '../frame/store';
import { DAY, HOUR, MINUTE } from '../frame/time';
import { signal } from '../rooms/testing';
import { call, useSeededServer } from '../testing';

useSeededServer();
useStillClock();

const idsOf = (kind: string) => [...dumpStore().keys()].filter((key) => key.startsWith(`${kind} `));

it.each<[string, string, number, () => unknown]>([
  ['a login', 'session', 30 * DAY, () => startSession(pupil)],
  ['an unpaid top-up', 'trade', DAY, () => call(pupil, 'POST /velko/finance/deposit', { amount: 50 })],
  [
    'the room of an accepted call about a goods',
    'agreedRoom',
    12 * HOUR,
    async () => {
      await signal(pupil, chen, 'call', { goodsId: '5' });
      await signal(chen, pupil, 'accept', { goodsId: '5' });
    },
  ],
])('%s leaves no record once its time is over', async (_, kind, lifetime, make) => {
  const before = idsOf(kind);
  await make();
  const made = idsOf(kind).filter((id) => !before.includes(id));
  expect(made.length).toBeGreaterThan(0);
  pass(lifetime - MINUTE);
  expect(idsOf(kind)).toEqual(expect.arrayContaining(made));
  pass(MINUTE);
  expect(idsOf(kind).filter((id) => made.includes(id))).toEqual([]);
});
