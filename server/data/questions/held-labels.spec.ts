import { beforeEach, describe, expect, it } from 'vitest';
import { LABELS } from '../../seeds/catalogue';
import { GOODS } from '../../seeds/goods-table';
import { PEOPLE } from '../../seeds/people';
import { TASKS } from '../../seeds/task-table';
import { call, setUsableFen, useSeededServer } from '../../testing';
import { bindings } from '../bindings';
import { staffEntries } from '../goods/staff';
import { answererOf, answerers, askerOf, askers } from '../identities';
import { holdOpenLabels } from './held-labels';
import { OK, act, apply, ask, cancelTask, chen, complete, online, poor, queue, uncertified } from './testing';

useSeededServer();

const { maths, physics } = LABELS;
const [pupil, parent] = [PEOPLE.blankPupil.id, PEOPLE.parent.id];

const unfollow = async (userId: string, { labelCode } = maths) =>
  (await call(userId, `DELETE /velko/userAsker/${askerOf(userId, labelCode)!.id}`)).msg;
const dropIdentity = async (userId: string, { labelCode } = maths) =>
  (await call(userId, 'POST /velko/userAnswerer/delete', { labelCode })).msg;

beforeEach(() => setUsableFen(pupil, 100_00));

describe('whoever asks or answers under a label holds it, on both sides', () => {
  it.each<[string, string, () => Promise<unknown>, boolean]>([
    [
      'a service whose staff isn’t certified there',
      uncertified,
      async () => {
        staffEntries.add({ goodsId: GOODS.service.id, userId: uncertified });
        await act(uncertified, 'grab', await ask({ channelCode: `CW${GOODS.service.id}` }, pupil));
      },
      true,
    ],
    [
      'a task for a parent',
      parent,
      async () => {
        bindings.add({ userId: pupil, partnerId: parent });
        await apply({ kinds: '-1', answererId: parent }, pupil);
      },
      true,
    ],
    [
      'a call to a shop',
      uncertified,
      async () => {
        staffEntries.add({ goodsId: GOODS.product.id, userId: uncertified });
        await act(uncertified, 'grab', await ask({ channelCode: `SB${GOODS.product.id}`, kinds: '-3' }, pupil));
      },
      false,
    ],
  ])('%s', async (_, answererId, begin, isHeld) => {
    online(answererId);
    await begin();
    const held = [askerOf(pupil, maths.labelCode), answererOf(answererId, maths.labelCode)];
    expect(held.map(Boolean)).toEqual([isHeld, isHeld]);
    // Nobody has looked at his proof, so it lets him answer nothing else.
    if (isHeld) expect(held[1]).toMatchObject({ state: '0', level: 0 });
  });

  it('also in an older data folder, while it runs', () => {
    const isLost = ({ userId, labelCode }: { userId: string; labelCode: string }) =>
      (userId === TASKS.held.asker.id || userId === chen) && labelCode === physics.labelCode;
    for (const kind of [askers, answerers]) kind.filter(isLost).forEach(({ id }) => kind.remove(id));
    holdOpenLabels();
    expect([askers, answerers].map((kind) => kind.filter(isLost).length)).toEqual([1, 1]);
  });
});

it('a label stays with both until there is nothing more to do for them', async () => {
  const id = await apply({}, pupil);
  const labels = () => Promise.all([unfollow(pupil), dropIdentity(chen)]);
  const [hers, his] = ['该标签下还有未结束的提问', '该标签下还有未完成的答疑'];
  await queue(chen, 'grab', id);
  expect(await labels()).toEqual([hers, his]);
  // He is paid wherever he answers next, while she has yet to rate it.
  await complete(chen, id);
  expect(await labels()).toEqual([hers, OK]);
});

it('a label goes once its question is called off, and that of another is no hindrance', async () => {
  const id = await apply({}, pupil);
  expect(await unfollow(poor, LABELS.charity)).toBe('该标签下还有未结束的提问');
  await call(pupil, 'POST /velko/userAsker', physics);
  expect(await unfollow(pupil, physics)).toBe(OK);
  await cancelTask(pupil, id);
  await act(pupil, 'cancel', id);
  expect(await unfollow(pupil)).toBe(OK);
});
