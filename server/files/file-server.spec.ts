import { once } from 'node:events';
import { readdirSync } from 'node:fs';
import { connect, type AddressInfo, type Socket } from 'node:net';
import { join } from 'node:path';
import sharp from 'sharp';
import { afterAll, beforeAll, describe, expect, it, onTestFinished, vi } from 'vitest';
import { BUCKETS, type UploadKind } from '@env/buckets';
import { endSession, startSession } from '../data/login/sessions';
import { PEOPLE } from '../seeds/people';
import { settings } from '../frame/settings';
import { call, callWithToken, useSeededServer } from '../testing';
import { HOUR, MINUTE } from '../frame/time';
import { createFileServer } from './file-server';

useSeededServer();

const MAX_BYTES = 100_000;
const server = createFileServer(MAX_BYTES);
// On a busy machine the next request may come as an idle connection is being closed.
server.keepAliveTimeout = MINUTE;
const port = () => (server.address() as AddressInfo).port;
const request = (path: string, init?: RequestInit) => fetch(`http://127.0.0.1:${port()}/${path}`, init);
const download = (kind: UploadKind, key: string, init?: RequestInit) => request(`${BUCKETS[kind]}/${key}`, init);
const partialFiles = () => readdirSync(join(settings.dataDir, 'files/partial'));

beforeAll(() => once(server.listen(0, '127.0.0.1'), 'listening'));
afterAll(() => server.close().closeAllConnections());

async function tokenFor(kind: UploadKind): Promise<string> {
  return (await call<{ token: string }>(PEOPLE.pupil.id, `GET /system/oss/getToken/${kind}`)).token;
}

function post(token: string, key: string, content?: string | Buffer, lateToken = ''): Promise<Response> {
  const body = new FormData();
  if (token) body.append('token', token);
  body.set('key', key);
  if (content) body.set('file', new Blob([Buffer.from(content)], { type: 'image/png' }), 'picture.png');
  if (lateToken) body.append('token', lateToken);
  return request('', { method: 'POST', body });
}

const upload = async (kind: UploadKind, key: string, content?: string | Buffer) =>
  post(await tokenFor(kind), key, content);

