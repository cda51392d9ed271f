/*
 * Plays the pairing of pupils with children on a public roster in a real browser, from a child's
 * application through messages and payment to cancelling. Several tests keep two or three people
 * signed in at once, so what one does on a page is checked on another's. Steps that belong to
 * staff, or that another test already covers through the form, go straight to the server, and the
 * open pages must then catch up. The server's review time is set per group, because one group
 * needs an application to stay pending and the other needs it approved at once.
 */
import type { Page } from '@playwright/test';
import { PAIR, PROJECTS, ROSTER } from '../../server/seeds/pairing/pairing-table';
import { walletOf } from '../support/asking';
import { uploadQuestionPhoto } from '../support/dispatch';
import { PEOPLE, answerAlert, expect, expectRoute, expectToast, test, topModal } from '../support/fixtures';
import { acknowledge } from '../support/login';
import { rosterEntries, signedContract } from '../support/pairing';
import { payInSimulation } from '../support/payment';
import { quarteredPicture } from '../support/sample-files';
import { buttonWith, press } from '../support/screen';

const { pupil, secondPupil, pupilWithoutMoney, blankPupil: child, teacher } = PEOPLE;
/**
 * Serves as form input, as request body and as the list of secrets searched for in another pupil's
 * traffic. A field added here is therefore checked for leaks too, so its value must not be a text
 * that the roster shows to everybody.
 */
const CONTACT = { contactName: '王大山', contactTel: '13912345678', address: '云南省大理州云龙县诺邓镇山前村12号' };
const [[LONGEST_WAITING]] = ROSTER;
const path = '/#/dravelon';

const ownPairing = (page: Page, name: string) => page.locator('.pairing', { hasText: name });
const rosterRows = (page: Page) => page.locator('app-public-roster').getByRole('listitem');
/**
 * Scoped to one screen because screens lie on top of each other and each may have its own way out;
 * the click fails if the pattern matches two buttons.
 */
const leave = (page: Page, screen: string) => buttonWith(page.locator(screen), /^(返回|关闭)$/).click();
const acknowledgePayment = (page: Page) =>
  answerAlert(page, { header: '支付成功', message: '恭喜您,支付成功!' }, '确认');

/**
 * Scrolling to the end marker makes the list fetch more, so one scroll may not be enough. The
 * inner wait is cut to one second so that a wrong count leads to another scroll instead of using
 * up the whole time on a list that has stopped growing.
 */
async function expectRosterToEndWith(page: Page, count: number): Promise<void> {
  await expect(async () => {
    await page.locator('app-public-roster app-list-end').scrollIntoViewIfNeeded();
    await expect(rosterRows(page)).toHaveCount(count, { timeout: 1000 });
  }).toPass();
}

/**
 * Covers refused and accepted messages alike: the caller names the toast, and that alone tells
 * which outcome is expected.
 */
async function write(page: Page, text: string, toast: string): Promise<void> {
  await page.getByLabel('对小伙伴的留言').fill(text);
  await press(page, '留言');
  await expectToast(page, toast);
}

