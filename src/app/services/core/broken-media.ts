/** Asks again for each picture, film and sound on the page that broke off with the line. Browsers never do. */
export function reloadBrokenMedia(): void {
  for (const picture of document.images)
    if (picture.src && picture.complete && !picture.naturalWidth) picture.setAttribute('src', picture.src);
  for (const player of document.querySelectorAll<HTMLMediaElement>('video, audio')) if (player.error) reload(player);
  // Nothing tells whether a film's cover has arrived.
  for (const film of document.querySelectorAll<HTMLVideoElement>('video[poster]'))
    film.setAttribute('poster', film.poster);
}

/** It goes on where it was. One that stood still is left so, even if it is to begin by itself. */
export function reload(player: HTMLMediaElement): void {
  const { currentTime, paused } = player;
  player.load();
  player.currentTime = currentTime;
  if (paused) player.pause();
  else player.play().catch(() => undefined);
}
