import { expect, it, onTestFinished, vi } from 'vitest';
import { SoundPlayer, type SoundSignal } from './sound-player';

function stubAudio(duration = NaN): HTMLAudioElement {
  vi.spyOn(HTMLMediaElement.prototype, 'load').mockReturnValue();
  vi.spyOn(HTMLMediaElement.prototype, 'play').mockResolvedValue();
  const audio = Object.defineProperties(document.createElement('audio'), {
    duration: { value: duration },
    readyState: { value: HTMLMediaElement.HAVE_NOTHING, writable: true },
  });
  vi.stubGlobal('Audio', function () {
    return audio;
  });
  return audio;
}

function tellLength(audio: HTMLAudioElement): void {
  Object.assign(audio, { readyState: HTMLMediaElement.HAVE_METADATA });
  audio.dispatchEvent(new Event('loadedmetadata'));
}

it.each([
  ['within a sound', 8, 5000, 5],
  ['nowhere for what nobody hears', 8, 100, 0],
  ['beyond what is known of it', 0.9, 5000, 0],
  ['in one that has begun without a length', Infinity, 5000, 0],
])('seeks %s (%d s)', (_, duration, ms, place) => {
  const audio = stubAudio(duration);
  const player = new SoundPlayer();
  player.play('voice');
  tellLength(audio);
  player.seekTo(ms);
  expect(audio.currentTime).toBe(place);
});

it('seeks in a sound that has yet to arrive as soon as it does', () => {
  const audio = stubAudio();
  const player = new SoundPlayer();
  player.play('voice');
  player.seekTo(5000);
  expect(audio.currentTime).toBe(0);
  tellLength(audio);
  expect(audio.currentTime).toBe(5);
});

it.each([
  ['goes on without one that is missing', 'waiting error', 'wait go'],
  ['waits for a tap when it has broken off', 'waiting playing 9 waiting error', 'wait go wait stop'],
  ['goes on when it fails at the same place again', 'playing 9 error waiting error', 'go stop wait go'],
  ['waits for a tap when a thin line breaks soon after a wait', 'playing 9 waiting playing error', 'go wait go stop'],
  ['goes on without one that no loudspeaker plays', 'waiting playing error', 'wait go go'],
])('whoever keeps step with a sound %s', (_, events, told) => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const audio = stubAudio();
  const signals: SoundSignal[] = [];
  new SoundPlayer().play('voice', (signal) => signals.push(signal));
  for (const event of events.split(' '))
    if (Number(event)) vi.advanceTimersByTime(1000 * Number(event));
    else audio.dispatchEvent(new Event(event));
  expect(signals.join(' ')).toBe(told);
});
