/*
 * Asks for a price from inside the page, once with the server stopped and once after its restart.
 * The same page stays open throughout, so it must recover without a reload.
 */
import { LABELS } from '../../server/seeds/catalogue';
import { PEOPLE, expect, expectRoute, test } from '../support/fixtures';

test('a quote that failed while the API was stopped succeeds after its restart', async ({ user, server }) => {
  const page = await user(PEOPLE.pupil);
  await expectRoute(page, '/phone/home');
  const { labelCode, sceneCode } = LABELS.maths;
  const question = { channel: '', labelCode, sceneCode, level: '2', batch: '0' };
  // The function runs in the browser and can't see the test's variables, so `question` is handed
  // over as its argument.
  const quote = () => page.evaluate((query) => workbench.answerOf(workbench.channels.seekPrice(query)), question);

  await server.stop();
  expect(await quote()).toEqual({ failed: true, msg: '请求失败，请检查网络是否正常连接！' });

  await server.start();
  expect(await quote()).toEqual({ failed: false, price: 4, desc: '4元/每题' });
});
