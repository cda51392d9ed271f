import type { Page } from '@playwright/test';
import type { Data } from '@/records/api-response';
import type { ChannelInfo } from '@/records/channel';
import { LABELS } from '../../server/seeds/catalogue';
import { CHANNELS } from '../../server/seeds/channel-table';
import { TASKS } from '../../server/seeds/task-table';
import { walletOf } from '../support/asking';
import { applyWithProof, fromMenu, openApplication } from '../support/channels';
import { expectOnline } from '../support/dispatch';
import { PEOPLE, answerAlert, expect, expectRoute, expectToast, test, topModal } from '../support/fixtures';
import type { LocalServer } from '../support/local-server';
import { acknowledge } from '../support/login';
import { payInSimulation } from '../support/payment';
import { buttonWith, press, scrollUntil } from '../support/screen';
import { holdRequests } from '../support/weak-line';

const { pupil, secondPupil, pupilWithoutMoney, blankPupil, teacher, secondTeacher, thirdTeacher } = PEOPLE;
const { geometry, evening } = CHANNELS;
const TAB = '/#/phone/channels';
const AS_ANSWERER = { currentQuestionModel: 'answerer' };
const ON_MATHS = { currentLabelCode: LABELS.maths.labelCode };

const card = (page: Page, name: string) => page.locator('app-channels .card', { hasText: name });
const results = (page: Page) => page.locator('app-channel-search .card');
const members = (page: Page) => page.locator('app-channel-members li');
const modals = (page: Page) => page.locator('ion-modal:not(.overlay-hidden)');

async function confirmed(page: Page, name: string, message: string): Promise<void> {
  await press(page, name);
  await answerAlert(page, { header: '操作确认', message }, '确认');
}

/** A public maths channel, which by default admits askers without an audit. */
async function openChannel(server: LocalServer, ownerId: string, name: string, verifyFlag = '10'): Promise<string> {
  const prices = { L1: 1, L2: 1, L3: 1 };
  const priceListCfg = JSON.stringify([{ ...LABELS.maths, pricePieceJson: prices, priceTimeJson: prices }]);
  const settings = { verifyFlag, visibleType: '1', payType: '0', askerQuota: 50, answererQuota: 1 };
  const channel = { name, resume: '一起做题', logo: '', priceListCfg, ...settings };
  return (await server.ok<Data<string>>(ownerId, 'POST /velko/channel/save', channel)).data;
}

