import { open } from 'node:fs/promises';

/** What phones write beside picture and sound: the device, the time, and the place. */
const NOTES = ['udta', 'meta'];

const HEAD_BYTES = 16;
// No real film comes near these. They keep a made-up one from occupying the server.
const MOST_BOXES = 1000;
const LARGEST_INDEX = 50_000_000;

interface Box {
  type: string;
  headSize: number;
  size: number;
}

/** Blanks the notes of an MP4 or MOV film, and leaves every other file alone. Nothing moves, so all its offsets hold. */
export async function blankFilmNotes(path: string): Promise<void> {
  const file = await open(path, 'r+');
  try {
    const { size } = await file.stat();
    const head = Buffer.alloc(HEAD_BYTES);
    for (let place = 0, count = 0; count < MOST_BOXES; count++) {
      await file.read(head, 0, HEAD_BYTES, place);
      const box = readHead(head, size - place);
      if (!box || (box.type === 'moov' && box.size > LARGEST_INDEX)) return;
      if (box.type === 'moov') {
        const index = Buffer.alloc(box.size);
        await file.read(index, 0, box.size, place);
        blankNotes(index.subarray(box.headSize));
        await file.write(index, 0, box.size, place);
      }
      place += box.size;
    }
  } finally {
    await file.close();
  }
}

/** The film and each of its tracks may have notes. */
function blankNotes(boxes: Buffer): void {
  for (let rest = boxes, box = readHead(rest, rest.length); box; box = readHead(rest, rest.length)) {
    const content = rest.subarray(box.headSize, box.size);
    if (box.type === 'trak') blankNotes(content);
    if (NOTES.includes(box.type)) {
      rest.write('free', 4, 'latin1');
      content.fill(0);
    }
    rest = rest.subarray(box.size);
  }
}

/** Nothing at the end, or where no sound box begins. */
function readHead(bytes: Buffer, sizeLeft: number): Box | undefined {
  if (sizeLeft < 8) return undefined;
  const shortSize = bytes.readUInt32BE(0);
  const isLong = shortSize === 1 && bytes.length >= HEAD_BYTES;
  const headSize = isLong ? HEAD_BYTES : 8;
  // A size of 0 reaches to the end.
  const size = isLong ? Number(bytes.readBigUInt64BE(8)) : shortSize || sizeLeft;
  return size < headSize || size > sizeLeft ? undefined : { type: bytes.toString('latin1', 4, 8), headSize, size };
}
