/*
 * Takes a pupil through asking in a channel that pays for the question, with one teacher who is
 * offered it and one who is not. The pages work the sheet, while balances are read and the channel
 * is changed through the server as its owner. The steps build on each other: askFor ends by
 * cancelling, which brings the balance back to 300 for the next round, and the dissolution has to
 * come last.
 */
import type { Page } from '@playwright/test';
import type { Data } from '@/records/api-response';
import type { ChannelInfo } from '@/records/channel';
import { LABELS } from '../../server/seeds/catalogue';
import { CHANNELS } from '../../server/seeds/channel-table';
import { addPhoto, askButton, askSheet, openAskSheet, tapInSheet, walletOf } from '../support/asking';
import { expectOnline } from '../support/dispatch';
import { PEOPLE, expect, expectRoute, test } from '../support/fixtures';

const { pupilWithoutMoney: asker, teacher: outsider, thirdTeacher: answerer } = PEOPLE;
const { id, name, owner } = CHANNELS.evening;

const grabButton = (page: Page) => page.getByRole('button', { name: '抢 答' });
const chosenChannel = (page: Page) => page.getByRole('group', { name: '频道' }).getByRole('button', { pressed: true });

test('a pupil without money asks at a channel’s price and cost, until it is dissolved', async ({ user, server }) => {
  const [page, inside, outside] = await Promise.all([user(asker), user(answerer), user(outsider)]);
  await expectOnline(server, asker, answerer, outsider);
  const wallet = await walletOf(server, asker);
  const channel = async () => (await server.ok<Data<ChannelInfo>>(owner.id, `GET /velko/channel/${id}`)).data;
  const askFor = async (price: number) => {
    await addPhoto(page);
    await expect(askButton(page)).toHaveText(`${price}元/每题 呼叫答疑`);
    await expect(askSheet(page)).toContainText('由频道余额支付，不扣您的钱');
    await askButton(page).click();
    await expect(grabButton(inside)).toBeVisible();
    // Checked after the inside teacher has the button, since a count of zero would also hold
    // before the question has gone out.
    await expect(grabButton(outside)).toHaveCount(0);
    // At a price of 20 the channel stands at 280 while the question is open.
    expect((await channel()).balance).toBe(300 - price);
    await tapInSheet(page, '取消');
    await expect(askSheet(page)).toHaveCount(0);
    await expect(grabButton(inside)).toHaveCount(0);
    expect((await channel()).balance).toBe(300);
  };

  await openAskSheet(page);
  await tapInSheet(page, '数学');
  await tapInSheet(page, name);
  await askFor(20);

  // The levels differ, so the 7 expected below shows that L1 was applied.
  const levels = { L1: 7, L2: 8, L3: 9 };
  const priceListCfg = JSON.stringify([{ ...LABELS.maths, pricePieceJson: levels, priceTimeJson: levels }]);
  await server.ok(owner.id, 'POST /velko/channel/save', { ...(await channel()), priceListCfg });
  await openAskSheet(page);
  // Nothing is tapped this time: the sheet must have kept the channel from the last round.
  await expect(chosenChannel(page)).toHaveText(name);
  await askFor(7);
  expect(await walletOf(server, asker)).toEqual(wallet);

  await server.ok(owner.id, 'POST /velko/channel/dissolution', { id });
  await openAskSheet(page);
  await expect(chosenChannel(page)).toHaveText('默认频道');
  await expect(askButton(page)).toHaveText('2元/每题 呼叫答疑');
  await askButton(page).click();
  await expectRoute(page, '/balance/deposit');
});