test.describe('before a review has ended', () => {
  // An hour outlasts the test, so the application is still waiting for review when it is opened
  // again at the end.
  test.use({ serverEnv: { REVIEW_SECONDS: '3600' } });

  test('a pupil applies to the roster and finds the application again', async ({ user }) => {
    const page = await user(child, { path });
    await buttonWith(page, '申请登记').click();
    await expect(page.getByText('待提交')).toBeVisible();
    // Submitted while still empty, to see that a missing name stops it before anything is sent.
    await press(page, '保存提交');
    await acknowledge(page, '请填写正确的联系人姓名');

    await page.getByLabel('姓名').fill(CONTACT.contactName);
    await page.getByLabel('电话').fill(CONTACT.contactTel);
    await page.getByLabel('地址').fill(CONTACT.address);
    await page.locator('ion-select', { hasText: '无网络' }).click();
    await page.getByRole('radio', { name: '4G/5G' }).click();
    await answerAlert(page, {}, '确认');

    const pictures = page.getByAltText('证明图片');
    const picture = await quarteredPicture(60, 40);
    // Each upload waits for its picture to appear before the next begins. The sixth attempt below
    // thus meets exactly five pictures and must be refused; deleting one leaves the four expected
    // after reopening.
    for (let count = 1; count <= 5; count++) {
      await page.getByLabel('添加图片').setInputFiles(picture);
      await expect(pictures).toHaveCount(count);
    }
    await page.getByLabel('添加图片').setInputFiles(picture);
    await expectToast(page, '最多只能上传5张证明图片');
    await buttonWith(page, '删除图片').first().click();

    // Made in the page, since a file of this size can't be handed over from memory.
    await page.getByLabel('添加视频').evaluate((chooser: HTMLInputElement) => {
      // A file input takes only a FileList, which a DataTransfer can supply. The size is
      // 52,428,801 bytes, one more than 50M, so it tests the limit itself. Setting files from
      // script fires no change event, hence the one dispatched by hand.
      const chosen = new DataTransfer();
      chosen.items.add(new File([new Uint8Array(50 * 1024 * 1024 + 1)], 'long.mp4', { type: 'video/mp4' }));
      chooser.files = chosen.files;
      chooser.dispatchEvent(new Event('change'));
    });
    await answerAlert(page, { header: '警示', message: '视频文件最大50M,请缩短录像时间' }, '确认');
    await page
      .getByLabel('添加视频')
      .setInputFiles({ name: 'a.mp4', mimeType: 'video/mp4', buffer: Buffer.from('film') });
    await expect(buttonWith(page, '播放视频')).toBeVisible();

    // The wait is set up before the press and awaited after it; the other way round, a fast
    // request could be over before anyone listened.
    const sent = page.waitForRequest(/dravelonRoster\/apply/);
    await press(page, '保存提交');
    await expectToast(page, '申请成功,敬请留意工作人员的回访电话!');
    expect((await sent).postDataJSON()).toMatchObject({ netType: '4G', video: expect.stringMatching(/\/needy\/\w+$/) });
    // Looks at the raw body, so the pupil's id is found under whatever field name it might be
    // sent.
    expect((await sent).postData()).not.toContain(child.id);

    await leave(page, 'app-needy');
    await buttonWith(page, '申请登记').click();
    await expect(page.getByText('待审核')).toBeVisible();
    await expect(page.getByLabel('地址')).toHaveValue(CONTACT.address);
    await expect(pictures).toHaveCount(4);
  });
});

