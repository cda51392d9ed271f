/*
 * Plays one evening of two new accounts through the pages alone: she asks, pays, joins and buys,
 * he teaches, records, sells and cashes out. It is a single test, as each step builds on what the
 * earlier ones left behind, such as her balance, his certificate, the contract and the channel.
 * The wallet logs near the end list the payments of all steps, so a price or a lesson that changes
 * above must change there too. Last, the server is stopped and its ledger is read straight from
 * the database.
 */
import { join } from 'node:path';
import type { Locator, Page } from '@playwright/test';
import { auditLedger, ofUser, sumsOf } from '../server/data/money/ledger';
import { closeStore, openStore } from '../server/frame/store';
import { GOODS } from '../server/seeds/goods-table';
import { PLANS } from '../server/seeds/plan-table';
import { addPhoto, askButton, askSheet, holdTime, openAskSheet, tapInSheet } from './support/asking';
import { drawStroke, inkOf } from './support/board';
import { applyWithProof, fromMenu, openApplication } from './support/channels';
import { expectOnline } from './support/dispatch';
import { expectBoardPicture, startRecording, stopRecording } from './support/explanation';
import { PEOPLE, answerAlert, expect, expectRoute, test, topModal } from './support/fixtures';
import { exitRoom, roomOf } from './support/lesson';
import type { LocalServer } from './support/local-server';
import { acknowledge, logInOnPage } from './support/login';
import { control } from './support/media-workbench';
import { confirmed, pickRegion } from './support/orders';
import { payInSimulation } from './support/payment';
import { buttonWith, press } from './support/screen';
import { chooseInMenu } from './support/tablet-menu';
import { labelRows, manageLabels } from './support/workspace';

/**
 * The id is what the person logs in with, and the name is what the pages show for the account.
 * Later steps find cards, tasks and list entries by these names.
 */
const PUPIL = { id: '13912340001', name: '用户0001' };
const TEACHER = { id: '13912340002', name: '用户0002' };
const CHANNEL = '晚间数学';
const SERVICE = '一次函数看图说话';
const RED: [number, number, number] = [255, 0, 0];
const BY_BALANCE = { message: '您是否使用余额支付?' };
/**
 * The clock is asked for because holdLesson and the task step move the pages' time by hand. The
 * const assertion keeps the type at true, which would widen to boolean in an object declared apart
 * from its use.
 */
const FOR_LESSONS = { permissions: ['camera', 'microphone'], clock: true as const };

const openTab = (page: Page, name: string) => page.getByRole('tab', { name }).click();

/** Taps the way out of a page or modal and waits until it has gone, since the one beneath has a button of that name too. */
async function leaveBy(exit: Locator): Promise<void> {
  await expect(exit).toHaveCount(1);
  // A locator searches anew at each use and would find the button of the page beneath. The handle
  // stays with this one element, so the wait below ends when exactly this one is hidden. The count
  // of one is awaited first, so that no second button of the name is still around when the handle
  // is taken.
  const element = (await exit.elementHandle())!;
  await exit.click();
  await element.waitForElementState('hidden');
}

const goBack = (page: Page) => leaveBy(buttonWith(page, '返回'));
const closeModal = (page: Page) => leaveBy(control(page, '关闭'));

/**
 * Takes the page as a promise, so that callers can pass on what visitor returns without awaiting
 * it themselves. The consent has to be tapped before the login.
 */
async function logIn(opening: Promise<Page>, server: LocalServer, { id }: { id: string }): Promise<Page> {
  const page = await opening;
  await press(page, '同意');
  await logInOnPage(page, server, id);
  return page;
}

/** From her open ask sheet until both are at home again. */
async function holdLesson(she: Page, he: Page): Promise<void> {
  await askButton(she).click();
  await press(he, '抢 答');
  await expect(roomOf(she)).toBeVisible();
  await expect(he.locator('.pop-view')).toBeVisible();
  // Only his clock jumps by half a minute. Her timer must then show a plain number of seconds
  // before she leaves the room.
  await he.clock.fastForward(30_000);
  await expect(roomOf(she).getByRole('timer')).toHaveText(/^\d+秒$/);
  await exitRoom(she);
  await press(she, '提交评价');
  // Both rooms must be gone before this returns, since the callers go straight on with taps on the
  // pages beneath.
  for (const page of [she, he]) await expect(roomOf(page)).toHaveCount(0);
}

/** The open wallet's total, and its log from the oldest entry on. */
async function expectWallet(page: Page, total: string, log: [title: string, yuan: number][]): Promise<void> {
  // The character before the amount may be neither a minus nor a digit, so an expected 2.00
  // matches neither -2.00 nor 12.00. The title goes into the expression unescaped, which lets a
  // caller begin it with a pattern.
  const rows = log.map(([title, yuan]) => new RegExp(`^\\s*${title}.*[^-\\d]${yuan.toFixed(2)}\\s*$`));
  // The page lists the newest entry first, while callers write the log in the order of events. An
  // array makes toHaveText check the number of rows as well, so an entry too many fails.
  await expect(page.locator('app-balance').getByRole('listitem')).toHaveText(rows.toReversed());
  await expect(page.getByText('总余额')).toHaveText(`总余额 ￥ ${total}`);
}

