import { Hono, type Context } from 'hono';
import { cors } from 'hono/cors';
import { html } from 'hono/html';
import { moneyText, type SimulatedOrder } from '@/records/finance';
import { obstacleTo, payTrade } from '../data/money/payments';
import { simulatesPayments } from '../data/money/simulated-payments';
import { tradeNumber, trades, type Trade } from '../data/money/trades';
import { Refused } from '../frame/operation';
import { developerPage, wantsJson } from './developer-page';

const STYLE = `
  body { padding-top: 12vh; text-align: center; }
  section { margin: 1.5rem 0; padding: 1.75rem 1rem; border-radius: 1rem; background: #fff; box-shadow: 0 1px 4px #1b544b1f; }
  b { display: block; font-size: 2.5rem; }
  button { width: 100%; height: 50px; border: 0; border-radius: 25px; background: #1d7c6f; color: #fff; font: inherit; font-weight: 600; cursor: pointer; }
  h2 { margin: 0; font-size: 1.0625rem; color: #18695e; }`;

/** The simulated payment, in place of Alipay and WeChat. Like a code on a counter, its address needs no login. */
export const pay = new Hono().use(cors()).on(['GET', 'POST'], '/:key', (c) => {
  const trade = trades.find(({ key }) => key === c.req.param('key'));
  if (!trade?.channel || !simulatesPayments(c.req.url, c.req.header())) return c.notFound();
  c.header('cache-control', 'no-store');
  if (c.req.method !== 'POST') return answer(c, trade, obstacleTo(trade));
  try {
    payTrade(trade, trade.channel);
  } catch (error) {
    if (error instanceof Refused) return answer(c, trade, error.message);
    throw error;
  }
  return answer(c, trade);
});

function answer(c: Context, trade: Readonly<Trade>, refusal?: string) {
  const data: SimulatedOrder = { tradeNumber: tradeNumber(trade), amount: trade.fen / 100 };
  if (wantsJson(c)) return c.json(refusal ? { code: 500, msg: refusal } : { code: 200, msg: '操作成功', data });
  const outcome = refusal ?? (c.req.method === 'POST' ? '模拟付款成功，请回到应用' : '');
  const body = html`<p>本地演示，不会扣款</p>
    <section><small>单号 ${data.tradeNumber}</small><b>￥${moneyText(data.amount)}</b></section>
    ${outcome ? html`<h2 role="status">${outcome}</h2>` : html`<form method="post"><button>模拟付款</button></form>`}`;
  return c.html(developerPage('模拟支付', STYLE, body));
}
