/*
 * Follows photographs from the album or the shell's sheet through cropping and upload to the
 * question or profile that uses them. Uploads go to a storage address of their own, so the tests
 * can break or delay them apart from the request that posts the question. `dropRequests` makes
 * requests fail and `holdRequests` keeps them waiting; `met` tells that one was caught, and `mend`
 * restores the line. With these the tests fix the order of events, and then look at what was
 * posted or stored.
 */
import type { Page } from '@playwright/test';
import { askButton, askSheet, openAskSheet, posted, tapInSheet } from '../support/asking';
import { QUESTION_PHOTO, questionOf } from '../support/dispatch';
import { PEOPLE, expect, test } from '../support/fixtures';
import { WITHOUT_TIPS } from '../support/lesson';
import type { LocalServer } from '../support/local-server';
import { control, speakLongEnough } from '../support/media-workbench';
import { button, buttonWith, press, uploadProgress } from '../support/screen';
import { enterShell } from '../support/shell';
import { inspectPicture, quarteredPicture } from '../support/sample-files';
import { dropRequests, holdRequests } from '../support/weak-line';

const { pupil } = PEOPLE;
/**
 * `as const` keeps the type the literal 'tablet'; as a plain string it could fail to fit the
 * fixture's devices.
 */
const TABLET = { device: 'tablet' as const, storage: WITHOUT_TIPS };

/**
 * The storage listens one port above the server, so with the server on 4000 it is found on 4001.
 */
const storageOf = (server: LocalServer) => `http://127.0.0.1:${server.port + 1}/`;
const sheet = (page: Page) => page.getByRole('dialog', { name: '提问' });

/** Opens the tablet's sheet, and there takes a photograph from the album. */
async function askFromAlbum(page: Page, speak?: (page: Page) => Promise<void>): Promise<void> {
  await press(page, '开始提问');
  await press(sheet(page), '相册');
  // The file chooser is awaited from before the tap that opens it, since the event is not
  // repeated.
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), press(sheet(page), '开始提问')]);
  await chooser.setFiles(QUESTION_PHOTO);
  // The note is spoken between choosing the picture and confirming the crop. Without `speak` the
  // optional call yields undefined and the step is skipped.
  await speak?.(page);
  await control(page, '裁剪').click();
}

test('the call for a teacher waits for the photograph, which outlasts a broken line', async ({ user, server }) => {
  const page = await user(pupil);
  await openAskSheet(page);
  await tapInSheet(page, '数学');
  const broken = await dropRequests(page, storageOf(server));
  await askSheet(page).getByLabel('相册').setInputFiles(QUESTION_PHOTO);
  await control(page, '裁剪').click();
  await expect(buttonWith(page, '重试')).toBeVisible();
  // The picture must remain visible after the failed upload, because the retry below uses it
  // without a new choice.
  await expect(page.getByAltText('待上传')).toBeVisible();
  await broken.mend();

  const slow = await holdRequests(page, storageOf(server));
  await buttonWith(page, '重试').click();
  await slow.met;
  await expect(uploadProgress(page)).toBeVisible();
  // Kept as a promise: the question can't be posted until the upload is released, so awaiting the
  // id here would never end.
  const id = posted(page);
  await expect(askButton(page)).toHaveAttribute('disabled');
  await slow.mend();
  expect((await questionOf(server, pupil, await id)).imgUrl).toContain('/velko-images/');
});

test('a camera that an update has taken away asks for a reload', async ({ user }) => {
  const page = await user(pupil, { permissions: ['camera', 'microphone'] });
  await openAskSheet(page);
  // Blocked only after the app and the sheet have loaded, so just the code fetched on the tap on
  // 拍照 is affected.
  await dropRequests(page, '**/chunk-*.js');
  await tapInSheet(page, '拍照');
  await expect(page.getByRole('alert').filter({ hasText: '未能加载' })).toBeVisible();
});

test('a closed sheet posts nothing later; an open one posts its photograph at the next try', async ({
  user,
  server,
}) => {
  const page = await user(pupil, TABLET);
  const asked: string[] = [];
  // Notes the picture of each question posted, from both the closed and the open sheet, so one
  // list can settle the test.
  page.on('request', (request) => /questions\/ask$/.test(request.url()) && asked.push(request.postDataJSON().imgUrl));
  const slow = await holdRequests(page, storageOf(server));
  await askFromAlbum(page);
  await slow.met;
  await expect(uploadProgress(page)).toBeVisible();
  // Closed while the upload is held. When the line is restored, the finished upload has no sheet
  // left and must not post a question.
  await press(sheet(page), '关闭');
  await slow.mend();

  const broken = await dropRequests(page, storageOf(server));
  await askFromAlbum(page);
  await expect(buttonWith(page, '重试')).toBeVisible();
  await broken.mend();
  // The upload failed before, and now one tap on the button must send the same photograph without
  // choosing it again.
  await posted(page, () => press(sheet(page), '开始提问'));
  // Exactly one entry is allowed; a late post from the closed sheet would make it two.
  expect(asked).toEqual([expect.stringContaining('/velko-images/')]);
});

