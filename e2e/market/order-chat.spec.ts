import type { Page } from '@playwright/test';
import type { Data } from '@/records/api-response';
import type { ChatSession } from '@/records/chat';
import { ORDERS, ORDER_CHAT } from '../../server/seeds/order-table';
import { attach, attachOversized, messages, say, speak, textBox } from '../support/chat';
import { expectOnline } from '../support/dispatch';
import { PEOPLE, answerAlert, expect, expectRoute, expectToast, test } from '../support/fixtures';
import { control } from '../support/media-workbench';
import { filmedVideo, numberedPdf, quarteredPicture } from '../support/sample-files';
import { press } from '../support/screen';

const { pupil, teacher, thirdTeacher } = PEOPLE;

test.use({ serverEnv: { NUMBER_IDS: '1' } });

const header = (page: Page) => page.locator('chat-order header');

test('buyer and seller talk about an order', async ({ user, server }) => {
  const order = ORDERS.unappraised;
  const path = `/#/order/detail?id=${order.id}`;
  const [buyer, seller] = await Promise.all([
    user(pupil, { path, permissions: ['camera', 'microphone'] }),
    user(teacher, { path: `${path}&salesman=true` }),
  ]);
  await press(buyer, '联系客服');
  await press(seller, '联系买家');
  await expect(header(buyer)).toHaveText('待接单');
  await expect(header(seller)).toContainText('指派');
  await expectOnline(server, pupil, teacher);

  await say(buyer, '老师在吗');
  await expect(messages(seller)).toHaveText([/老师在吗/]);
  const summary = buyer.getByRole('dialog', { name: '订单详情' });
  await press(buyer, '订单详情');
  await expect(summary).toContainText(/错题本套装.*已完成.*￥64\.9/);
  await say(seller, '在的');
  await expect(messages(buyer)).toHaveCount(2);
  await buyer.evaluate(() => history.back());
  await expect(summary).toBeHidden();
  await expect(messages(buyer)).toHaveText([/老师在吗/, /在的/]);
  await expect(header(buyer)).toContainText(teacher.name);

  await press(seller, '返回');
  await expect(textBox(seller)).toBeHidden();
  await attach(buyer, '相册', await quarteredPicture(800, 600));
  await control(buyer, '裁剪').click();
  await expect(messages(seller).getByAltText('图片', { exact: true })).toBeVisible();

  await press(buyer, '语音输入');
  await speak(buyer);
  await press(buyer, '发送');
  await expect(messages(seller).locator('audio')).toBeAttached();
  await attach(seller, '视频', await filmedVideo(buyer));
  await expect(buyer.getByRole('button', { name: 'film.webm' })).toBeVisible();
  await attach(seller, '文件', numberedPdf(1));
  await expect(buyer.getByRole('button', { name: 'Notes.PDF' })).toBeVisible();
  await Promise.all([expectToast(buyer, '文件不能超过50M'), attachOversized(buyer, '文件')]);

  await messages(buyer).first().getByRole('button', { name: '撤消' }).click();
  await answerAlert(buyer, { header: '撤销确认', message: '您确认撤销吗?' }, '确认');
  await expect(messages(buyer).first()).toContainText('在的');
  const unread = async ({ id }: { id: string }) =>
    (await server.ok<Data<ChatSession>>(id, 'POST /velko/chat/newSession', { order })).data.count;
  await expect.poll(() => Promise.all([pupil, teacher].map(unread))).toEqual([0, 0]);
});

test('the owner hands a chat to his staff, whose line reaches a buyer who is back from complaining', async ({
  user,
}) => {
  const path = `/#/chat?sessionId=${ORDER_CHAT.id}`;
  const [buyer, owner, staff] = await Promise.all([
    user(pupil, { path }),
    user(teacher, { path: `/#/order/detail?id=${ORDERS.shipped.id}&salesman=true` }),
    user(thirdTeacher, { path, device: 'tablet' }),
  ]);
  await expect(staff.getByRole('button', { name: '会话不存在 重试' })).toBeVisible();
  await expect(messages(staff)).toHaveCount(0);

  await press(buyer, '投诉');
  await expectRoute(buyer, new RegExp(`/complaint\\?questionId=${ORDERS.shipped.id}&isStu=true`));
  await expect(textBox(buyer)).toBeHidden();
  await press(buyer, '返回');
  await expect(buyer.getByText('投诉举报')).toHaveCount(0);

  const member = owner.getByRole('dialog', { name: '指派客服' }).getByRole('button', { name: thirdTeacher.name });
  await press(owner, '联系买家');
  await press(owner, '指派');
  await expect(member).toHaveText(thirdTeacher.name);
  await member.click();
  await expectRoute(owner, '/order/detail');
  await expect(textBox(owner)).toHaveCount(0);

  // Without its push, a line has only the room to travel by.
  await staff.route('**/sendPtpMessage', (route) => route.fulfill({ json: { code: 200 } }));
  await staff.getByRole('button', { name: '重试' }).click();
  await expect(messages(staff)).toHaveCount(5);
  await expect(staff.getByRole('button', { name: '订单详情' })).toBeVisible();
  await say(staff, '我来帮你处理');
  await expect(messages(buyer).last()).toContainText('我来帮你处理');
  await expect(header(buyer)).toContainText(thirdTeacher.name);

  await press(owner, '联系买家');
  await press(owner, '指派');
  await expect(member).toContainText('当前处理');
});
