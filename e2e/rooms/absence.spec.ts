import type { Page } from '@playwright/test';
import { HOUR } from '../../server/frame/time';
import { addPhoto, askButton, openAskSheet, posted, tapInSheet, walletOf } from '../support/asking';
import { expectOnline, questionOf } from '../support/dispatch';
import { PEOPLE, answerAlert, expect, expectRoute, test } from '../support/fixtures';
import { TABLET, exitRoom, meet, openWithCamera, roomOf, startClocks, time } from '../support/lesson';
import { button } from '../support/screen';

const { pupil, teacher } = PEOPLE;
const TWO_MINUTES = 120_000;

const secondsOn = async (page: Page) => parseInt((await time(page).textContent()) ?? '');

test('she stands on her home screen after "back", and pays no minute until she is in the lesson again', async ({
  user,
  server,
}) => {
  const { usable, frozen } = await walletOf(server, pupil);
  const { she, he, id } = await meet(user, server, { batch: '1' });
  await startClocks(he, she);
  const oneMinute = { usable: usable - 1, frozen: frozen + 1 };
  await expect.poll(() => walletOf(server, pupil)).toMatchObject(oneMinute);

  await she.goBack();
  await expectRoute(she, '/phone/home');
  await expect.poll(async () => (await questionOf(server, pupil, id)).timing?.isReaderIn).toBeUndefined();
  await server.crash(TWO_MINUTES);
  await expect(time(he)).toHaveText('等待对方');
  expect(await walletOf(server, pupil)).toMatchObject(oneMinute);

  await she.evaluate((questionId) => workbench.links.go('chat', { questionId }), id);
  await button(she, '重进').click();
  for (const page of [she, he]) await expect(time(page)).toHaveText(/^\d+秒$/);
  await expect.poll(async () => Math.abs((await secondsOn(she)) - (await secondsOn(he)))).toBeLessThan(3);
  expect(await walletOf(server, pupil)).toMatchObject(oneMinute);
});

test('when both have closed their browsers, the question waits for her rating in the chat', async ({
  user,
  server,
}) => {
  const { frozen } = await walletOf(server, pupil);
  const { she, he, id } = await meet(user, server);
  await startClocks(he, she);
  const timing = async () => (await questionOf(server, pupil, id)).timing;
  // Less is no lesson.
  await expect.poll(async () => (await timing())?.seconds).toBeGreaterThanOrEqual(1);
  await Promise.all([she, he].map((page) => page.context().close()));
  // The crash would else take back what nobody has written down yet.
  await expect.poll(async () => (await timing())?.isReaderIn).toBeUndefined();
  await server.crash(HOUR);
  await expect.poll(() => questionOf(server, pupil, id)).toMatchObject({ state: '2' });

  const chat = await user(pupil, { path: `/#/chat?questionId=${id}` });
  await button(chat, '评价').click();
  await button(chat, '提交评价').click();
  await expect.poll(() => walletOf(server, pupil)).toMatchObject({ frozen });
});

test.describe('her phone dies after she has asked', () => {
  async function askAndDie(she: Page): Promise<string> {
    await openAskSheet(she);
    await tapInSheet(she, '数学');
    await addPhoto(she);
    const id = await posted(she, () => askButton(she).click());
    await she.close();
    return id;
  }

  for (const comesBack of [true, false])
    test(`the teacher waits, and she ${comesBack ? 'is led in once it is on again' : 'reads that it cost nothing when he has gone'}`, async ({
      user,
      server,
    }) => {
      const purse = await walletOf(server, pupil);
      const he = await openWithCamera(user, teacher, TABLET);
      const phone = await openWithCamera(user, pupil);
      await expectOnline(server, pupil, teacher);
      const id = await askAndDie(phone);
      await button(he, '抢 答').click();
      await expect(time(he)).toHaveText(/审题\(\d+\)/);
      await he.clock.fastForward(30_000);
      await expect(time(he)).toHaveText('等待对方');

      if (!comesBack) {
        await exitRoom(he);
        await expect(roomOf(he)).toHaveCount(0);
        await expect.poll(() => questionOf(server, pupil, id)).toMatchObject({ state: '-2' });
      }
      const she = await phone.context().newPage();
      await she.goto('/');
      if (comesBack) {
        await expectRoute(she, new RegExp(`^/tutor\\?roomId=A${id}&`));
        for (const page of [she, he]) await expect(time(page)).toHaveText(/^\d+秒$/);
      } else {
        await expectRoute(she, '/phone/home');
        expect(await walletOf(server, pupil)).toEqual(purse);
        await she.getByRole('tab', { name: '问答' }).click();
        const card = she.locator('app-question-card:visible').first();
        await expect(card).toContainText('已取消');
        await card.getByRole('button', { name: '实时答疑' }).click();
        await expect(she.getByText('双方未能见面，答疑已取消，未产生费用')).toBeVisible();
        await button(she, '返回').click();
        await card.getByLabel('删除').click();
        await answerAlert(she, { header: '删除确认', message: '您确认删除吗?' }, '确认');
        await expect(card).not.toContainText('已取消');
      }
    });
});
