import { inject } from '@angular/core';
import { expect, it } from 'vitest';
import { endLoginTurn } from '@/services/core/login-turn';
import { TEA_STATE_KEY } from '@/services/login/login-state';
import { withScriptedServer } from '../../../testing/scripted-server';
import { Availability } from './availability';

const PATH = '/velko/user/updateState';
const SELF = '/velko/userProfile/self';

it.each([
  // Steps, the states that the server answered, whether the button ends on waiting, storage, failures shown
  ['tap ok', '3', false, '3', 0],
  ['tap ok tap ok', '3 1', true, '1', 0],
  ['tap fail', '3', true, null, 1],
  ['tap ok tap fail', '3 1', false, '3', 1],
  ['tap tap ok ok', '3 1', true, '1', 0],
  ['tap tap tap ok', '3', false, '3', 0],
  ['tap tap ok fail', '3 1', false, '3', 1],
  // A request that failed on its way back may have arrived.
  ['tap tap fail ok', '3 1', true, '1', 0],
  ['tap enter ok', '3', false, '3', 0],
  ['otherTab enter', '', false, '3', 0],
  ['otherTab start unknown ok', '3', false, '3', 0],
  ['otherTab start lost', '', false, '3', 0],
  ['start unknown', '', true, null, 0],
  ['enter rests', '', false, '3', 0],
  ['otherTab start waits', '', true, '1', 0],
  // What the server held before a tap says nothing of it.
  ['enter tap rests ok', '3', false, '3', 0],
  ['enter tap ok waits', '3', false, '3', 0],
  ['tap ok tap logout tap ok', '3 3', false, '3', 0],
])('%s', async (steps, expected, working, stored, failures) => {
  const { subject, utils, take, agree, refuse } = withScriptedServer(() => inject(Availability));
  const sent: unknown[] = [];
  const actions: Record<string, () => unknown> = {
    tap: () => void subject.toggle(),
    enter: () => void subject.readState(),
    start: () => void subject.readState({ repeatsRest: true }),
    rests: () => agree(SELF, { teaState: '3' }),
    waits: () => agree(SELF, { teaState: '1' }),
    unknown: () => agree(SELF, {}),
    lost: () => refuse(SELF),
    otherTab: () => localStorage.setItem(TEA_STATE_KEY, '3'),
    ok: async () => sent.push(...(await agree(PATH))),
    fail: async () => sent.push(...(await refuse(PATH))),
    logout: async () => {
      await take(PATH);
      endLoginTurn();
      localStorage.removeItem(TEA_STATE_KEY);
    },
  };
  for (const step of steps.split(' ')) await actions[step]();

  expect(sent).toMatchObject((expected.match(/\d/g) ?? []).map((state) => ({ state })));
  expect([subject.working(), localStorage.getItem(TEA_STATE_KEY)]).toEqual([working, stored]);
  expect(utils.showToast).toHaveBeenCalledTimes(failures);
  expect(await take(PATH)).toEqual([]);
});
