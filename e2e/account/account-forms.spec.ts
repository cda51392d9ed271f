import type { Page } from '@playwright/test';
import type { PageName } from '@/services/core/page-link';
import type { Device } from '../support/devices';
import { PEOPLE, answerAlert, expect, expectRoute, expectToast, test } from '../support/fixtures';
import { holdRequests, loseAnswers } from '../support/weak-line';

const HOMES = { phone: '/phone/home', tablet: '/pad/stu' };

/** Opens a screen above the home: by its route on a phone, as a modal on a tablet. */
async function open(page: Page, device: Device, screen: PageName, data = {}): Promise<void> {
  await expectRoute(page, HOMES[device]);
  await page.evaluate(([screen, data]) => void workbench.links.open(screen, data), [screen, data] as const);
}

async function expectBackHome(page: Page, device: Device): Promise<void> {
  await expect(page.locator('app-account-page')).toHaveCount(0);
  await expectRoute(page, HOMES[device]);
}

/** The bodies that the page posts to this operation from now on. */
function sentTo(page: Page, operation: string): unknown[] {
  const bodies: unknown[] = [];
  page.on('request', (sent) => sent.url().endsWith(operation) && bodies.push(sent.postDataJSON()));
  return bodies;
}

function refuseOnce(page: Page, operation: string, msg: string): Promise<unknown> {
  return page.route(`**${operation}`, (route) => route.fulfill({ json: { code: 500, msg } }), { times: 1 });
}

