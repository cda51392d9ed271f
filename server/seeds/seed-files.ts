import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { BUCKETS } from '@env/buckets';
import { addressOf, pathOf, type Bucket } from '../files/storage';

const SAMPLE_RATE = 8000;
/** In hertz, one for each second. */
const NOTES = [262, 330, 392, 330, 294, 440, 392, 294];

/** Puts a file of `server/seeds/pictures` into the file storage, as if it had been uploaded, and answers its address. */
export function seedPicture(fileName: string): string {
  return store(BUCKETS[1], fileName, readFileSync(join('server/seeds/pictures', fileName)));
}

/** Likewise a file of `server/seeds/documents`. */
export function seedDocument(fileName: string): string {
  return store(BUCKETS[4], fileName, readFileSync(join('server/seeds/documents', fileName)));
}

/** Likewise a file of `server/seeds/videos`. */
export function seedVideo(fileName: string): string {
  return store(BUCKETS[2], fileName, readFileSync(join('server/seeds/videos', fileName)));
}

/** Soft chimes that stand in for a voice. */
export function seedSound(seconds: number): string {
  const samples = Buffer.alloc(seconds * SAMPLE_RATE * 2);
  for (let index = 0; index < seconds * SAMPLE_RATE; index++) {
    const time = (index % SAMPLE_RATE) / SAMPLE_RATE;
    const note = NOTES[Math.floor(index / SAMPLE_RATE) % NOTES.length];
    const loudness = 6000 * Math.min(1, time * 50) * (1 - time) ** 3;
    samples.writeInt16LE(Math.round(loudness * Math.sin(2 * Math.PI * note * time)), index * 2);
  }
  return store(BUCKETS[3], `chimes-${seconds}.wav`, waveFile(samples));
}

/** One channel of plain 16-bit samples. */
function waveFile(samples: Buffer): Buffer {
  const head = Buffer.from('RIFF....WAVEfmt ....................data....');
  const shorts = { 20: 1, 22: 1, 32: 2, 34: 16 };
  const longs = { 4: 36 + samples.length, 16: 16, 24: SAMPLE_RATE, 28: SAMPLE_RATE * 2, 40: samples.length };
  for (const [at, value] of Object.entries(shorts)) head.writeUInt16LE(value, Number(at));
  for (const [at, value] of Object.entries(longs)) head.writeUInt32LE(value, Number(at));
  return Buffer.concat([head, samples]);
}

function store(bucket: Bucket, fileName: string, bytes: Buffer): string {
  const key = `seed/${fileName}`;
  writeFileSync(pathOf(bucket, key), bytes);
  return addressOf(bucket, key);
}
