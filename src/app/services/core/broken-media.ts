/** Asks again for each picture, film and sound on the page that broke off with the line. Browsers never do. */
export function reloadBrokenMedia(): void {
  for (const picture of document.images)
    if (picture.src && picture.complete && !picture.naturalWidth) picture.src = String(picture.src);
  for (const player of document.querySelectorAll<HTMLMediaElement>('video, audio')) if (player.error) reload(player);
}

/** It goes on where it was, unless it was paused. */
export function reload(player: HTMLMediaElement): void {
  const { currentTime, paused } = player;
  player.load();
  player.currentTime = currentTime;
  if (!paused) player.play().catch(() => undefined);
  // Or one that begins by itself would sound again.
  else if (currentTime) player.pause();
}