test('a pupil opens a channel; another finds it, is passed, removed and applies again', async ({ user, server }) => {
  test.slow();
  const owner = await user(secondPupil, { path: TAB });
  await fromMenu(owner, '创建新的频道');
  await Promise.all([expectToast(owner, '请输入标题,简述,收费设置'), press(owner, '确认保存')]);
  await owner.getByPlaceholder('频道标题').fill('一诺错题本');
  await owner.getByPlaceholder('频道简述').fill('每天一道');
  await press(owner, '请添加内容并指定收费');
  await owner.getByRole('switch', { name: '初中 数学' }).click();
  await press(owner, '关闭');
  await expect(owner.getByLabel('每分钟中级')).toHaveValue('1.5');
  await owner.locator('ion-select', { hasText: '私有频道' }).click();
  await owner.getByRole('radio', { name: '公共频道-全体可见' }).click();
  await answerAlert(owner, { header: '频道类型' }, '确认');
  await owner.getByLabel('每次初级').fill('-1');
  await Promise.all([expectToast(owner, /价格/), press(owner, '确认保存')]);
  await owner.getByLabel('每次初级').fill('6');
  await Promise.all([expectToast(owner, '操作成功'), press(owner, '确认保存')]);
  await expect(card(owner, '一诺错题本')).toContainText('0 / 2');
  await expect(owner.locator('ion-tab-bar')).toBeVisible();
  const [{ id }] = (await server.ok<Data<ChannelInfo[]>>(secondPupil.id, 'POST /velko/channel/searchOwn', {})).data;

  const asker = await user(pupil, { path: TAB, storage: ON_MATHS });
  await fromMenu(asker, '检索加入频道');
  await expect(results(asker)).toHaveCount(3);
  await asker.getByRole('searchbox').fill(`C${id}`);
  await expect(results(asker)).toHaveText([/一诺错题本.*需审核/]);
  await results(asker).click();
  await expect(asker.locator('app-price-grid td')).toHaveText(['6', '25', '30', '1', '1.5', '2']);
  await openApplication(asker);
  await press(asker, '申请加入');
  await acknowledge(asker, '请先上传图片资料');
  await Promise.all([expectToast(owner, '小满申请加入频道“一诺错题本”'), applyWithProof(asker)]);
  await expect(buttonWith(asker, '退出频道')).toBeVisible();
  await expect(asker.locator('app-channels-apply')).toHaveCount(0);
  await expect(asker.locator('ion-tab-bar')).toBeHidden();
  await press(asker, '返回');
  await expect(results(asker)).toHaveText([/已加入/]);

  await card(owner, '一诺错题本').click();
  await press(owner, '学生');
  await press(owner, '待审核');
  await expect(owner.getByText('初二三班')).toBeVisible();
  await expect(owner.getByAltText('资料图片')).toHaveAttribute('src', /^http/);
  await confirmed(owner, '通过', '您确认此操作吗?');
  await expect(buttonWith(owner, '学生(1/2)')).toHaveAttribute('aria-pressed', 'true');
  await asker.goBack();
  await expect(card(asker, '一诺错题本')).toContainText('1 / 2');

  await Promise.all([expectToast(asker, '您已被移出频道“一诺错题本”'), confirmed(owner, '移除小满', '您确认删除吗?')]);
  await expect(card(owner, '一诺错题本')).toContainText('0 / 2');
  await expect(card(asker, '一诺错题本')).toHaveCount(0);
  await asker.goto(`${TAB}/detail?channelCode=${id}`);
  await press(asker, '学生');
  await expect(members(asker)).toHaveText([/小满.*已删除/]);
  await openApplication(asker);
  await applyWithProof(asker);
  await expect(members(asker)).toHaveText([/小满.*待审核/]);

  await card(owner, '一诺错题本').click();
  await press(owner, '学生', '待审核');
  await owner.getByLabel('审批描述').fill('请先补上周的作业');
  await Promise.all([expectToast(asker, '频道“一诺错题本”的申请未通过'), confirmed(owner, '拒绝', '您确认此操作吗?')]);
  await expect(members(asker)).toHaveText([/小满.*已删除/]);
  await asker.goto('/#/chats/notice');
  await expect(asker.getByRole('article').first()).toContainText('请先补上周的作业');
});

test('a newcomer adds her first label on the way to a channel, and loses nothing of it', async ({ user }) => {
  const page = await user(blankPupil, { path: TAB });
  await fromMenu(page, '创建新的频道');
  await page.getByPlaceholder('频道标题').fill('新同学的频道');
  await press(page, '请添加内容并指定收费');
  await press(page, '请添加场景标签');
  await press(page, '英语');
  await press(page, '返 回');
  await page.getByRole('switch', { name: '初中 英语' }).click();
  await press(page, '关闭');
  await expect(page.locator('app-price-grid')).toContainText('初中 - 英语');
  await expect(page.getByPlaceholder('频道标题')).toHaveValue('新同学的频道');
});

for (const device of ['phone', 'tablet'] as const) {
  test(`what was written about a channel outlasts a step back (${device})`, async ({ user }) => {
    const page = await user(teacher, { device, path: '/#/channels', storage: AS_ANSWERER });
    const name = page.getByPlaceholder('频道标题');
    const edit = async () => {
      await card(page, geometry.name).click();
      await press(page, '编辑管理');
    };
    await fromMenu(page, '创建新的频道');
    await name.fill('新的频道');
    await page.goBack();
    await edit();
    await expect(name).toHaveValue(geometry.name);
    await name.fill('改了一半');
    await page.goBack();
    await expect(name).toHaveCount(0);
    if (device === 'phone') await page.goBack();
    await edit();
    await expect(name).toHaveValue('改了一半');
    await press(page, '放弃修改');
    await answerAlert(page, { message: '您确认放弃这些修改吗?' }, '确认');
    await expect(name).toHaveValue(geometry.name);
    await page.goBack();
    if (device === 'phone') await page.goBack();
    await fromMenu(page, '创建新的频道');
    await expect(name).toHaveValue('新的频道');
  });
}

