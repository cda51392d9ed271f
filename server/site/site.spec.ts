import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, it, onTestFinished } from 'vitest';
import { settings } from '../frame/settings';
import { createSite } from './site';

const appDir = mkdtempSync(join(tmpdir(), 'zefo-'));
for (const name of ['index.html', 'chunk-B_2q-6Md.js', 'chunk-B_2q-6Md.js.br']) writeFileSync(join(appDir, name), name);
afterAll(() => rmSync(appDir, { recursive: true }));

const site = createSite(appDir);

it.each([
  ['127.0.0.1', 'localhost:8100', 200],
  ['127.0.0.1', '127.0.0.1.example.com', 404],
  ['0.0.0.0', 'localhost:8100', 404],
])('listening on %s, answers the inbox under the name %s with %i', async (host, name, status) => {
  const before = settings.host;
  onTestFinished(() => void (settings.host = before));
  settings.host = host;
  const response = await site.request(`http://${name}/dev/inbox`, { headers: { origin: 'http://example.com' } });
  expect([response.status, response.headers.get('access-control-allow-origin')]).toEqual([status, null]);
});

it.each(['forwarded', 'via', 'x-forwarded-proto', 'x-real-ip'])(
  'answers the inbox to nobody whom a proxy passes on, as "%s" tells',
  async (header) => {
    const headers = { [header]: '192.168.1.5' };
    expect((await site.request('http://localhost:8100/dev/inbox', { headers })).status).toBe(404);
  },
);

it.each([
  ['/velko/reg?spreadCode=8K%26Q', '/?bywho=8K%26Q'],
  ['/velko/goods?id=7', '/#/goods-detail?id=7'],
])('leads the shared link %s into the app', async (link, target) => {
  expect((await site.request(link)).headers.get('location')).toBe(target);
});

it('lets browsers keep hashed files for good, but not a missing one', async () => {
  const script = await site.request('/chunk-B_2q-6Md.js', { headers: { 'accept-encoding': 'gzip, br' } });
  expect(script.headers.get('content-encoding')).toBe('br');
  expect(script.headers.get('cache-control')).toContain('immutable');
  expect((await site.request('/main-00000000.js')).headers.get('cache-control')).toBe('no-cache');
});

it('has browsers ask again for the page, which no other site may frame, and sends it only if it has changed', async () => {
  const { headers } = await site.request('/');
  expect(headers.get('cache-control')).toBe('no-cache');
  expect(headers.get('content-security-policy')).toBe("frame-ancestors 'self'");
  expect((await site.request('/', { headers: { 'if-none-match': headers.get('etag') ?? '' } })).status).toBe(304);
});

it('gives the parts of one file no tags that differ', async () => {
  const tags = await Promise.all(
    ['bytes=0-1', 'bytes=0-'].map(async (range) =>
      (await site.request('/', { headers: { range } })).headers.get('etag'),
    ),
  );
  expect(tags[0]).toBe(tags[1]);
});
