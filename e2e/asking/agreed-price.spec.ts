/*
 * Checks that a pupil is charged only what her page last showed her. The first four tests open a
 * page, change the price, free tries or membership through the server's API behind its back, and
 * then ask: a toast must appear and the wallet must equal the copy read just before. Where the
 * test goes on, a second attempt accepts the new terms and freezes that amount. The last test
 * covers a shortage of money, where a top-up must leave the prepared question intact.
 */
import type { Data } from '@/records/api-response';
import type { ChannelInfo } from '@/records/channel';
import type { MemberInfo } from '@/records/membership';
import { LABELS } from '../../server/seeds/catalogue';
import { CHANNELS } from '../../server/seeds/channel-table';
import { GOODS } from '../../server/seeds/goods-table';
import { addPhoto, askButton, askSheet, openAskSheet, posted, tapInSheet, walletOf } from '../support/asking';
import { PEOPLE, expect, expectToast, test, topModal } from '../support/fixtures';
import { detailOf, storedGoods } from '../support/goods-detail';
import { control } from '../support/media-workbench';
import { payInSimulation } from '../support/payment';
import { button, press } from '../support/screen';

const { id: channelId, name: channelName, owner } = CHANNELS.geometry;

test('a price that rises above the one on the button takes nothing before she has seen it', async ({
  user,
  server,
}) => {
  const { pupil } = PEOPLE;
  const page = await user(pupil);
  await openAskSheet(page);
  await tapInSheet(page, '数学');
  await tapInSheet(page, channelName);
  await addPhoto(page);
  await expect(askButton(page)).toHaveText(/^\d+元\/每题 呼叫答疑$/);
  const before = await walletOf(server, pupil);

  // The channel is read whole and sent back with just its price list replaced, so that saving
  // changes nothing else.
  const { data: channel } = await server.ok<Data<ChannelInfo>>(owner.id, `GET /velko/channel/${channelId}`);
  // The same 50 at each level, per question and per minute, makes the expected price independent
  // of the settings on the sheet.
  const levels = { L1: 50, L2: 50, L3: 50 };
  const priceListCfg = JSON.stringify([{ ...LABELS.maths, pricePieceJson: levels, priceTimeJson: levels }]);
  await server.ok(owner.id, 'POST /velko/channel/save', { ...channel, priceListCfg });
  // The wait for the toast starts together with the click, since a toast that comes and goes
  // quickly could be missed by a later wait.
  await Promise.all([expectToast(page, '价格已变化，请确认后重新提问'), askButton(page).click()]);
  await expect(askButton(page)).toHaveText('50元/每题 呼叫答疑');
  expect(await walletOf(server, pupil)).toEqual(before);

  await posted(page);
  // The button now says 50, so this second press is her consent, and exactly 50 more is frozen.
  expect(await walletOf(server, pupil)).toMatchObject({ frozen: before.frozen + 50 });
});

test('a service that gets a price while its page is open takes nothing before she has seen it', async ({
  user,
  server,
}) => {
  const { pupil } = PEOPLE;
  const { free } = GOODS;
  // The page loads while the service is still free, and the price of 88 is saved only afterwards.
  const page = await user(pupil, { path: detailOf(free) });
  await expect(page.getByRole('heading', { name: free.title })).toBeVisible();
  const before = await walletOf(server, pupil);

  const goods = await storedGoods(server, free.owner, free.id);
  await server.ok(free.owner.id, 'POST /velko/goods/save', { ...goods, priceFixed: 88 });
  // Kept as a function because it is pressed twice: once to be refused, and once as the action
  // that posted performs.
  const ask = () => button(page, '开始提问').click();
  await Promise.all([expectToast(page, '价格已变化，请确认后重新提问'), ask()]);
  await expect(page.locator('app-goods-facts')).toContainText(/￥88\s*包会收费/);
  expect(await walletOf(server, pupil)).toEqual(before);

  await posted(page, ask);
  expect(await walletOf(server, pupil)).toMatchObject({ frozen: before.frozen + 88 });
});

