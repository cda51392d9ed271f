import { setImmediate } from 'node:timers/promises';
import type { HttpBindings } from '@hono/node-server';
import { Hono, type Context } from 'hono';
import { bodyLimit } from 'hono/body-limit';
import { cors } from 'hono/cors';
import { extendSession, userOfToken } from './data/login/sessions';
import { ClientNames } from './data/names';
import { holdsTexts, withTexts } from './files/long-texts';
import { withReachableFiles } from './files/storage';
import { addressOf, originFor } from './frame/client';
import { Refused, refuse, type AnyAnswer, type Fields, type Operation } from './frame/operation';
import { answerOnce, answerOpenOnce } from './once';
import { OPERATIONS } from './operations';
import { settings } from './frame/settings';

/** Room for some long texts. Whoever needs more says so by `taking`. */
const USUAL_BYTES = 20_000;

const LONG_TEXT = 500_000;

type Env = { Bindings: HttpBindings };

/** The marketplace API. Every answer is HTTP 200 with the outcome in `code`. */
export const api = new Hono<Env>();

api.use(cors());

// A browser that comes back to a page would take its answers from its store, and so another user's.
api.use(async (context, next) => {
  await next();
  context.header('Cache-Control', 'no-store');
});

// Fixed paths first, so that "/qa/list" is never taken for "/qa/:id".
const routes = Object.entries(OPERATIONS).toSorted(([a], [b]) => Number(a.includes(':')) - Number(b.includes(':')));
for (const [route, operation] of routes) {
  const [method, path] = route.split(' ');
  const maxSize = operation.maxBytes ?? USUAL_BYTES;
  // In this order: nothing is read from somebody who isn't logged in.
  api.on(
    method,
    path,
    (c, next) => {
      callerOf(c, operation);
      return next();
    },
    bodyLimit({
      maxSize,
      onError: async (c) => {
        await letGoBy(c);
        c.header('connection', 'close');
        return refuse('内容太大', 413);
      },
    }),
    (c) => answer(c, route, operation),
  );
}
api.all('*', () => refuse('本地服务没有这项操作', 404));

api.onError((error, c) => {
  if (error instanceof Refused) return c.json({ code: error.code, msg: error.message });
  console.error(c.req.method, c.req.path, error);
  return c.json({ code: 500, msg: '服务器出错了' });
});

async function answer(c: Context<Env>, route: string, operation: Operation<AnyAnswer>): Promise<Response> {
  const sent = await c.req.text();
  // So that others have their turn before the next step with a text of megabytes.
  if (sent.length > LONG_TEXT) await setImmediate();
  // Once more, as the login may have ended while the request came in.
  const caller = callerOf(c, operation);
  if (caller.userId) extendSession(caller.token);
  // Whoever logs in types their own number.
  const names = new ClientNames(operation.isOpen ? '' : caller.userId);
  const headers = { ...c.req.header(), host: new URL(c.req.url).host };
  const origin = originFor(headers);
  const call = {
    ...caller,
    names,
    address: addressOf(peerOf(c), headers),
    origin,
    body: parseBody(sent, names),
    query: names.readAll(c.req.query()),
    params: names.readAll(c.req.param()),
  };
  const agree = (payload: object | void) => ({ msg: '操作成功', ...(payload ?? {}), code: 200 });
  const run = () => agree(operation(call));
  const now = () => (operation.isOpen ? answerOpenOnce : answerOnce)(route, call, run);
  const result = operation.isWaiting ? agree(await operation(call)) : now();
  // A login answers its own user's id, and who binds a number gets a new one with a new login.
  const reader = userOfToken(String(Reflect.get(result, 'token'))) ?? call.userId;
  const written = operation.isOpen ? JSON.stringify(result) : names.write(result, reader);
  const json = settings.numberIds ? withNumberIds(written) : written;
  const body = holdsTexts(json) ? streamed(withTexts(json), origin) : withReachableFiles(json, origin);
  return c.body(body, 200, { 'content-type': 'application/json; charset=utf-8' });
}

/** Stored JSON texts keep theirs, as their quotes are escaped. */
function withNumberIds(json: string): string {
  return json.replace(/"(id|\w*Id|data)":"([1-9]\d{0,14}|0)"/g, '"$1":$2');
}

function streamed(pieces: AsyncGenerator<string>, origin: string): ReadableStream<Uint8Array> {
  return new ReadableStream({
    async pull(controller) {
      const { done, value } = await pieces.next();
      if (done) controller.close();
      else controller.enqueue(Buffer.from(withReachableFiles(value, origin)));
    },
    async cancel() {
      await pieces.return(undefined);
    },
  });
}

/** Lets the rest of a request go by, for a browser that is cut off while it sends hears no answer. */
async function letGoBy({ env, req }: Context<Env>): Promise<void> {
  const isConnected = !!(env as Partial<HttpBindings> | undefined)?.incoming;
  if (isConnected) await req.raw.body?.pipeTo(new WritableStream()).catch(() => undefined);
}

/** The network address at the other end of the connection. Empty in a test without one. */
function peerOf({ env }: Context<Env>): string {
  return (env as Partial<HttpBindings> | undefined)?.incoming?.socket.remoteAddress ?? '';
}

function callerOf(c: Context<Env>, { isOpen }: Operation<AnyAnswer>): { userId: string; token: string } {
  const token = c.req.header('authorization')?.replace(/^Bearer /, '') ?? '';
  return { userId: userOfToken(token) ?? (isOpen ? '' : refuse('登录已过期，请重新登录', 401)), token };
}

function parseBody(sent: string, names: ClientNames): Fields {
  try {
    return Object(JSON.parse(sent || '{}', names.read));
  } catch (error) {
    throw error instanceof Refused ? error : new Refused('请求格式不正确', 400);
  }
}
