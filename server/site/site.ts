import { serveStatic } from '@hono/node-server/serve-static';
import { Hono, type MiddlewareHandler } from 'hono';
import { etag } from 'hono/etag';
import { SIMULATED_PAYMENT_PATH } from '@/records/finance';
import { api } from '../api';
import { inbox } from './inbox';
import { pay } from './pay';

/** The build puts a hash of the content into these names, so they never change. */
const HASHED_NAME = /^\/(media\/)?[\w.-]+-[\w-]{8}\.\w+$/;

/** All that answers on the main port: the API, the developer's pages, shared links and the built app. */
export function createSite(appDir: string): Hono {
  return new Hono()
    .route('/prod-api', api)
    .route('/dev/inbox', inbox)
    .route(SIMULATED_PAYMENT_PATH, pay)
    .get('/velko/reg', (c) => {
      const code = c.req.query('spreadCode');
      return c.redirect(code ? `/?bywho=${encodeURIComponent(code)}` : '/');
    })
    .get('/velko/goods', (c) => c.redirect(`/#/goods-detail?id=${encodeURIComponent(c.req.query('id') ?? '')}`))
    .get('*', headers, serveStatic({ root: appDir, precompressed: true }));
}

const revalidate = etag();

const headers: MiddlewareHandler = async (c, next) => {
  const isHashed = HASHED_NAME.test(c.req.path);
  // Each part of a sound would get a tag of its own, as if they were parts of different ones.
  await (isHashed || c.req.header('range') ? next() : revalidate(c, next));
  // A foreign page could lay the app under its own buttons, and a <meta> can't forbid that.
  c.header('content-security-policy', "frame-ancestors 'self'");
  c.header('cache-control', isHashed && c.res.ok ? 'public, max-age=31536000, immutable' : 'no-cache');
};
