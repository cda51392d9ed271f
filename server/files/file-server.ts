import { existsSync } from 'node:fs';
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import { basename, dirname } from 'node:path';
import send from 'send';
import { BUCKETS } from '@env/buckets';
import { Refused, refuse } from '../frame/operation';
import { inlineType } from './file-types';
import { scaledCopy, splitSize } from './scaling';
import { pathOf, type Bucket } from './storage';
import { receiveUpload } from './upload';

const MAX_FILE_BYTES = 500_000_000;

const ALWAYS = {
  'access-control-allow-origin': '*',
  'access-control-expose-headers': 'accept-ranges, content-range, content-length',
  'x-content-type-options': 'nosniff',
};
const PREFLIGHT = {
  'access-control-allow-methods': 'GET, HEAD, POST',
  // The wildcard does not cover "authorization".
  'access-control-allow-headers': 'authorization, *',
  'access-control-max-age': '86400',
};

/** The file storage: POST "/" uploads, GET "/bucket/key" fetches. It stands on `node:http` for its status 614. */
export function createFileServer(maxFileBytes = MAX_FILE_BYTES): Server {
  // A film on a slow line may take longer than Node allows a request by default.
  return createServer({ requestTimeout: 0 }, (request, response) => {
    for (const [name, value] of Object.entries(ALWAYS)) response.setHeader(name, value);
    answer(request, response, maxFileBytes).catch((error: unknown) => {
      if (error instanceof Refused) return sendJson(response, error.code, { error: error.message });
      console.error(request.method, request.url, error);
      sendJson(response, 500, { error: 'storage failed' });
    });
  });
}

async function answer(request: IncomingMessage, response: ServerResponse, maxFileBytes: number): Promise<void> {
  const [path] = (request.url ?? '').split('?');
  if (request.method === 'OPTIONS') response.writeHead(204, PREFLIGHT).end();
  else if (request.method === 'GET' || request.method === 'HEAD') await sendFile(request, response, path);
  else if (request.method !== 'POST' || path !== '/') refuse('method not allowed', 405);
  else sendJson(response, 200, { key: await receiveUpload(request, maxFileBytes) });
}

async function sendFile(request: IncomingMessage, response: ServerResponse, address: string): Promise<void> {
  const { bucket, key, width } = parseAddress(address);
  const original = pathOf(bucket, key);
  if (!existsSync(original)) refuse('no such file', 404);
  const type = await inlineType(original, bucket);
  const path = width && type?.startsWith('image/') ? await scaledCopy(original, width) : original;
  response.setHeader('content-type', type ?? 'application/octet-stream');
  if (!type) response.setHeader('content-disposition', 'attachment');
  send(request, basename(path), { root: dirname(path), maxAge: '1y', immutable: true })
    .on('error', ({ status = 500, headers = {} }: { status?: number; headers?: Record<string, string> }) => {
      if (response.headersSent) response.destroy();
      else sendJson(response, status, { error: 'file can not be sent as asked' }, headers);
    })
    .pipe(response);
}

function parseAddress(address: string): { bucket: Bucket; key: string; width?: number } {
  const bucket = Object.values(BUCKETS).find((name) => address.startsWith(`/${name}/`)) ?? refuse('no such file', 404);
  try {
    return { bucket, ...splitSize(decodeURIComponent(address.slice(bucket.length + 2))) };
  } catch {
    return refuse('bad address', 400);
  }
}

function sendJson(response: ServerResponse, status: number, body: object, headers: object = {}): void {
  response.removeHeader('content-disposition');
  response.writeHead(status, { ...headers, 'content-type': 'application/json', 'cache-control': 'no-store' });
  response.end(JSON.stringify(body));
}
