import { expect, it } from 'vitest';
import { withScriptedServer } from '../../../testing/scripted-server';
import { OnlineMarks } from './online-marks';

it('marks each user by the latest check that named them, whichever answer comes last', async () => {
  const { subject: marks, take } = withScriptedServer(() => new OnlineMarks());
  const checks = [marks.check([]), marks.check(['1', '2', '1', '']), marks.check(['2', '3'])];
  const [older, newer] = await take('/velko/user/whoOnline');
  expect(older.request.body).toEqual({ ids: '1,2' });
  newer.flush({ code: 200, data: [{ id: 3 }] });
  older.flush({ code: 200, data: [{ id: '1' }, { id: '2' }] });
  await Promise.all(checks);
  expect(['1', '2', '3', '4'].map((id) => marks.has(id))).toEqual([true, false, true, false]);
});