// Keeps the reviews short that the test has to wait for, of his certificate and of his service.
test.use({ serverEnv: { REVIEW_SECONDS: '1' } });

test('one evening of a new pupil and a new teacher, by taps alone', async ({ visitor, server }) => {
  // Fifteen minutes for the whole evening, since all steps share the time of one test.
  test.setTimeout(900_000);
  const she = await logIn(visitor(FOR_LESSONS), server, PUPIL);
  const he = await logIn(visitor({ ...FOR_LESSONS, device: 'tablet' }), server, TEACHER);

  await test.step('both go through the guide, and he is certified', async () => {
    await press(she, '数学', '提交确认(1)');
    await press(he, '我要答疑', '数学', '提交确认(1)');
    await manageLabels(he);
    await press(he, '新建 数学');
    await he.getByLabel('相册选择').setInputFiles('server/seeds/pictures/certificate.webp');
    await expect(he.getByAltText('证明图片')).toBeVisible();
    await he.getByLabel('自我简介').fill('数学系毕业，带过三届初三。');
    await press(he, '提交认证');
    await expect(buttonWith(he, '新建 数学')).toHaveCount(0);
    await closeModal(he);
    // Nothing announces the end of a review.
    await expect(async () => {
      await press(he, '刷新');
      // The short timeout gives up on a stale list after two seconds, so that the refresh is
      // tapped again. With a long one, a single refresh that came too early would use up the
      // minute.
      await expect(labelRows(he)).toContainText('初级', { timeout: 2000 });
    }).toPass({ timeout: 60_000 });
    // Her first question can only reach him if both are connected by then.
    await expectOnline(server, PUPIL, TEACHER);
  });

  await test.step('she uses up her free tries, tops up and pays for a lesson', async () => {
    // The sheet counts down from three. These lessons cost her nothing, so her wallet log has no
    // entry for them, while his shows three of 2 yuan paid by the platform.
    for (const left of [3, 2, 1]) {
      await openAskSheet(she);
      await expect(askSheet(she)).toContainText(`免费提问还剩${left}次`);
      await addPhoto(she);
      await holdLesson(she, he);
    }
    // The wait is set up before the sheet opens, or the answer with her balance could arrive
    // unnoticed. That balance has to be there when she taps the ask button, which must now turn
    // her away.
    await Promise.all([she.waitForResponse('**/loadUserBalance'), openAskSheet(she)]);
    await addPhoto(she);
    await askButton(she).click();
    await expect(she.getByText('余额不足2元,请充值!')).toBeVisible();
    await press(she, '200', '确认充值');
    await payInSimulation(she);
    await expect(buttonWith(she, '再次充值')).toBeVisible();
    await goBack(she);
    await openAskSheet(she);
    // The photo from before the top-up is still in the sheet, so none is added again. This lesson
    // is the first that she pays for herself.
    await expect(askSheet(she).getByAltText('题目')).toBeVisible();
    await holdLesson(she, he);
  });

  await test.step('a question that he lets pass becomes a task, which he records and she replays', async () => {
    await openAskSheet(she);
    await addPhoto(she);
    // Her time is held before she asks, so the search cannot run out while he is still tapping his
    // refusal. The test then lets the time pass itself.
    const pass = await holdTime(she);
    await askButton(she).click();
    await buttonWith(he, '忽略').click();
    await expect(she.getByRole('dialog', { name: '派单' })).toBeVisible();
    await pass(60);
    await press(she, '发布讲解任务', '确认(10)');
    await expectRoute(she, '/chat');
    // Date.now() is the time of the test process and not of her held page. Setting the system time
    // changes what her page reads as the time but fires no timers.
    await she.clock.setSystemTime(Date.now() + 60_000);

    await press(he, '任务大厅');
    await he.getByRole('article').filter({ hasText: PUPIL.name }).getByText('计件结算').click();
    await answerAlert(he, { message: '您确认承接此单吗?' }, '确认');
    // The photo has to be on the board before the recording starts.
    await expectBoardPicture(he);
    await startRecording(he);
    // Drawn between start and stop, so that the stroke belongs to the recording. The red pixels
    // that her replay is polled for below are its trace.
    await drawStroke(he, [
      { x: 300, y: 400 },
      { x: 450, y: 400 },
    ]);
    await stopRecording(he);
    await press(he, '保存提交');
    await expectRoute(he, '/pad/tea');

    await she.getByText('答疑完毕,点击查看...').click();
    await expect.poll(async () => (await inkOf(she, RED)).pixels, { timeout: 60_000 }).toBeGreaterThan(0);
    await press(she, '退出', '提交评价');
    await expect(she.locator('app-replay')).toHaveCount(0);
    await goBack(she);
  });

  await test.step('she buys a membership and signs him', async () => {
    await openTab(she, '我的');
    await press(she, '钱包');
    await buttonWith(she, '我的套餐').click();
    await press(she, '初中 数学', '开始匹配');
    const plan = she.locator('app-plan-card', { hasText: PLANS.science.title });
    await buttonWith(plan, '包月').click();
    await buttonWith(plan, '确认购买').click();
    await answerAlert(she, BY_BALANCE, '确认');
    await expect(she.locator('app-purchase-card')).toContainText('已生效');
    // Two pages lie above the home, the wallet and the plans, and each takes a tap of its own.
    await goBack(she);
    await goBack(she);

    await openAskSheet(she);
    await tapInSheet(she, '签约答主');
    const card = she.locator('app-answerer-search .card', { hasText: TEACHER.name });
    await buttonWith(card, '申请签约').click();
    await expect(card).toContainText('已签约');
    await goBack(she);

    await press(he, '刷新');
    await buttonWith(he.getByRole('list', { name: '人员列表' }), PUPIL.name).click();
    // Her application alone is not the end of it: he opens the details and confirms, and only then
    // does his side offer to dissolve the contract.
    await press(he, '签约详情', '+ 签 约');
    await answerAlert(he, { message: '您确认通过签约吗？' }, '确认');
    await expect(buttonWith(he, '- 解 约')).toBeVisible();
    await closeModal(he);
  });

  await test.step('he opens a channel; she joins it and asks there', async () => {
    await press(he, '添加频道', '创建新频道', '创建新的频道');
    await he.getByPlaceholder('频道标题').fill(CHANNEL);
    await he.getByPlaceholder('频道简述').fill('每天一道');
    await press(he, '请添加内容并指定收费');
    await he.getByRole('switch', { name: '初中 数学' }).click();
    await buttonWith(he.getByRole('dialog', { name: '内容列表' }), '关闭').click();
    // The select shows the private kind at first. He makes the channel public before she looks for
    // it by search.
    await he.locator('ion-select', { hasText: '私有频道' }).click();
    await he.getByRole('radio', { name: '公共频道-全体可见' }).click();
    await answerAlert(he, { header: '频道类型' }, '确认');
    await press(he, '确认保存');
    await expect(he.getByRole('list', { name: '我的频道' })).toContainText(CHANNEL);

    await openTab(she, '频道');
    await fromMenu(she, '检索加入频道');
    await she.locator('app-channel-search .card', { hasText: CHANNEL }).click();
    await openApplication(she);
    await applyWithProof(she);
    await expect(she.locator('app-channels-apply')).toHaveCount(0);
    await goBack(she);
    await goBack(she);

    // She has only applied so far. He has to let her in before the channel can turn up in her ask
    // sheet.
    await press(he, '添加频道');
    await he.locator('app-channels .card').click();
    await press(he, '学生', '待审核', '通过');
    await answerAlert(he, { header: '操作确认' }, '确认');
    // His modals must be out of the way, because the lesson below needs the answer button on his
    // page.
    await expect(topModal(he)).toHaveCount(0);

    await openAskSheet(she);
    await expect(buttonWith(askSheet(she), `${TEACHER.name} 已签约`)).toBeVisible();
    await tapInSheet(she, CHANNEL);
    // The channel's price replaces the usual 2 yuan, so this lesson stands in both wallet logs
    // with 20.
    await expect(askButton(she)).toHaveText('20元/每题 呼叫答疑');
    await addPhoto(she);
    await holdLesson(she, he);
  });

  await test.step('he publishes a service on his phone, and she buys its video', async () => {
    // The same teacher logs in a second time while his tablet stays open. This page needs neither
    // camera nor clock, as no lesson is held on it.
    const phone = await logIn(visitor(), server, TEACHER);
    await openTab(phone, '我的');
    await phone.getByLabel('答疑模式').click();
    // Labels match by substring unless told otherwise, so the short one would also find longer
    // labels that contain it.
    await phone.getByLabel('发布', { exact: true }).click();
    await phone.getByLabel('标题', { exact: true }).fill(SERVICE);
    await phone.getByRole('textbox', { name: '详细描述' }).fill('先看截距，再看斜率。');
    await phone.getByLabel('添加图片').setInputFiles('e2e/support/question.webp');
    await control(phone, '裁剪').click();
    await expect(phone.getByAltText('图片1')).toBeVisible();
    await phone.getByLabel('添加视频').setInputFiles('server/seeds/videos/parabola.webm');
    // The price of the video in yuan, which returns as 3 in his log and as -3 in hers.
    await phone.getByLabel('视频点播').fill('3');
    await press(phone, '发布知识点服务');
    await expect(phone.locator('mine-my')).toContainText(SERVICE);
    await phone.close();

    // A goods is reviewed too.
    await expect(async () => {
      // Choosing the tabs again loads the list anew, and the loop goes on until the service has
      // passed its review.
      await press(she, '推荐', '数学');
      await expect(buttonWith(she, SERVICE)).toBeVisible({ timeout: 3000 });
    }).toPass({ timeout: 60_000 });
    await buttonWith(she, SERVICE).click();
    await buttonWith(she, '点击支付').click();
    await answerAlert(she, { message: '您确认付费观看吗?' }, '确认');
    await expect(she.locator('#video_player')).toHaveAttribute('src', /^http/);
    await goBack(she);
  });

  await test.step('she buys a product, and its owner agrees to a refund', async () => {
    await buttonWith(she, GOODS.product.title).click();
    await press(she, '直接购买', '添加新地址', '新增地址');
    await she.getByLabel('姓名').fill('王小雨');
    await she.getByLabel('电话').fill(PUPIL.id);
    await she.getByLabel('详细地址').fill('文三路 8 号');
    await pickRegion(she, '省', '浙江省');
    await pickRegion(she, '市', '杭州市');
    await pickRegion(she, '区', '西湖区');
    await press(she, '保存', '选择');
    await buttonWith(she, '立即支付').click();
    await answerAlert(she, BY_BALANCE, '确认');
    await expectRoute(she, '/phone/home');

    // The product belongs to this teacher and not to the one of the evening, so its sale and
    // refund leave no trace in his wallet log.
    const owner = await logIn(visitor(), server, PEOPLE.teacher);
    await expect(owner.getByRole('tab', { name: '我的' })).toBeVisible();
    // The owner must be connected before she asks for the refund, since the message about it is
    // expected in his open chat list.
    await expectOnline(server, PUPIL, PEOPLE.teacher);
    await openTab(she, '我的');
    await press(she, '订单');
    await confirmed(she, '申请退款');
    await expect(owner.locator('app-chats')).toContainText(`买家申请退款：${GOODS.product.title}`);
    await goBack(owner);
    await openTab(owner, '我的');
    await press(owner, '订单', '我卖');
    // With its count, whose arrival chooses a tab of its own.
    await buttonWith(owner, /退款\/售后 \d/).click();
    const order = owner.getByRole('article').first();
    await expect(order).toContainText('退款-待处理');
    await confirmed(order, '退款操作', '同意退款');
    await expect(order).toContainText('退款-已同意');
    await goBack(she);
  });

  await test.step('he cashes out, and every fen is accounted for', async () => {
    await chooseInMenu(he, '我的余额');
    await press(he, '提现');
    // Three free lessons at 2, the paid lesson and the recorded task at 2 each, the channel lesson
    // at 20 and the video at 3: 6 + 4 + 20 + 3 = 33.
    await expect(he.getByText('可提现:33.00 元')).toBeVisible();
    await press(he, '全部');
    for (const field of ['提现账号', '账号确认']) await he.getByLabel(field).fill('li@example.com');
    await he.getByLabel('真实姓名').fill('李明');
    await press(he, '申请提现');
    await acknowledge(he, '提现成功');
    await expectWallet(he, '0.00', [
      ...Array(3).fill(['数学答疑收入（平台支付）', 2]),
      ['数学答疑收入', 2],
      ['数学答疑收入', 2],
      ['数学答疑收入', 20],
      [SERVICE, 3],
      ['提现', -33],
    ]);

    await press(she, '钱包');
    // From the 200 go 2 + 2 + 60 + 20 + 3 = 87, which leaves 113. The product's 19.9 went out and
    // came back, but both movements must stay in the log.
    await expectWallet(she, '113.00', [
      ['充值', 200],
      ['数学提问', -2],
      ['数学提问', -2],
      [`购买${PLANS.science.title}`, -60],
      ['数学提问', -20],
      [SERVICE, -3],
      [`.*${GOODS.product.title}`, -19.9],
      ['订单退款', 19.9],
    ]);

    // The test process opens the database file itself, so the server has to let go of it first.
    await server.stop();
    openStore(join(server.env['DATA_DIR'], 'records.db'));
    // Neither function is handed a store: both read the one that openStore has opened, so they
    // must run before closeStore. The results are compared only after closing, so a failed
    // expectation leaves nothing open.
    const books = { faults: auditLedger(), hers: sumsOf(ofUser(PUPIL.id)) };
    closeStore();
    // The ledger counts in fen, hence 113_00 for the 113.00 yuan on her page.
    expect(books).toEqual({ faults: [], hers: { usable: 113_00, frozen: 0, onway: 0 } });
  });
});