test('a promised free try that has gone on another device takes no money instead', async ({ user, server }) => {
  const { secondPupil: pupil } = PEOPLE;
  const page = await user(pupil);
  await openAskSheet(page);
  await tapInSheet(page, '数学');
  await addPhoto(page);
  await expect(askSheet(page)).toContainText('本次不扣费');

  const task = { kinds: '1', title: '任务', ...LABELS.maths };
  // Uses up the free tries from outside the page, one task at a time, reading the wallet anew each
  // round until tryCount is 0. The open sheet still promises a free question.
  while ((await walletOf(server, pupil)).tryCount) await server.ok(pupil.id, 'POST /velko/questionsQueue/apply', task);
  // Read after the loop, or the tries spent there would look like a charge.
  const before = await walletOf(server, pupil);
  await Promise.all([expectToast(page, '价格已变化，请确认后重新提问'), askButton(page).click()]);
  await expect(askSheet(page)).not.toContainText('本次不扣费');
  expect(await walletOf(server, pupil)).toEqual(before);

  await posted(page);
  expect(await walletOf(server, pupil)).toMatchObject({ frozen: before.frozen + 2 });
});

test('a photograph for a signed teacher takes nothing once the membership is over', async ({ user, server }) => {
  const { pupil, secondTeacher } = PEOPLE;
  const storage = { currentLabelCode: LABELS.english.labelCode };
  const page = await user(pupil, { path: '/#/phone/questions', storage, permissions: ['camera'] });
  const teacher = page.locator('[app-face]:visible', { hasText: secondTeacher.name });
  await teacher.click();
  const { data: held } = await server.ok<Data<MemberInfo[]>>(pupil.id, 'GET /velko/member/my?state=1');
  // The membership ends while the teacher is already selected on the open page.
  await server.ok(pupil.id, 'POST /velko/member/refund', { id: held[0].id });
  const before = await walletOf(server, pupil);

  await press(page, '拍照提问');
  await page.locator('app-camera').getByRole('button', { name: '拍照' }).click();
  // Cropping is the step that sends the question here, so the refusal is expected at this click
  // and not at the shutter.
  await Promise.all([expectToast(page, '价格已变化，请确认后重新提问'), control(page, '裁剪').click()]);
  await expect(teacher).toHaveCount(0);
  expect(await walletOf(server, pupil)).toEqual(before);
});

test('who has free tries but no money for a minute tops up above her question, and asks it then', async ({
  user,
  server,
}) => {
  const { secondPupil: pupil } = PEOPLE;
  const task = { kinds: '1', title: '任务', ...LABELS.maths };
  // This task exists to have an id to which the rewards below can be given.
  const { data: id } = await server.ok<Data<string>>(pupil.id, 'POST /velko/questionsQueue/apply', task);
  // Spends the balance in steps of 20, counted locally from one reading: 40 yuan takes two
  // rewards, at 40 and at 20.
  for (let yuan = (await walletOf(server, pupil)).usable; yuan > 0; yuan -= 20)
    await server.ok(pupil.id, 'POST /velko/questionsQueue/reward', { id, reward: 20 });

  const page = await user(pupil);
  await openAskSheet(page);
  await tapInSheet(page, '数学');
  await addPhoto(page);
  await askSheet(page).getByPlaceholder('输入简短描述').fill('第二问怎么做');
  // The switch to charging by the minute is what makes the empty balance matter despite the free
  // tries.
  await askSheet(page).getByText('计时', { exact: true }).click();
  await expect(askButton(page)).toHaveText('1元/每分钟 呼叫答疑');
  await askButton(page).click();
  await expect(topModal(page)).toContainText('余额不足1元,请充值!');
  await press(page, '确认充值');
  await payInSimulation(page);
  await topModal(page).getByRole('button', { name: '关闭' }).click();

  // The top-up opened above the sheet, so closing it must uncover the same photograph and
  // description.
  await expect(askSheet(page).getByAltText('题目')).toBeVisible();
  await expect(askSheet(page).getByPlaceholder('输入简短描述')).toHaveValue('第二问怎么做');
  expect(await posted(page)).toBeTruthy();
});
