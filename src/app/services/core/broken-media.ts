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
  const { currentTime } = player;
  player.load();
  player.currentTime = currentTime;
  player.pause();
}
