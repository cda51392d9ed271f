import type { Context } from 'hono';
import { html, raw } from 'hono/html';

const BASE_STYLE = `
  body { max-width: 28rem; margin: 0 auto; padding: 2rem 1rem; font: 1rem/1.5 system-ui, sans-serif; color: #1c2624; background: #f4faf9; }
  h1 { margin: 0; font-size: 1.5rem; }
  p, small { display: block; margin: 0; font-size: 0.8125rem; color: #5b6866; }`;

/** A page of the local server itself, where it stands in for somebody else's service. */
export function developerPage(title: string, style: string, body: unknown, { reloads = false } = {}) {
  return html`<!doctype html>
    <html lang="zh-CN">
      <meta charset="utf-8" />
      <meta name="viewport" content="width=device-width, initial-scale=1" />
      ${reloads ? html`<meta http-equiv="refresh" content="3" />` : ''}
      <title>${title} · Zefo答疑</title>
      ${raw(`<style>${BASE_STYLE}${style}</style>`)}
      <h1>${title}</h1>
      ${body}
    </html>`;
}

/** Programs get from these addresses what people get as a page. */
export function wantsJson(c: Context): boolean {
  return !!c.req.header('accept')?.includes('application/json');
}