for (const device of ['phone', 'tablet'] as const) {
  test(`a password is changed on a ${device}`, async ({ user, server }) => {
    const { id } = PEOPLE.pupil;
    const code = await server.requestSmsCode(id);
    await server.send('POST /velko/login/resetPwd', { userId: id, code, userPwd: 'old-pass', userPwd2: 'old-pass' });
    // A new password ends the logins from before.
    const page = await user(PEOPLE.pupil, { device });
    await open(page, device, 'changePwd');

    const fields = page.locator('app-change-pwd input');
    const submit = async (...texts: string[]) => {
      for (const [index, text] of texts.entries()) await fields.nth(index).fill(text);
      await fields.last().press('Enter');
    };
    for (const [old, fresh, again, toast] of [
      ['', 'new-pass', 'new-pass', '请输入原密码'],
      ['old-pass', 'new-pass', '', '请输入新密码'],
      ['old-pass', 'new-pass', 'new-pass ', '新密码两次输入不一致'],
      ['wrong', 'new-pass', 'new-pass', '原密码不正确'],
    ]) {
      await Promise.all([expectToast(page, toast), submit(old, fresh, again)]);
    }
    await page.getByRole('button', { name: '显示密码' }).last().click();
    await expect(page.locator('app-change-pwd input[type=text]')).toHaveCount(3);

    await loseAnswers(page, '**/changePwd', { times: 1 });
    await Promise.all([expectToast(page, '请求失败'), submit('old-pass')]);
    await submit('old-pass');
    await answerAlert(page, { header: '提示', message: '密码修改成功' }, '确认');
    await expectBackHome(page, device);
    await server.ok(id, 'POST /velko/user/changePwd', { userPwd: 'new-pass', userPwd2: '123456', userPwd3: '123456' });
  });

  test(`feedback is sent from a ${device}, and kept while it is refused`, async ({ user }) => {
    const page = await user(PEOPLE.pupil, { device });
    const sent = sentTo(page, '/velko/user/feedback');
    await open(page, device, 'feedback');
    const text = page.getByLabel('描述内容');
    const submit = page.getByRole('button', { name: '提交反馈' });

    await text.fill('字'.repeat(301));
    await Promise.all([expectToast(page, '问题描述超过300汉字,请检查!'), submit.click()]);
    await page.getByRole('button', { name: '清空' }).click();
    await Promise.all([expectToast(page, '请输入描述内容'), submit.click()]);

    const description = '字'.repeat(300);
    await text.fill(description);
    await refuseOnce(page, '/velko/user/feedback', '请稍后再试');
    await submit.click();
    await answerAlert(page, { header: '错误', message: '请稍后再试' }, '确认');

    await page.locator('ion-select').click();
    await page.getByRole('radio', { name: '改进建议' }).click();
    await answerAlert(page, { header: '描述' }, '确定');
    await submit.dblclick();
    await answerAlert(page, { header: '提示', message: '感谢您的反馈，祝您生活愉快!' }, '确认');
    await expectBackHome(page, device);
    expect(sent).toMatchObject([
      { kinds: '操作不便', description },
      { kinds: '改进建议', description },
    ]);
  });

  test(`complaints about a question and about a message go their own ways from a ${device}`, async ({ user }) => {
    const page = await user(PEOPLE.pupil, { device });
    const [general, chat] = [sentTo(page, '/complaint/push'), sentTo(page, '/complaint/chat')];
    const submit = page.getByRole('button', { name: '提交投诉' });
    const question = { questionId: '7', isStu: true };

    await open(page, device, 'complaint', question);
    await page.getByLabel('描述内容').fill('没有讲清楚');
    await submit.click();
    await answerAlert(page, { header: '提示', message: '提交成功!' }, '确认');
    await expectBackHome(page, device);
    const routeDefaults = { kinds: 'P', relationType: 'A', relationId: '', toId: null, toName: null };
    expect(general).toMatchObject([{ ...question, cause: '没有讲清楚', ...(device === 'phone' && routeDefaults) }]);

    const message = { ...question, relationType: 'C', relationId: '3', toId: PEOPLE.teacher.id, toName: '陈老师' };
    await open(page, device, 'complaint', message);
    await page.locator('ion-select').click();
    await page.getByRole('radio', { name: '答疑完全没有解决问题' }).click();
    await expect(page.locator('ion-popover')).toHaveCount(0);
    await page.getByLabel('描述内容').fill('答非所问');
    await refuseOnce(page, '/complaint/chat', '请稍后再试');
    await submit.click();
    await answerAlert(page, { header: '错误', message: '请稍后再试' }, '确认');
    await submit.click();
    await answerAlert(page, { header: '提示', message: '提交成功!' }, '确认');
    expect(chat.at(-1)).toMatchObject({ ...message, kinds: 'B', cause: '答非所问' });
  });

  const logOff = async (page: Page, answer: string) => {
    await page.getByRole('button', { name: '确认注销' }).click();
    await answerAlert(page, { header: '注销确认', message: '您确认注销账号吗？' }, answer);
  };

  test(`an account with a membership can't be deleted from a ${device}`, async ({ user, server }) => {
    const page = await user(PEOPLE.pupil, { device });
    const sent = sentTo(page, '/velko/user/logoff');
    await open(page, device, 'logoff');
    await logOff(page, '取消');
    await logOff(page, '确认');
    await answerAlert(page, { header: '提示', message: '账号还有生效中的套餐' }, '确认');

    await expect(page.getByRole('heading', { name: '账号注销', exact: true })).toBeVisible();
    expect(sent).toEqual([{ userId: '', code: '', pwd: '', pwd2: '', times: 0, timeInfo: '' }]);
    await server.ok(PEOPLE.pupil.id, 'GET /velko/userProfile/self');
  });

  test(`an account without money is deleted from a ${device}, and its number starts anew`, async ({ user, server }) => {
    const { id } = PEOPLE.pupilWithoutMoney;
    const page = await user({ id }, { device });
    const otherDevice = await server.loginAgain(id);
    await open(page, device, 'settings');
    await page.getByRole('button', { name: '账户注销' }).click();
    await logOff(page, '确认');

    await answerAlert(page, { header: '提示', message: '账号注销成功' }, '确认');
    await expectRoute(page, '/login');
    await expect(page.locator('ion-modal, app-account-page')).toHaveCount(0);
    expect(await server.send('GET /velko/userProfile/self', undefined, otherDevice.token)).toMatchObject({ code: 401 });
    expect(await server.loginAgain(id)).toMatchObject({ userType: 'NEW', userName: '用户0003' });
  });
}

test('an answer that comes after the user has gone back leaves the page beneath where it is', async ({ user }) => {
  const page = await user(PEOPLE.pupil);
  const line = await holdRequests(page, '**/velko/user/feedback');
  await open(page, 'phone', 'settings');
  await page.getByRole('button', { name: '问题反馈' }).click();
  await page.getByLabel('描述内容').fill('有点慢');
  await page.getByRole('button', { name: '提交反馈' }).click();
  await page.locator('app-feedback').getByRole('button', { name: '返回' }).click();
  await expect(page.locator('app-feedback')).toHaveCount(0);

  await line.mend();
  await answerAlert(page, { message: '感谢您的反馈' }, '确认');
  await expectRoute(page, '/settings');
});
