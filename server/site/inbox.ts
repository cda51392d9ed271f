import { Hono } from 'hono';
import { html } from 'hono/html';
import { captchas } from '../data/captchas';
import { smsCodes } from '../data/sms-codes';
import { isLoopback, settings } from '../frame/settings';

/** The developer inbox: the SMS codes and captcha answers that hold now, for whoever sits at this machine. */
export const inbox = new Hono().get('/', (c) => {
  // A foreign name that resolves to this machine would make a stranger's page the same origin as the inbox.
  if (!isLoopback(settings.host) || !isLoopback(new URL(c.req.url).hostname)) return c.notFound();
  const sms = smsCodes.all().map(({ mobile, code, time }) => ({ mobile, code, time }));
  const captcha = captchas.all().map(({ uuid, answer }) => ({ uuid, answer }));
  c.header('cache-control', 'no-store');
  return c.req.header('accept')?.includes('application/json') ? c.json({ sms, captcha }) : c.html(page(sms, captcha));
});

function page(sms: { mobile: string; code: string; time: string }[], captcha: { uuid: string; answer: string }[]) {
  const row = (title: string, note: string, value: string) =>
    html`<li>
      <span>${title}<small>${note}</small></span
      ><b>${value}</b>
    </li>`;
  const list = (rows: unknown[], empty: string) =>
    html`<ul>
      ${rows.length ? rows.toReversed() : html`<li><small>${empty}</small></li>`}
    </ul>`;
  const messages = sms.map(({ mobile, code, time }) => row(mobile, time, code));
  const sums = captcha.slice(-5).map(({ uuid, answer }) => row('算式结果', uuid, answer));
  return html`<!doctype html>
    <html lang="zh-CN">
      <meta charset="utf-8" />
      <meta name="viewport" content="width=device-width, initial-scale=1" />
      <meta http-equiv="refresh" content="3" />
      <title>开发收件箱 · Zefo答疑</title>
      <style>
        body {
          max-width: 28rem;
          margin: 0 auto;
          padding: 2rem 1rem;
          font:
            1rem/1.5 system-ui,
            sans-serif;
          color: #1c2624;
          background: #f4faf9;
        }
        h1 {
          margin: 0;
          font-size: 1.5rem;
        }
        h2 {
          margin: 2rem 0 0.5rem;
          font-size: 1rem;
        }
        p,
        small {
          display: block;
          margin: 0;
          font-size: 0.8125rem;
          color: #5b6866;
        }
        ul {
          margin: 0;
          padding: 0 1rem;
          border-radius: 1rem;
          background: #fff;
          box-shadow: 0 1px 4px #1b544b1f;
        }
        li {
          display: flex;
          align-items: center;
          justify-content: space-between;
          gap: 1rem;
          padding: 0.875rem 0;
        }
        li + li {
          border-top: 1px solid #e7f4f2;
        }
        b {
          font-size: 1.75rem;
          letter-spacing: 0.1em;
          color: #18695e;
          user-select: all;
        }
      </style>
      <h1>开发收件箱</h1>
      <p>本地服务不发送短信，仍然有效的验证码都在这里，最新的在最上面。</p>
      <h2>短信验证码</h2>
      ${list(messages, '还没有短信。请在登录页点“获取验证码”。')}
      <h2>图形算式</h2>
      ${list(sums, '还没有算式。')}
    </html>`;
}
