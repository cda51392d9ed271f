/*
 * Checks what one device keeps for its users when they change: choices belong to the user who made
 * them, while the address of a shared link serves only the first login after it. The tests go from
 * one user to the next with changeUser in the same page, so whatever wrongly stays behind in the
 * page or its storage would show for the next user.
 */
import { GOODS } from '../../server/seeds/goods-table';
import { LABELS } from '../../server/seeds/catalogue';
import { askButton, openAskSheet } from '../support/asking';
import { PEOPLE, expect, expectRoute, test } from '../support/fixtures';
import { detailOf } from '../support/goods-detail';
import { changeUser, logInOnPage } from '../support/login';
import { button, press } from '../support/screen';

const { pupil, secondPupil, teacher } = PEOPLE;
const AGREED = { isAgreeVelkoPrivacy: 'yes' };

test('each user of a device finds their own choices there', async ({ user, server }) => {
  const { labelCode } = LABELS.maths;
  // The stored choice differs from the defaults in each point, so that a lost one is noticed: 1.5
  // per minute against 2 per question, and 我卖 against 我买.
  const page = await user(pupil, {
    storage: {
      currentLabelCode: labelCode,
      [`currentAskCfg_${labelCode}`]: '{"batch":"1","level":"2"}',
      currentOrderModel: 'sold',
    },
  });
  // Reads the price in the sheet first and closes it, then goes to the orders for the side that is
  // pressed.
  const expectChoices = async (price: string, side: string) => {
    await openAskSheet(page);
    await expect(askButton(page)).toHaveText(`${price} 呼叫答疑`);
    await press(page, '关闭');
    await page.evaluate(() => workbench.links.go('order'));
    await expect(button(page, side)).toHaveAttribute('aria-pressed', 'true');
  };
  await expectChoices('1.5元/每分钟', '我卖');
  await changeUser(page, server, secondPupil);
  await expectChoices('2元/每题', '我买');
  await changeUser(page, server, pupil);
  // The second user has been on both pages in between, and that must not have overwritten the
  // first user's choices.
  await expectChoices('1.5元/每分钟', '我卖');
});

test('who comes "back" to a tab goes on as the user who has logged in last', async ({ user, server }) => {
  const page = await user(pupil);
  await changeUser(page, server, secondPupil);
  // Leaving for a blank page and coming "back" may revive the page or load it anew; either way the
  // last user counts.
  await page.goto('about:blank');
  await page.goBack();
  await page.getByRole('tab', { name: '我的' }).click();
  await expect(page.getByText(secondPupil.name, { exact: true })).toBeVisible();
  expect(await page.evaluate(() => workbench.globalData.userProfile().userId)).toBe(secondPupil.id);
});

for (const device of ['phone', 'tablet'] as const)
  test(`a shared link leads to its goods after the login on a ${device}, and the next user home`, async ({
    visitor,
    server,
  }) => {
    const page = await visitor({ device, path: detailOf(GOODS.service), storage: AGREED });
    await expectRoute(page, '/login');
    await logInOnPage(page, server, teacher.id);
    // The question mark is escaped and both ends are fixed, so the route must match to the last
    // digit of the id.
    await expectRoute(page, new RegExp(`^/goods-detail\\?id=${GOODS.service.id}$`));
    await expect(page.getByText(GOODS.service.title).first()).toBeVisible();

    await changeUser(page, server, secondPupil, device === 'phone' ? '/phone/home' : '/pad/stu');
  });
