import { expect, it, vi } from 'vitest';
import { SoundPlayer, type SoundSignal } from './sound-player';

function stubAudio(duration = NaN): HTMLAudioElement {
  vi.spyOn(HTMLMediaElement.prototype, 'load').mockReturnValue();
  vi.spyOn(HTMLMediaElement.prototype, 'play').mockResolvedValue();
  const audio = Object.defineProperty(document.createElement('audio'), 'duration', { value: duration });
  vi.stubGlobal('Audio', function () {
    return audio;
  });
  return audio;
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
  audio.dispatchEvent(new Event('loadedmetadata'));
  player.seekTo(ms);
  expect(audio.currentTime).toBe(place);
});

it.each([
  ['goes on without one that is missing', 'waiting error', 'wait go'],
  ['waits for a tap when it has broken off', 'waiting playing waiting error', 'wait go wait stop'],
  ['goes on when it fails at the same place again', 'playing error waiting error', 'go stop wait go'],
])('whoever keeps step with a sound %s', (_, events, told) => {
  const audio = stubAudio();
  const signals: SoundSignal[] = [];
  new SoundPlayer().play('voice', (signal) => signals.push(signal));
  for (const event of events.split(' ')) audio.dispatchEvent(new Event(event));
  expect(signals.join(' ')).toBe(told);
});
