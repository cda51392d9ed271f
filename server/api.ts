import { Hono, type Context } from 'hono';
import { bodyLimit } from 'hono/body-limit';
import { cors } from 'hono/cors';
import { userOfToken } from './data/login/sessions';
import { withReachableFiles } from './files/storage';
import { Refused, refuse, type Fields, type Operation } from './frame/operation';
import { answerOnce } from './once';
import { OPERATIONS } from './operations';
import { atomic } from './frame/store';

const MAX_BODY_BYTES = 20_000_000;

/** The marketplace API. Every answer is HTTP 200 with the outcome in `code`. */
export const api = new Hono();

api.use(cors(), bodyLimit({ maxSize: MAX_BODY_BYTES, onError: () => refuse('内容太大', 413) }));

// Fixed paths first, so that "/qa/list" is never taken for "/qa/:id".
const routes = Object.entries(OPERATIONS).toSorted(([a], [b]) => Number(a.includes(':')) - Number(b.includes(':')));
for (const [route, operation] of routes) {
  const [method, path] = route.split(' ');
  api.on(method, path, (c) => answer(c, route, operation));
}
api.all('*', () => refuse('本地服务没有这项操作', 404));

api.onError((error, c) => {
  if (error instanceof Refused) return c.json({ code: error.code, msg: error.message });
  console.error(c.req.method, c.req.path, error);
  return c.json({ code: 500, msg: '服务器出错了' });
});

async function answer(c: Context, route: string, operation: Operation): Promise<Response> {
  const sent = await c.req.text();
  const token = c.req.header('authorization')?.replace(/^Bearer /, '') ?? '';
  const userId = userOfToken(token) ?? (operation.isOpen ? '' : refuse('登录已过期，请重新登录', 401));
  const { origin } = new URL(c.req.url);
  const call = { userId, token, origin, body: parseBody(sent), query: c.req.query(), params: c.req.param() };
  const run = () => ({ msg: '操作成功', ...(operation(call) ?? {}), code: 200 });
  const json = JSON.stringify(operation.isOpen ? atomic(run) : answerOnce(route, call, run));
  return c.body(withReachableFiles(json, new URL(c.req.url).host), 200, {
    'content-type': 'application/json; charset=utf-8',
  });
}

function parseBody(sent: string): Fields {
  try {
    return Object(JSON.parse(sent || '{}'));
  } catch {
    return refuse('请求格式不正确', 400);
  }
}
