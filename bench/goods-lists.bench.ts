/*
 * Measures how long the server takes for one page of each list when 5000 goods are stored. The
 * test publishes them through the API, waits until the search finds them, and then times the lists
 * one after another, so that they do not slow each other down.
 */
import { PEOPLE, expect, test } from '../e2e/support/fixtures';
import { LABELS } from '../server/seeds/catalogue';
import type { Page } from '@/records/api-response';
import type { GoodsInfo } from '@/records/goods';
import { report } from './measure';

const GOODS_COUNT = 5000;
const AT_ONCE = 50;
const RUNS = 21;
const { pupil, teacher } = PEOPLE;
const { maths, physics } = LABELS;

test.use({ appDir: 'dist/app/browser', serverEnv: { REVIEW_SECONDS: '0' } });

test('lists of goods', async ({ server }) => {
  // Odd numbers go to maths and even ones to physics, so one label holds half of the goods.
  const publish = (number: number) =>
    server.ok(teacher.id, 'POST /velko/goods/save', {
      title: `第${number}讲`,
      content: `<p>${'先画图，再列式。'.repeat(40)}</p>`,
      labelCode: (number % 2 ? maths : physics).labelCode,
    });
  // A hundred rounds of 50 requests, each round awaited before the next.
  for (let done = 0; done < GOODS_COUNT; done += AT_ONCE)
    await Promise.all(Array.from({ length: AT_ONCE }, (_, index) => publish(done + index)));

  const load = (name: string, query: object) =>
    server.ok<Page<GoodsInfo>>(pupil.id, `POST /velko/goods/${name}`, {
      ...{ pageSize: 10, orderByColumn: 'create_time', isAsc: 'desc' },
      ...query,
    });
  // Goods that were there before count too, so the total may exceed the number published.
  await expect.poll(async () => (await load('search', { title: '第' })).total).toBeGreaterThanOrEqual(GOODS_COUNT);

  async function timesOf(name: string, query: object): Promise<number[]> {
    const times = [];
    // Each request asks for another page, from the first to the 21st.
    for (let pageNum = 1; pageNum <= RUNS; pageNum++) {
      const start = performance.now();
      await load(name, { ...query, pageNum });
      times.push(performance.now() - start);
    }
    return times;
  }

  report(`A page out of ${GOODS_COUNT} goods, over HTTP`, [
    { name: 'discover, all labels', values: await timesOf('discover', { labelCode: 'suggest' }), unit: 'ms', aim: 20 },
    { name: 'discover, one label', values: await timesOf('discover', maths), unit: 'ms', aim: 20 },
    { name: 'follow', values: await timesOf('follow', {}), unit: 'ms' },
    { name: 'search', values: await timesOf('search', { title: '第1' }), unit: 'ms' },
  ]);
});