test('a question that could not be posted keeps its photograph and note on the tablet, for one more try', async ({
  user,
  server,
}) => {
  const page = await user(pupil, { ...TABLET, permissions: ['microphone'], clock: true });
  // Here the uploads go through and only the posting of the question fails, so picture and note
  // already exist when the retry comes.
  const broken = await dropRequests(page, '**/questions/ask');
  await askFromAlbum(page, speakLongEnough);
  await broken.met;
  await expect(buttonWith(page, '重试')).toBeVisible();
  // The note's length stays on show, between one and nine seconds, as a sign that the recording
  // was kept.
  await expect(sheet(page).getByText(/^0:0[1-9]$/)).toBeVisible();
  await broken.mend();
  const id = await posted(page, () => buttonWith(page, '重试').click());
  expect(await questionOf(server, pupil, id)).toMatchObject({
    imgUrl: expect.stringContaining('/velko-images/'),
    voiceUrl: expect.stringContaining('/velko-voices/'),
  });
  await expect(sheet(page)).toHaveCount(0);
});

test('a question without a picture leaves behind one that could not be posted', async ({ user, server }) => {
  const page = await user(pupil, TABLET);
  const broken = await dropRequests(page, '**/questions/ask');
  await askFromAlbum(page);
  await broken.met;
  await expect(buttonWith(page, '重试')).toBeVisible();
  await broken.mend();
  // Choosing 无图 after the failure must drop the kept photograph, or it would go out with the next
  // question.
  await press(sheet(page), '无图');
  const asked = page.waitForRequest('**/questions/ask');
  const id = await posted(page, () => press(sheet(page), '开始提问'));
  // Looks at the request itself, so a leftover address for the picture or the voice would show
  // even if the server ignored it.
  expect((await asked).postDataJSON()).toMatchObject({ imgUrl: null, voiceUrl: null });
  expect((await questionOf(server, pupil, id)).imgUrl).toBe('');
});

test('the phone’s sheet asks the shell for the permissions at once, and shows how long the kept note is', async ({
  user,
}) => {
  const storage = { requestPermissionsTips: 'yes' };
  // No page is opened yet because the shell has to be in place before the app starts and looks for
  // it.
  const page = await user(pupil, { path: null, permissions: ['microphone'], clock: true, storage });
  const shell = await enterShell(page, { VoipPlugin: { requestPermissions: { code: 1 } } });
  await page.goto('/');
  await openAskSheet(page);
  // Polled because the request follows the opening of the sheet. The list must hold exactly one
  // call, made before any picture or recording is begun.
  await expect.poll(() => shell.calls('VoipPlugin.requestPermissions')).toMatchObject([{ options: null }]);
  await askSheet(page).getByLabel('相册').setInputFiles(QUESTION_PHOTO);
  await speakLongEnough(page);
  await control(page, '裁剪').click();
  await expect(askSheet(page).getByAltText('题目')).toBeVisible();
  await expect(askSheet(page).getByText(/^0:0[1-9]$/)).toBeVisible();
});

test('the picture chosen last becomes the profile’s, and the save waits for it', async ({ user, server }) => {
  const page = await user(pupil, { path: '/#/phone/mine/edit' });
  // The width marks which picture is which: 300 for the first and 200 for the second.
  const choose = async (width: number) => page.getByLabel('背景图').setInputFiles(await quarteredPicture(width, width));
  // Holds one upload only, so the second picture gets a hold of its own and the two can be
  // released separately.
  const first = await holdRequests(page, storageOf(server), { times: 1 });
  await choose(300);
  await first.met;
  const second = await holdRequests(page, storageOf(server));
  await choose(200);
  await second.met;
  // The older upload finishes while the newer is still held. Its result must neither be taken for
  // the profile nor release the save.
  await first.mend();
  await button(page, '保 存').click();
  await expect(button(page, '保 存')).toBeDisabled();

  const [saved] = await Promise.all([page.waitForRequest('**/velko/user/updateInfo'), second.mend()]);
  // A width of 300 would mean that the first picture had been saved in place of the one chosen
  // last.
  expect(await inspectPicture(saved.postDataJSON().background)).toMatchObject({ width: 200 });
});
