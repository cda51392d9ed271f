import { Hono } from 'hono';
import { html } from 'hono/html';
import { captchas } from '../data/login/captchas';
import { smsCodes } from '../data/login/sms-codes';
import { isDeveloper } from '../frame/client';
import { developerPage, wantsJson } from './developer-page';

const STYLE = `
  h2 { margin: 2rem 0 0.5rem; font-size: 1rem; }
  ul { margin: 0; padding: 0 1rem; border-radius: 1rem; background: #fff; box-shadow: 0 1px 4px #1b544b1f; }
  li { display: flex; align-items: center; justify-content: space-between; gap: 1rem; padding: 0.875rem 0; }
  li + li { border-top: 1px solid #e7f4f2; }
  b { font-size: 1.75rem; letter-spacing: 0.1em; color: #18695e; user-select: all; }`;

/** The developer inbox: the SMS codes and captcha answers that hold now, for whoever sits at this machine. */
export const inbox = new Hono().get('/', (c) => {
  if (!isDeveloper(c.req.url, c.req.header())) return c.notFound();
  const sms = smsCodes.all().map(({ mobile, code, time }) => ({ mobile, code, time }));
  const captcha = captchas.all().map(({ uuid, answer }) => ({ uuid, answer }));
  c.header('cache-control', 'no-store');
  return wantsJson(c) ? c.json({ sms, captcha }) : c.html(page(sms, captcha));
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
  const body = html`<p>本地服务不发送短信，仍然有效的验证码都在这里，最新的在最上面。</p>
    <h2>短信验证码</h2>
    ${list(messages, '还没有短信。请在登录页点“获取验证码”。')}
    <h2>图形算式</h2>
    ${list(sums, '还没有算式。')}`;
  return developerPage('开发收件箱', STYLE, body, { reloads: true });
}
