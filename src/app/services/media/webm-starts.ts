/** The first byte of the names of a WebM's one segment, of the clusters in it, and of the blocks of sound in those. */
const [SEGMENT, CLUSTER, BLOCK] = [0x18, 0x1f, 0xa3];
const IS_START = 0x80;

/**
 * Marks each block of a recorded sound as one to start from. Firefox marks none, and Chromium then falls silent for every
 * seek, and says at the first tap that it can't play the sound.
 */
export function markStarts(webm: Uint8Array): void {
  let at = 0;
  while (at < webm.length) {
    // Everything has a name, a size and a body.
    const sizeAt = at + numberLength(webm[at]);
    const bodyAt = sizeAt + numberLength(webm[sizeAt]);
    // A block's body begins with its track, its time in two bytes, and its marks.
    if (webm[at] === BLOCK) webm[bodyAt + 3] |= IS_START;
    const isOpened = webm[at] === SEGMENT || webm[at] === CLUSTER;
    at = isOpened ? bodyAt : bodyAt + numberIn(webm.subarray(sizeAt, bodyAt));
  }
}

/** The first byte of a number begins with a zero for each byte that follows, and a one. */
function numberLength(first: number): number {
  return Math.clz32(first) - 23;
}

function numberIn([first, ...others]: Uint8Array): number {
  return others.reduce((number, byte) => number * 256 + byte, first & (0x7f >> others.length));
}
