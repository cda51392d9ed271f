import { expect, it, vi } from 'vitest';
import { SoundPlayer } from './sound-player';

it.each([
  ['within a sound', 8, 5000, 5],
  ['beyond what is known of it', 0.9, 5000, 0],
  ['in one that has begun without a length', Infinity, 5000, 0],
])('seeks %s (%d s)', (_, duration, ms, place) => {
  vi.spyOn(HTMLMediaElement.prototype, 'load').mockReturnValue();
  vi.spyOn(HTMLMediaElement.prototype, 'play').mockResolvedValue();
  const audio = Object.defineProperty(document.createElement('audio'), 'duration', { value: duration });
  vi.stubGlobal('Audio', function () {
    return audio;
  });
  const player = new SoundPlayer();
  player.play('voice');
  audio.dispatchEvent(new Event('loadedmetadata'));
  player.seekTo(ms);
  expect(audio.currentTime).toBe(place);
});