test('on a tablet a message leads away from a channel that is being written, and asks only for unconfirmed labels', async ({
  user,
  server,
}) => {
  const page = await user(pupil, { device: 'tablet', path: '/#/channels' });
  const name = page.getByPlaceholder('频道标题');
  const follow = async () => {
    const notice = { to: pupil.id, data: JSON.stringify({ type: 'chat', questionId: TASKS.answered.id }) };
    await server.ok(teacher.id, 'POST /system/oss/sendPtpMessage', notice);
    await press(page.locator('ion-toast'), '查看');
  };
  await fromMenu(page, '创建新的频道');
  await name.fill('写了一半');
  await press(page, '请添加内容并指定收费');
  await page.getByRole('switch', { name: '初中 数学' }).click();
  await expectOnline(server, pupil);
  await follow();
  await answerAlert(page, { message: '填写的内容尚未保存，确认离开吗?' }, '取消');
  await press(topModal(page).getByRole('dialog'), '关闭');
  await expect(page.locator('app-price-grid')).toContainText('初中 - 数学');

  await follow();
  await expectRoute(page, '/chat');
  await page.goBack();
  await fromMenu(page, '创建新的频道');
  await expect(name).toHaveValue('写了一半');
  await expect(page.locator('app-price-grid')).toContainText('初中 - 数学');
});

