import { serveStatic } from '@hono/node-server/serve-static';
import { Hono } from 'hono';
import { api } from '../api';
import { settings } from '../settings';
import { inbox } from './inbox';

/** The build puts a hash of the content into these names, so they never change. */
const HASHED_NAME = /^\/(media\/)?[\w.-]+-[A-Z0-9]{8}\.\w+$/;

/** All that answers on the main port: the API, the developer inbox, shared links and the built app. */
export const site = new Hono()
  .route('/prod-api', api)
  .route('/dev/inbox', inbox)
  .get('/velko/reg', (c) => {
    const code = c.req.query('spreadCode');
    return c.redirect(code ? `/?bywho=${encodeURIComponent(code)}` : '/');
  })
  .get('/velko/goods', (c) => c.redirect(`/#/goods-detail?id=${encodeURIComponent(c.req.query('id') ?? '')}`))
  .use(async (c, next) => {
    await next();
    const isLasting = c.res.ok && HASHED_NAME.test(c.req.path);
    c.header('cache-control', isLasting ? 'public, max-age=31536000, immutable' : 'no-cache');
    c.header('x-content-type-options', 'nosniff');
  })
  .get('/apk/ling.mp3', serveStatic({ path: 'server/site/ling.mp3' }))
  .use(serveStatic({ root: settings.appDir, precompressed: true }));
