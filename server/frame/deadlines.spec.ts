import { expect, it, onTestFinished, vi } from 'vitest';
import { useSeededServer } from '../testing';
import { onDeadline, runDeadlines } from './deadlines';
import { Kind, type Stored } from './store';
import { MINUTE, SECOND } from './time';

useSeededServer();

const alarms = new Kind<Stored & { at?: number; rings: number }>('alarm', { isClosed: ({ at }) => !at });
const broken = new Set<string>();
onDeadline(
  alarms,
  ({ at }) => at,
  ({ id, rings }) => {
    alarms.update(id, { at: undefined, rings: rings + 1 });
    if (broken.has(id)) throw new Error('broken');
  },
);

it('takes back a step that fails, goes on with the others, and tries it again later', () => {
  vi.useFakeTimers();
  const logged = vi.spyOn(console, 'error').mockReturnValue();
  onTestFinished(() => logged.mockRestore());
  const rings = () => alarms.all().map((alarm) => alarm.rings);
  ['a', 'b'].forEach((id) => alarms.add({ id, at: Date.now() + 5 * SECOND, rings: 0 }));
  broken.add('a');
  runDeadlines();

  vi.advanceTimersByTime(4 * SECOND);
  expect(rings()).toEqual([0, 0]);
  vi.advanceTimersByTime(10 * SECOND);
  expect([rings(), logged.mock.calls.length]).toEqual([[0, 1], 1]);
  broken.clear();
  vi.advanceTimersByTime(MINUTE);
  expect(rings()).toEqual([1, 1]);
});