test.describe('with quick reviews', () => {
  // One second lets the approval arrive while the test polls for it.
  test.use({ serverEnv: { REVIEW_SECONDS: '1' } });

  test('a city pupil finds a child on the roster, they write to each other, and she pays by WeChat', async ({
    server,
    user,
  }) => {
    test.slow();
    const application = {
      ...CONTACT,
      kinds: '1',
      netType: '4G',
      pics: await uploadQuestionPhoto(server, child),
      video: '',
    };
    await server.ok(child.id, 'POST /velko/dravelonRoster/apply', application);
    // Approval comes with a delay, and the row counts below include this child, so no page is
    // opened until the roster has the entry.
    await expect.poll(() => rosterEntries(server, child.name)).toHaveLength(1);

    const his = await user(child, { path: '/#/dravelon/needy' });
    await expect(his.getByText('审核通过', { exact: true })).toBeVisible();
    await expect(buttonWith(his, /保存提交|申请结对子/)).toHaveCount(0);

    const hers = await user(secondPupil, { path });
    // Holds promises because the handler can't wait for a body; they are awaited together before
    // the search for secrets. The address of every response is kept, but bodies only for the API.
    const seen: Promise<string>[] = [];
    hers.on('response', (answer) => {
      seen.push(Promise.resolve(answer.url()));
      if (answer.url().includes('/prod-api/')) seen.push(answer.text());
    });
    await buttonWith(hers, '名册公示').click();
    await expectRosterToEndWith(hers, ROSTER.length + 1);
    await hers.getByPlaceholder('请输入姓名').fill('无此人');
    await expect(hers.getByText('哇，没有找到任何记录...')).toBeVisible();
    await hers.getByRole('searchbox').clear();
    await expectRosterToEndWith(hers, ROSTER.length + 1);
    await press(hers, '地址');
    await hers.getByPlaceholder('请输入地址').fill('定西');
    // A list of patterns also fixes the number and order of rows: three match the address, and the
    // filter for free ones must then drop just the first, who is already paired.
    await expect(rosterRows(hers)).toHaveText([/马青山.*已组队/, /李麦穗.*可组队/, /牛冬冬/]);
    await hers.getByText('只看可组队的').click();
    await expect(rosterRows(hers)).toHaveText([/李麦穗/, /牛冬冬/]);
    // Switched off again, since the filter would hide the child's row once it is marked as paired.
    // The search is still by address, so the next text finds the child through the province and
    // prefecture in CONTACT.
    await hers.getByText('只看可组队的').click();
    await hers.getByRole('searchbox').fill('大理');

    await buttonWith(hers, child.name).click();
    await expect(hers.getByText('已作脱敏处理')).toBeVisible();
    // Of 13912345678 only the first three and last four digits remain.
    await expect(hers.getByText('139****5678')).toBeVisible();
    await expect(hers.locator('app-needy').getByText('未找到相应记录...')).toBeVisible();
    const everything = [hers.url(), ...(await Promise.all(seen))].join();
    hers.removeAllListeners('response');
    // The child's name is left out of the secrets because the roster itself shows it.
    for (const secret of [child.id, ...Object.values(CONTACT)]) expect(everything).not.toContain(secret);
    await press(hers, '申请结对子');
    await expectToast(hers, '提交成功,敬请留意工作人员的回访电话!');
    await leave(hers, 'app-needy');
    await expect(rosterRows(hers)).toHaveText([/新同学.*已组队/]);

    const contractPath = `/#/dravelon/contract?id=${await signedContract(server, secondPupil, child.name)}`;
    await his.goto(contractPath);
    await write(his, '', '请认真填写匹配要求');
    // The bracket and the line break are there to be damaged: the exact comparison below fails if
    // the text is taken for markup or put on one line. It reads innerText because toContainText
    // and its kind fold whitespace.
    await write(his, '为什么 a<b ？\n谢谢', '操作成功');
    await leave(hers, 'app-public-roster');
    await ownPairing(hers, child.name).click();
    // One character over the limit is refused, and exactly 200 are accepted.
    await write(hers, '好'.repeat(201), '请认真填写匹配要求');
    await write(hers, '好'.repeat(200), '操作成功');
    await expect(hers.getByText('小伙伴的留言:')).toBeVisible();
    expect(await hers.locator('.letter').innerText()).toBe('为什么 a<b ？\n谢谢');
    // His page was loaded before she wrote, so it has to fetch the contract again to show her
    // message.
    await his.reload();
    await expect(his.locator('app-pair-messages')).toContainText(`小伙伴的要求:${'好'.repeat(200)}`);
    await expect(buttonWith(his, /支付|解除/)).toHaveCount(0);

    // Knowing the address of a contract shows a third person the equipment, but neither message
    // nor any button to act on it.
    const outsider = await user(teacher, { path: contractPath });
    await expect(outsider.getByText('智能台灯+学习Pad', { exact: true })).toBeVisible();
    await expect(outsider.locator('app-contract')).not.toContainText(/小伙伴的|a<b|好好/);
    await expect(buttonWith(outsider, /支付|解除|留言/)).toHaveCount(0);

    // A draft left unsaved on purpose: it must survive the abandoned payment, the successful one
    // and the refresh of the contract's state that follows.
    await hers.getByLabel('对小伙伴的留言').fill('还没写完');
    await press(hers, '支付帮扶设备款');
    await answerAlert(hers, { header: '选择支付方式' }, '支付宝支付');
    await payInSimulation(hers, '放弃');
    await answerAlert(hers, { header: '支付失败' }, '确认');
    await press(hers, '支付帮扶设备款');
    await answerAlert(hers, { header: '选择支付方式' }, '微信支付');
    await payInSimulation(hers);
    await acknowledgePayment(hers);
    await expect(buttonWith(hers, '支付帮扶设备款')).toBeHidden();
    await expect(hers.getByText('设备款已付，等待发货')).toBeVisible();
    await expect(hers.getByLabel('对小伙伴的留言')).toHaveValue('还没写完');
  });

  for (const device of ['phone', 'tablet'] as const) {
    test(`on a ${device} a pupil pairs in a project, pays from the balance and cancels`, async ({ server, user }) => {
      test.slow();
      // The balance before the test is the yardstick: 128 less after paying, the same again after
      // cancelling. Starting from 500, say, that is 372 and then 500.
      const { usable } = await walletOf(server, pupil);
      const page = await user(pupil, { device, path });
      const listed = (section: string) => buttonWith(page.getByRole('region', { name: section }), LONGEST_WAITING);
      const requests: string[] = [];
      // Requests of other kinds add an empty string, which the later filter drops. What remains
      // must be one apply and one generateOrder, although both buttons are tapped twice.
      page.on('request', (request) => requests.push(/Contract\/(apply|generateOrder)/.exec(request.url())?.[1] ?? ''));
      // Both clicks run in a single script, so the page has no chance to redraw or disable the
      // button between them; only its own guard can stop the second.
      const tapTwice = (name: string) =>
        page.getByText(name, { exact: true }).evaluate((target: HTMLElement) => [target.click(), target.click()]);

      await press(page, '什么是Mireval计划？');
      await expect(page.getByRole('heading', { name: '什么是Mireval计划？' })).toBeVisible();
      await leave(page, 'app-discover');

      await press(page, PROJECTS.signing.title);
      await expect(page.getByRole('heading', { name: '前调' })).toBeVisible();
      await press(page, '结对子(6)');
      await expect(listed('待签约')).toBeVisible();
      await tapTwice('申请结对子');
      await expectToast(page, '申请成功,敬请留意工作人员的联系电话!');
      await expect(buttonWith(page, '申请结对子')).toBeDisabled();
      // Signing happens on the server while the page is open, so the list she returns to must have
      // picked up the new state by itself.
      await signedContract(server, pupil, LONGEST_WAITING);
      await leave(page, 'app-dravelon-detail');

      await expect(ownPairing(page, LONGEST_WAITING).getByText('待支付', { exact: true })).toBeVisible();
      await ownPairing(page, LONGEST_WAITING).click();
      await tapTwice('支付帮扶设备款');
      await answerAlert(page, { message: '您是否使用余额支付?' }, '确认');
      await acknowledgePayment(page);
      expect(await walletOf(server, pupil)).toMatchObject({ usable: usable - 128 });
      expect(requests.filter(Boolean)).toEqual(['apply', 'generateOrder']);
      await leave(page, 'app-contract');

      await press(page, PROJECTS.signing.title);
      await press(page, '结对子(6)');
      await listed('已签约').click();
      await press(page, '解除结队子');
      await answerAlert(page, { header: '解约后数据不可恢复', message: '是否继续?' }, '继续');
      await expect(listed('待签约')).toBeVisible();
      await expect(page.locator('app-contract')).toHaveCount(0);
      await leave(page, 'app-dravelon-detail');
      // One pattern means one pairing: the cancelled one is gone and the one she had before is
      // untouched.
      await expect(page.locator('.pairing')).toHaveText([new RegExp(pupilWithoutMoney.name)]);
      expect(await walletOf(server, pupil)).toMatchObject({ usable });
    });
  }
});

