import { expect, it, vi } from 'vitest';
import { reload } from './broken-media';

it('has a film that breaks off twice go on where it was', () => {
  const film = Object.defineProperty(document.createElement('video'), 'readyState', { value: 4, writable: true });
  vi.spyOn(film, 'pause').mockReturnValue();
  vi.spyOn(film, 'load').mockImplementation(() => void Object.assign(film, { readyState: 0, currentTime: 0 }));
  film.currentTime = 120;
  reload(film);
  reload(film);
  film.dispatchEvent(new Event('loadedmetadata'));
  expect(film.currentTime).toBe(120);
});
