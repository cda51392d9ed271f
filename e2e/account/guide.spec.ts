import type { Data } from '@/records/api-response';
import type { LabelPlace } from '@/records/labels';
import { LABELS } from '../../server/seeds/catalogue';
import { expect, expectRoute, expectToast, test } from '../support/fixtures';
import { button } from '../support/screen';
import { dropRequests, loseAnswers } from '../support/weak-line';

const newcomer = { id: '13900000001' };
const FOLLOW = '**/velko/userAsker';

const JOURNEYS = [
  { device: 'phone', role: '我要提问', identities: 'userAsker', home: '/phone/home' },
  { device: 'phone', role: '我要答疑', identities: 'userAnswerer', home: '/phone/home' },
  { device: 'tablet', role: '我要提问', identities: 'userAsker', home: '/pad/stu' },
  { device: 'tablet', role: '我要答疑', identities: 'userAnswerer', home: '/pad/tea' },
] as const;

for (const { device, role, identities, home } of JOURNEYS) {
  test(`${role} with two labels leads to ${home} on a ${device}`, async ({ user, server }) => {
    const page = await user(newcomer, { device });
    await expectRoute(page, '/guide');
    await button(page, role).click();
    await button(page, '数学').click();
    await button(page, '高中').click();
    await button(page, '提交确认(0)').click();
    await expectToast(page, '请至少选一个标签');

    await button(page, '高中数学').click();
    await button(page, '高中物理').click();
    await button(page, '提交确认(2)').click();
    await expectRoute(page, home);
    const stored = async () => {
      const { data } = await server.ok<Data<LabelPlace[]>>(newcomer.id, `GET /velko/${identities}/my`);
      return data.toSorted((a, b) => a.labelCode.localeCompare(b.labelCode));
    };
    await expect.poll(stored).toMatchObject([LABELS.seniorMaths, LABELS.seniorPhysics]);

    await page.goto('/');
    await expectRoute(page, home);
    if (device === 'tablet') return;
    await page.getByRole('tab', { name: '我的' }).click();
    await expect(page.getByLabel('答疑模式')).toBeChecked({ checked: role === '我要答疑' });
  });
}

test('labels that meet a broken line are stored once, and she sees that they are on their way', async ({
  user,
  server,
}) => {
  const page = await user(newcomer);
  const line = await dropRequests(page, FOLLOW);
  const lost = await loseAnswers(page, FOLLOW, { times: 1 });
  await button(page, '高中').click();
  await button(page, '高中数学').click();
  await button(page, '高中物理').click();
  await button(page, '提交确认(2)').click();
  await Promise.all([line.met, lost.met]);
  await expect(button(page, '正在提交...')).toBeDisabled();
  await line.mend();
  await expectRoute(page, '/phone/home');
  const { data } = await server.ok<Data<LabelPlace[]>>(newcomer.id, 'GET /velko/userAsker/my');
  expect(data.map(({ labelName }) => labelName).toSorted()).toEqual(['高中数学', '高中物理']);
});

test('when the home can’t be fetched the guide can be submitted again', async ({ user }) => {
  const page = await user(newcomer);
  await button(page, '数学').click();
  const line = await dropRequests(page, '**/*.js');
  await button(page, '提交确认(1)').click();
  await button(page, '稍后').click();
  await line.mend();
  await button(page, '提交确认(1)').click();
  await expectRoute(page, '/phone/home');
});

test('a scene found by search shows its labels, and is the default from then on', async ({ user }) => {
  const page = await user(newcomer);
  await page.getByRole('button', { name: '中小学 场景切换' }).click();
  await page.getByPlaceholder('名称检索更多').fill('兴趣');
  await expect(page.getByRole('dialog').locator('[aria-pressed]')).toHaveText(['兴趣特长']);
  const stored = page.waitForResponse(/setMyScene/);
  await button(page, '兴趣特长').click();
  await expect(page.getByRole('dialog')).toBeHidden();
  await expect(button(page, '围棋')).toBeVisible();

  await stored;
  await page.reload();
  await expect(button(page, '围棋')).toBeVisible();
});

test('a refused role keeps the marks and can be submitted again, and a refused label holds nobody up', async ({
  user,
}) => {
  const page = await user(newcomer);
  await page.route(/updateKinds/, (route) => route.fulfill({ json: { code: 500, msg: '请稍后再试' } }), { times: 1 });
  await button(page, '数学').click();
  await button(page, '提交确认(1)').click();
  await expectToast(page, '请稍后再试');
  await page.route(FOLLOW, (route) => route.fulfill({ json: { code: 500, msg: '标签已下架' } }));
  await button(page, '提交确认(1)').click();
  await expectToast(page, '标签已下架');
  await expectRoute(page, '/phone/home');
});

test('skipping on a tablet leads to the pupils’ workspace, and the guide comes again', async ({ user }) => {
  const page = await user(newcomer, { device: 'tablet' });
  await button(page, '我要答疑').click();
  await button(page, '跳过此步骤').click();
  await expectRoute(page, '/pad/stu');
  await page.goto('/');
  await expectRoute(page, '/guide');
});
