import type { MqttClient } from 'mqtt';
import { expect, it, onTestFinished, vi } from 'vitest';
import { watchLine } from './line-watch';

it.each([
  ['60', 12, false],
  ['die 12', 1, false],
  ['die 13', 1, true],
  ['hide die 60', 0, false],
  ['hide die 60 show 8', 1, true],
  ['die online 8', 1, true],
  ['stop die online show 60', 0, false],
])('after "%s" has pinged %s times, and cut the line: %s', (steps, pings, isCut) => {
  vi.useFakeTimers();
  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(false);
  let answer = () => undefined;
  const client = {
    connected: true,
    on: (event: string, listener: typeof answer) => event === 'packetreceive' && (answer = listener),
    sendPing: vi.fn(() => answer()),
    stream: { destroy: () => (client.connected = false) },
  };
  const stop = watchLine(client as unknown as MqttClient);
  onTestFinished(() => {
    stop();
    hidden.mockRestore();
    vi.useRealTimers();
  });
  const setHidden = (isHidden: boolean) => {
    hidden.mockReturnValue(isHidden);
    document.dispatchEvent(new Event('visibilitychange'));
  };
  const actions: Record<string, (() => unknown) | undefined> = {
    die: () => (answer = () => undefined),
    hide: () => setHidden(true),
    show: () => setHidden(false),
    online: () => window.dispatchEvent(new Event('online')),
    stop,
  };
  for (const step of steps.split(' ')) (actions[step] ?? (() => vi.advanceTimersByTime(Number(step) * 1000)))();
  expect([client.sendPing.mock.calls.length, !client.connected]).toEqual([pings, isCut]);
});