describe('uploading', () => {
  it('puts the file into the bucket of the token, where any page may read and seek in it', async () => {
    expect(await (await upload(4, '2026/12/26/讲义 1', '0123456789')).json()).toEqual({ key: '2026/12/26/讲义 1' });
    const part = await download(4, '2026/12/26/讲义 1?t=1', { headers: { range: 'bytes=3-5' } });
    expect([part.status, await part.text(), part.headers.get('access-control-allow-origin')]).toEqual([
      206,
      '345',
      '*',
    ]);
    expect((await download(4, '2026/12/26/讲义 1', { headers: { range: 'bytes=10-' } })).status).toBe(416);
    expect((await download(1, '2026/12/26/讲义 1')).status).toBe(404);
  });

  it('keeps one of two files with the same key, and answers the other 614', async () => {
    const answers = await Promise.all(['first', 'second'].map((content) => upload(4, 'twice', content)));
    const kept = await (await download(4, 'twice')).text();
    expect(answers.map(({ status }) => status)).toEqual(kept === 'first' ? [200, 614] : [614, 200]);
  });

  it.each(['../records.db', 'a/../../b', 'a\\b', '/etc/passwd', 'a\0b', '', 'photo-zx100'])(
    'refuses the key %j',
    async (key) => expect((await upload(1, key, 'content')).status).toBe(400),
  );

  it('refuses a made-up token, one that has expired or whose login has ended, and one behind the file', async () => {
    vi.useFakeTimers({ toFake: ['Date'] });
    const login = startSession(PEOPLE.pupil.id);
    const { token: loggedOut } = await callWithToken<{ token: string }>(login, 'GET /system/oss/getToken/1');
    endSession(login);
    const expired = await tokenFor(1);
    vi.advanceTimersByTime(HOUR);
    for (const sent of ['made-up', expired, loggedOut]) expect((await post(sent, 'late', 'content')).status).toBe(401);
    expect((await post('', 'late', 'content', await tokenFor(1))).status).toBe(400);
    expect((await download(1, 'late')).status).toBe(404);
  });

  it('keeps no more of a user than the quota allows, however many files come at once', async () => {
    const { quotaMegabytes } = settings;
    onTestFinished(() => void (settings.quotaMegabytes = quotaMegabytes));
    settings.quotaMegabytes = 0.1;
    const send = (key: string) => upload(4, key, 'x'.repeat(60_000));
    const answers = await Promise.all(['film1', 'film2', 'film3'].map(send));
    expect(answers.filter(({ status }) => status === 200).length).toBeLessThan(2);
    // What was refused has taken no room.
    expect((await upload(4, 'note', 'x'.repeat(30_000))).status).toBe(200);
    expect((await send('film4').then(() => send('film5'))).status).toBe(413);
  });

  it('refuses a missing file, a large one and what is no form, and keeps nothing of them', async () => {
    expect((await upload(4, 'unfit')).status).toBe(400);
    expect((await upload(4, 'unfit', 'x'.repeat(MAX_BYTES + 1))).status).toBe(413);
    expect((await request('', { method: 'POST', body: '{}' })).status).toBe(400);
    expect([(await download(4, 'unfit')).status, partialFiles()]).toEqual([404, []]);
  });

  it('blanks where a film was taken, and moves nothing in it', async () => {
    const box = (type: string, ...content: string[]) => {
      const size = Buffer.alloc(4);
      size.writeUInt32BE(8 + content.join('').length);
      return size.toString('latin1') + type + content.join('');
    };
    const place = '+25.6065+100.2676/';
    const film = (notes: string, text: string) =>
      [
        box('ftyp', 'isom'),
        box('mdat', place),
        box('moov', box('mvhd', 'a'), box('trak', box('tkhd', 'b'), box(notes, text)), box(notes, text)),
      ].join('');
    await upload(2, 'home', Buffer.from(film('udta', place), 'latin1'));
    const kept = Buffer.from(await (await download(2, 'home')).arrayBuffer());
    expect(kept.toString('latin1')).toBe(film('free', '\0'.repeat(place.length)));
  });

  it.each([
    ['too-short', '\0\0\0\x10moov\0\0\0\x04udta'],
    ['too-long', '\0\0\0\x10moov\xff\xff\xff\xffudta'],
    ['cut', '\0\0\0\x01moov\0'],
  ])('takes a broken film (%s) as it is', async (key, film) => {
    expect((await upload(2, key, Buffer.from(film, 'latin1'))).status).toBe(200);
    expect(Buffer.from(await (await download(2, key)).arrayBuffer()).toString('latin1')).toBe(film);
  });

  it.each<[string, (socket: Socket) => void]>([
    ['breaks off', (socket) => socket.destroy()],
    ['stands still', () => vi.advanceTimersByTime(MINUTE)],
  ])('keeps nothing of an upload that %s', async (_, end) => {
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    const part = (disposition: string) => `--x\r\ncontent-disposition: form-data; ${disposition}\r\n\r\n`;
    const socket = connect(port(), '127.0.0.1').on('error', () => undefined);
    socket.write(
      'POST / HTTP/1.1\r\nhost: a\r\ncontent-type: multipart/form-data; boundary=x\r\ncontent-length: 9999\r\n\r\n',
    );
    socket.write(`${part('name="token"')}${await tokenFor(4)}\r\n${part('name="key"')}cut\r\n`);
    socket.write(`${part('name="file"; filename="a"')}the beginning`);
    await expect.poll(partialFiles, { timeout: 20_000 }).toHaveLength(1);
    end(socket);
    await expect.poll(partialFiles, { timeout: 20_000 }).toEqual([]);
    vi.useRealTimers();
    expect((await upload(4, `cut${_}`, 'whole')).status).toBe(200);
  });
});

describe('fetching', () => {
  it.each<[string, UploadKind, string, string | null]>([
    ['page.png', 1, '<html><script>alert(1)</script>', null],
    ['drawing.svg', 1, '<svg xmlns="http://www.w3.org/2000/svg" onload="alert(1)"/>', null],
    ['paper', 4, '%PDF-1.7', 'application/pdf'],
    ['film', 2, '\0\0\0\x18ftypisom', 'video/mp4'],
    ['mp4-voice.m4a', 3, '\0\0\0\x18ftypisom', 'audio/mp4'],
    ['webm-voice.m4a', 3, '\x1aE\xdf\xa3', 'audio/webm'],
  ])('sends %s as what it holds, or as a download', async (key, kind, content, type) => {
    await upload(kind, key, Buffer.from(content, 'latin1'));
    for (const name of [key, `${key}-zx100`]) {
      const { headers } = await download(kind, name);
      expect(headers.get('content-type')).toBe(type ?? 'application/octet-stream');
      expect(headers.get('content-disposition')).toBe(type ? null : 'attachment');
      expect(headers.get('x-content-type-options')).toBe('nosniff');
    }
  });

  it.each([
    ['-zx200', 200, 400],
    ['-zx100-zx200', 100, 200],
    ['-zx700', 400, 800],
  ])('scales a photo that lies on its side with %s to %i × %i', async (suffix, width, height) => {
    const photo = sharp({ create: { width: 800, height: 400, channels: 3, background: 'teal' } });
    await upload(1, `photo${width}`, await photo.withMetadata({ orientation: 6 }).jpeg().toBuffer());
    const copy = await (await download(1, `photo${width}${suffix}`)).arrayBuffer();
    expect(await sharp(Buffer.from(copy)).metadata()).toMatchObject({ width, height, format: 'jpeg' });
  });

  it.each([
    ['..%2F..%2Ffiles', 404],
    ['', 404],
    ['%E0%A4', 400],
  ])('answers the address %j with %i', async (key, status) => expect((await download(1, key)).status).toBe(status));
});