test('where nobody waits, an applicant states a wish and can withdraw', async ({ server, user }) => {
  // This project has no child waiting, so the application yields an entry without a partner's
  // name, found below by its status text.
  await server.ok(pupilWithoutMoney.id, 'POST /velko/dravelonContract/apply', { projectId: PROJECTS.begun.id });
  const page = await user(pupilWithoutMoney, { path });
  await expect(ownPairing(page, pupil.name)).toBeVisible();
  await ownPairing(page, '帮扶对接中...').click();
  await page.getByLabel('对小伙伴的要求').fill('希望是同年级的');
  await press(page, '提交要求');
  await expectToast(page, '操作成功');

  // Another id in the address is another contract: nothing typed for the first may be saved into it.
  const first = page.url();
  // Only the part after the hash changes, so the browser doesn't reload and the state of the
  // running page lives on. That makes it possible for a typed text to stray into the other
  // contract.
  await page.goto(`/#/dravelon/contract?id=${PAIR.id}`);
  await expect(page.getByRole('textbox')).toHaveValue(PAIR.countrymanContent);
  await page.goto(first);
  await expect(page.getByRole('textbox')).toHaveValue('希望是同年级的');

  await press(page, '撤消申请');
  await answerAlert(page, { header: '解约后数据不可恢复' }, '继续');
  await expectRoute(page, '/dravelon');
  await expect(page.locator('.pairing')).toHaveText([new RegExp(pupil.name)]);
});

test('on a tablet an entry opens above the roster, which learns of the pairing', async ({ user }) => {
  const page = await user(secondPupil, { device: 'tablet', path });
  await buttonWith(page, '名册公示').click();
  await buttonWith(page, LONGEST_WAITING).click();
  await expect(topModal(page).getByRole('article')).toHaveCount(3);
  // The entry is a second modal over the roster's, not a replacement, so closing it uncovers the
  // roster in the state it has by then.
  await expect(page.locator('ion-modal')).toHaveCount(2);
  await press(page, '申请结对子');
  await expect(buttonWith(page, '申请结对子')).toBeHidden();
  await leave(page, 'app-needy');
  // Nothing has been reloaded or searched again; the row must have changed beneath the open entry.
  await expect(buttonWith(topModal(page), LONGEST_WAITING)).toContainText('已组队');
  await leave(page, 'app-public-roster');
  await expect(ownPairing(page, LONGEST_WAITING)).toBeVisible();
  // The modals leave the address alone, so it still names the page they were opened from.
  await expectRoute(page, '/dravelon');

  // Opened by its address, the page has none beneath it, and leads home.
  await leave(page, 'app-projects');
  await expect(page.locator('app-projects')).toHaveCount(0);
});