test('a teacher is audited label by label, and leaves also from the other role', async ({ user }) => {
  const answerer = await user(thirdTeacher, { path: TAB, storage: AS_ANSWERER });
  await expect(card(answerer, geometry.name)).toContainText(/数学,物理|物理,数学/);
  await expect(card(answerer, geometry.name).locator('.badge')).toHaveText('1');

  const owner = await user(teacher, { path: '/#/channels', storage: AS_ANSWERER });
  await card(owner, geometry.name).click();
  await buttonWith(owner, /^老师\(/).click();
  await press(owner, '待审核');
  await Promise.all([expectToast(owner, '请至少选择一个标签'), confirmed(owner, '通过', '您确认此操作吗?')]);
  await owner.getByRole('checkbox', { name: '物理' }).click();
  await confirmed(owner, '拒绝', '您确认此操作吗?');
  await expect(owner.locator('app-channels-audit')).toHaveCount(0);
  await expectRoute(owner, '/channels/detail');
  await press(owner, '待审核');
  await expect(owner.locator('app-channels-audit li', { hasText: '物理' })).toContainText('已拒绝');
  await owner.getByRole('checkbox', { name: '物理' }).click();
  await confirmed(owner, '通过', '您确认此操作吗?');
  await expect(members(owner).filter({ hasText: '待审核' })).toHaveCount(0);
  await answerer.reload();
  await expect(card(answerer, geometry.name)).toContainText('2 / 5');

  await answerer.getByRole('tab', { name: '我的' }).click();
  await answerer.getByRole('switch', { name: '答疑模式' }).click();
  await answerer.getByRole('tab', { name: '频道' }).click();
  await expect(answerer.locator('app-channels .card')).toHaveText([/物理竞赛小组/]);
  await answerer.goto(`${TAB}/detail?channelCode=${geometry.id}`);
  await Promise.all([expectToast(answerer, '操作成功'), confirmed(answerer, '退出频道', '您确认删除吗?')]);
  await owner.reload();
  await expect(buttonWith(owner, '老师(1/5)')).toBeVisible();
});

test('a teacher who was removed applies anew for the labels that she ticks, whatever others have applied for', async ({
  user,
  server,
}) => {
  const removal = { channelCode: geometry.id, userId: thirdTeacher.id };
  await server.ok(teacher.id, 'POST /velko/channelAnswerer/delete', removal);
  const page = await user(thirdTeacher, {
    path: `/#/channels/detail?channelCode=${geometry.id}`,
    storage: AS_ANSWERER,
  });
  await openApplication(page);
  await page.getByRole('checkbox', { name: '数学' }).click();
  await applyWithProof(page);
  await expect(buttonWith(page, '退出频道')).toBeVisible();

  await page.goto(`/#/channels/apply?channelCode=${geometry.id}`);
  await expect(buttonWith(page, /^撤回/)).toHaveCount(1);
  await confirmed(page, '撤回数学', '您确认删除吗?');
  await expect(page.getByRole('checkbox', { name: '数学' })).not.toBeChecked();
});

test('the owner tops up a channel and gets the rest back when she dissolves it', async ({ user, server }) => {
  const before = await walletOf(server, secondTeacher);
  const member = await user(thirdTeacher, { path: TAB, storage: AS_ANSWERER });
  await expect(card(member, evening.name)).toBeVisible();
  const page = await user(secondTeacher, { path: TAB, storage: AS_ANSWERER });
  await card(page, evening.name).click();
  await expect(page.getByText('余额:300')).toBeVisible();
  await press(page, '充值');
  await expect(page.locator('app-channels-detail')).toBeHidden();
  // A modal that closes before the payment, as a call's does, must not use up the reload.
  await page.evaluate(() => document.dispatchEvent(new CustomEvent('ionModalWillDismiss', { detail: {} })));
  await expect(page.locator('app-deposit')).toContainText('不会进入您的钱包');
  await page.locator('app-deposit ion-button').last().click();
  await payInSimulation(page);
  await press(page, '返回');
  await expect(page.getByText('余额:400')).toBeVisible();
  await expect(page.locator('ion-tab-bar')).toBeHidden();

  await press(page, '编辑管理');
  await page.locator('ion-select', { hasText: '公户支出' }).click();
  await page.getByRole('radio', { name: '自行支付-谁问谁付' }).click();
  await answerAlert(page, { header: '费用支付' }, '确认');
  await press(page, '确认保存');
  await expect(page.locator('app-channels-detail .deposit')).toHaveCount(0);
  await expect(page.getByText('余额:400')).toBeVisible();

  await press(page, '编辑管理');
  await confirmed(page, '解散', '您确认解散此频道吗?');
  await expectRoute(page, '/phone/channels');
  await expect(page.locator('app-channels .card')).toHaveText([new RegExp(geometry.name)]);
  await expect(page.locator('ion-tab-bar')).toBeVisible();
  expect((await walletOf(server, secondTeacher)).balance).toBe(before.balance + 400);
  await member.getByRole('tab', { name: '我的' }).click();
  await expectRoute(member, '/phone/mine');
  await member.getByRole('tab', { name: '频道' }).click();
  await expect(card(member, evening.name)).toHaveCount(0);
});

test('askers and found channels page to their end, also after another tab or search', async ({ user, server }) => {
  test.slow();
  const numbers = Array.from({ length: 44 }, (_, place) => String(place + 10));
  const channelCode = await openChannel(server, teacher.id, '题海00');
  await server.ok(pupil.id, 'POST /velko/channelAsker/apply', { channelCode });
  for (const number of numbers) {
    await openChannel(server, teacher.id, `题海${number}`);
    await server.ok(`139000000${number}`, 'POST /velko/channelAsker/apply', { channelCode });
  }
  const page = await user(pupil, { path: `/#/channels/search?labelCode=${LABELS.maths.labelCode}` });

  await scrollUntil(results(page), 47);
  await page.getByRole('searchbox').fill('题海');
  await scrollUntil(results(page), 45);
  await results(page).filter({ hasText: '题海00' }).click();
  // Her own row is the oldest, and so on the last page.
  await expect(buttonWith(page, '退出频道')).toBeVisible();
  await expect(results(page).first()).toBeHidden();
  await press(page, '老师');
  await press(page, '学生(45/50)');
  await scrollUntil(members(page), 45);
});

test('a stranger at the addresses of editor and audit changes nothing and sees no proof', async ({ user, server }) => {
  const read = async () => (await server.ok<Data<ChannelInfo>>(teacher.id, `GET /velko/channel/${geometry.id}`)).data;
  const before = await read();
  const page = await user(pupilWithoutMoney, { path: `/#/channels/edit?channelCode=${geometry.id}` });
  await page.getByPlaceholder('频道标题').fill('我的了');
  await Promise.all([page.waitForResponse('**/channel/save'), press(page, '确认保存')]);
  await page.goto(`/#/channels/audit?channelCode=${geometry.id}&userId=${secondPupil.id}&userType=stu`);
  await expect(page.getByAltText('资料图片')).toHaveAttribute('src', /thumbnail/);
  await Promise.all([page.waitForResponse('**/channelAsker/audit'), confirmed(page, '通过', '您确认此操作吗?')]);
  expect(await read()).toEqual(before);
});

test('prices that have not loaded can be asked for again, and until then nothing is saved', async ({ user }) => {
  const page = await user(teacher, { path: null });
  const refusePrices = () =>
    page.route('**/channelLabels/search', (route) => route.fulfill({ json: { code: 500, msg: '繁忙' } }), { times: 1 });
  await refusePrices();
  await page.goto(`/#/channels/detail?channelCode=${geometry.id}`);
  await press(page, '详情');
  await buttonWith(page, '繁忙 重试').click();
  await expect(page.locator('app-price-grid')).toHaveCount(2);

  await refusePrices();
  await press(page, '编辑管理');
  await expect(buttonWith(page, '繁忙 重试')).toBeVisible();
  await expect(buttonWith(page, '确认保存')).toBeDisabled();
  await buttonWith(page, '繁忙 重试').click();
  await expect(page.locator('app-channels-edit app-price-grid')).toHaveCount(2);
});

test('a member whose membership has not loaded is not offered to join', async ({ user }) => {
  const page = await user(pupil, { path: null });
  const memberRequests = '**/channelAsker/search*';
  await page.route(memberRequests, (route) => route.fulfill({ json: { code: 500, msg: '繁忙' } }));
  await page.goto(`/#/channels/detail?channelCode=${geometry.id}`);
  const retry = buttonWith(page.locator('.page-footer'), '繁忙 重试');
  await expect(retry).toBeVisible();
  await expect(buttonWith(page, '申请加入')).toHaveCount(0);
  await page.unroute(memberRequests);
  await retry.click();
  await expect(buttonWith(page, '退出频道')).toBeVisible();
});

test('a save that ends after the owner has gone back shows in her list', async ({ user }) => {
  const page = await user(teacher, { path: TAB, storage: AS_ANSWERER });
  const save = await holdRequests(page, '**/channel/save');
  await card(page, geometry.name).click();
  await press(page, '编辑管理');
  await page.getByPlaceholder('频道标题').fill('陈老师代数班');
  await press(page, '确认保存');
  await save.met;
  await page.goBack();
  await page.goBack();
  await expect(card(page, geometry.name)).toBeVisible();
  await save.mend();
  await expect(card(page, '陈老师代数班')).toBeVisible();
});

test('on a tablet each screen takes the place of the one before, and those beneath follow', async ({
  user,
  server,
}) => {
  test.slow();
  await openChannel(server, pupilWithoutMoney.id, '子墨小组', '11');
  const asker = await user(pupil, { device: 'tablet', path: '/#/settings', storage: ON_MATHS });
  await buttonWith(asker, '我的频道').click();
  await fromMenu(asker, '检索加入频道');
  await results(asker).filter({ hasText: '子墨小组' }).click();
  await expect(modals(asker)).toHaveText([/频道检索/, /频道详情/]);
  await openApplication(asker);
  await expect(modals(asker)).toHaveText([/频道检索/, /频道申请/]);
  await applyWithProof(asker);
  await expect(results(asker).filter({ hasText: '子墨小组' })).toContainText('已加入');
  await expect(card(asker, '子墨小组').locator('.badge')).toHaveText('1');
  await results(asker).filter({ hasText: geometry.name }).click();
  await topModal(asker).getByRole('button', { name: '已结算' }).first().click();
  await expectRoute(asker, '/chat');
  await expect(modals(asker)).toHaveCount(0);

  const owner = await user(pupilWithoutMoney, { device: 'tablet', path: '/#/channels' });
  await card(owner, '子墨小组').click();
  await press(owner, '学生');
  await press(owner, '待审核');
  await expect(modals(owner)).toHaveText([/人员审核/]);
  await confirmed(owner, '通过', '您确认此操作吗?');
  await expect(card(owner, '子墨小组')).toContainText('1 / 50');
  await card(owner, '子墨小组').click();
  await press(owner, '编辑管理');
  await expect(modals(owner)).toHaveText([/编辑频道/]);
  await confirmed(owner, '解散', '您确认解散此频道吗?');
  await expect(owner.locator('app-channels .card')).toHaveText([new RegExp(evening.name)]);
});
