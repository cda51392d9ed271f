/** Asks again for each picture, film and sound on the page that broke off with the line. Browsers never do. */
export function reloadBrokenMedia(): void {
  for (const picture of document.images)
    if (picture.src && picture.complete && !picture.naturalWidth) picture.setAttribute('src', picture.src);
  for (const player of document.querySelectorAll<HTMLMediaElement>('video, audio')) if (player.error) reload(player);
  // Nothing tells whether a film's cover has arrived.
  for (const film of document.querySelectorAll<HTMLVideoElement>('video[poster]'))
    film.setAttribute('poster', film.poster);
}

/** It stands still where it broke off, even if it is to begin by itself: she may be doing something else by now. */
export function reload(player: HTMLMediaElement): void {
  const { currentTime, readyState } = player;
  player.load();
  // One that has failed again is on its way to its place already.
  if (readyState) seek(player, currentTime);
  player.pause();
}

/** WebKit often falls silent for a seek in what has yet to arrive. */
export function seek(player: HTMLMediaElement, seconds: number): void {
  if (player.readyState) player.currentTime = seconds;
  else player.addEventListener('loadedmetadata', () => (player.currentTime = seconds), { once: true });
}
