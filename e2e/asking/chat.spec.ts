/*
 * Exercises the chat of a question from both ends: sending text, pictures, voice, video and files,
 * and keeping drafts when sending fails or the page changes. Most tests post their own question
 * and open it by its path. What the other side writes comes either from a second page or straight
 * from the server through storeText, which lets a message arrive at a chosen moment. Requests are
 * held, dropped or refused once to create the awkward moments, and the fault has to be in place
 * before the action that meets it. Exact message counts reveal both losses and duplicates.
 */
import { TASKS } from '../../server/seeds/task-table';
import { attach, attachOversized, chatPath, messages, postTask, say, speak, storeText, textBox } from '../support/chat';
import { expectOnline } from '../support/dispatch';
import { replyTo } from '../support/explanation';
import { PEOPLE, answerAlert, expect, expectRoute, expectToast, test, topModal } from '../support/fixtures';
import { devices, watchMedia } from '../support/media';
import { control } from '../support/media-workbench';
import { filmedVideo, numberedPdf, quarteredPicture } from '../support/sample-files';
import { button, press } from '../support/screen';
import { dropRequests, holdRequests, type Fault } from '../support/weak-line';

const { pupil, secondPupil, teacher } = PEOPLE;
/**
 * Passed only where a test records or reads the clipboard. The test of what can't be sent leaves
 * it out, and so meets the refused microphone.
 */
const MEDIA = { permissions: ['camera', 'microphone', 'clipboard-read'] };

// The devices are swapped in the second run, so that sending and receiving are tried in both
// layouts.
for (const [pupilDevice, teacherDevice] of [
  ['phone', 'tablet'],
  ['tablet', 'phone'],
] as const) {
  test(`every kind of message shows once on both sides (pupil on a ${pupilDevice})`, async ({ user, server }) => {
    const path = chatPath(await postTask(server, pupil, teacher));
    const [asker, answerer] = await Promise.all([
      user(pupil, { ...MEDIA, device: pupilDevice, path }),
      user(teacher, { ...MEDIA, device: teacherDevice, path }),
    ]);
    const expectOnBoth = async (count: number) => {
      for (const page of [asker, answerer]) await expect(messages(page)).toHaveCount(count);
    };
    await expect(answerer.getByText('第二问怎么做？')).toBeVisible();
    await expectOnline(server, pupil, teacher);

    await textBox(asker).fill('老师好');
    // The count of 1 below fails if the second click sends the text again.
    await asker.getByRole('button', { name: '发送', exact: true }).dblclick();
    await expectOnBoth(1);
    await expect(textBox(asker)).toHaveValue('');

    await textBox(answerer).fill('看这张图');
    // The text already in the field leaves together with the picture, so the count rises from 1 to
    // 2 and not to 3.
    await attach(answerer, '相册', await quarteredPicture(800, 600));
    await control(answerer, '裁剪').click();
    await expectOnBoth(2);
    await expect(messages(asker).last()).toContainText('看这张图');
    await expect(asker.getByAltText('图片', { exact: true })).toHaveJSProperty('naturalWidth', 1280);

    await press(asker, '语音输入');
    await speak(asker);
    await press(asker, '发送');
    await expectOnBoth(3);
    await press(answerer, '播放语音');
    // The locator has to match a single element, which holds while there is just one voice
    // message.
    await expect(answerer.locator('audio')).toHaveJSProperty('ended', true);

    await attach(answerer, '视频', await filmedVideo(answerer));
    await expectOnBoth(4);
    await attach(asker, '文件', numberedPdf(1));
    await expectOnBoth(5);
    await expect(answerer.getByRole('button', { name: 'Notes.PDF' })).toBeInViewport();

    await messages(answerer).first().getByRole('button', { name: '复制' }).click();
    await expectToast(answerer, '已复制');
    expect(await answerer.evaluate(() => navigator.clipboard.readText())).toBe('老师好');

    await messages(asker).first().getByRole('button', { name: '删除' }).click();
    await answerAlert(asker, { header: '撤销确认', message: '您确认撤销吗?' }, '确认');
    await expect(messages(asker)).toHaveCount(4);
    // After the reload his list comes from the server, so the deletion must have been stored
    // there: 5 messages less 1.
    await answerer.reload();
    await expectOnBoth(4);
    await press(asker, 'film.webm');
    await expect(topModal(asker).locator('video')).toBeVisible();
  });
}

test('a Chinese word stays whole while the messages before it leave', async ({ user, server }) => {
  const page = await user(pupil, { path: chatPath(await postTask(server, pupil, teacher)) });
  // The composition of an input method can't be produced with ordinary key presses, so it goes
  // through the DevTools protocol, which ties this test to Chromium.
  const keyboard = await page.context().newCDPSession(page);
  /** Holds up what is on its way until the letters of the next word stand in the field. */
  const compose = async (letters: string, word: string, count: number, line: Fault) => {
    // Without this wait the letters could be typed before the request is on its way, and nothing
    // would be tested.
    await line.met;
    await textBox(page).press('End');
    // Grows the composition letter by letter with the caret at its end: for "xiexie" it sends "x",
    // "xi", "xie" and so on, six steps in all.
    for (let end = 1; end <= letters.length; end++)
      await keyboard.send('Input.imeSetComposition', {
        text: letters.slice(0, end),
        selectionStart: end,
        selectionEnd: end,
      });
    await line.mend();
    // The earlier message must land while the composition is still open; that is when clearing or
    // redrawing the field would break the word.
    await expect(messages(page)).toHaveCount(count);
    // Commits the word in place of the letters. Had the composition been broken off, letters would
    // remain beside it.
    await keyboard.send('Input.insertText', { text: word });
  };

  // Only the first push is held, and the hold must be there before the message is sent.
  let line = await holdRequests(page, '**/questionsChat/push', { times: 1 });
  await say(page, '老师好');
  await compose('xiexie', '谢谢老师', 1, line);
  await expect(textBox(page)).toHaveValue('谢谢老师');

  line = await holdRequests(page, '**/system/oss/getToken/*', { times: 1 });
  await attach(page, '相册', await quarteredPicture(800, 600));
  await control(page, '裁剪').click();
  await compose('zaijian', '再见', 2, line);
  await expect(textBox(page)).toHaveValue('再见');
  // The word composed in the first round left with the picture as its text, so there are two
  // messages and not three.
  await expect(messages(page)).toHaveText([/老师好/, /谢谢老师/]);
});

test('what can’t be sent says why, and what failed is kept for the next try', async ({ user, server }) => {
  const page = await user(pupil, { path: chatPath(await postTask(server, pupil)) });
  await press(page, '语音输入');
  await press(page, '点击录音');
  await expectToast(page, '请设置摄像头及麦克风权限后重试');
  await expect(page.getByRole('button', { name: /点击/ })).toHaveText('点击录音');

  await attach(page, '文件', { ...numberedPdf(1), name: 'Setup.EXE' });
  await expectToast(page, '不支持的文件格式');
  await attachOversized(page, '视频');
  await expectToast(page, '视频文件不能超过50M');
  await attachOversized(page, '文件');
  // Anchored, because the toast about the video contains these same words further on and may still
  // be showing.
  await expectToast(page, /^文件不能超过50M/);

  // The upload fails at its first step, once, so that the retry below gets past it and runs into
  // the refusal of the push instead.
  await dropRequests(page, '**/system/oss/getToken/4', { times: 1 });
  await attach(page, '文件', numberedPdf(1));
  await expect(button(page, '重试')).toBeVisible();

  // The response itself has status 200; the failure stands only in the code of its body.
  const refusal = { json: { code: 500, msg: '请稍后再试' } };
  await page.route('**/questionsChat/push', (route) => route.fulfill(refusal), { times: 1 });
  await press(page, '重试');
  await expectToast(page, '请稍后再试');
  await expect(page.getByText('附件尚未发出')).toBeVisible();
  await press(page, '发送');
  // After a dropped upload, a refused push and a successful send, the file must be there exactly
  // once.
  await expect(messages(page).getByRole('button', { name: 'Notes.PDF' })).toHaveCount(1);
  await expect(page.getByText('附件尚未发出')).toBeHidden();

  // The percent sign is followed by no hex digits, so decoding this name as part of an address
  // would throw. It also has no extension, and is still accepted.
  await attach(page, '文件', { ...numberedPdf(1), name: '作业 第100%题' });
  await expect(messages(page).getByRole('button', { name: '作业 第100%题' })).toHaveCount(1);
});

test.describe('without any space left', () => {
  test.use({ serverEnv: { QUOTA_MEGABYTES: '0' } });

  test('a file says so in its place', async ({ user, server }) => {
    const page = await user(pupil, { path: chatPath(await postTask(server, pupil)) });
    await attach(page, '文件', numberedPdf(1));
    await expect(button(page, '文件太大或空间已满')).toBeVisible();
  });
});

test('the microphone closes with the mode, the question, the page and a send; drafts stay', async ({
  user,
  server,
}) => {
  const [first, second] = [await postTask(server, pupil, teacher), await postTask(server, pupil, teacher)];
  await storeText(server, teacher, first, '在吗');
  // Opened without a path, so that watchMedia is in place before the chat is loaded.
  const page = await user(pupil, { ...MEDIA, path: null });
  await watchMedia(page);
  await page.goto(chatPath(first));
  // Each call of speak adds one entry, and the earlier ones remain listed: after two takes the
  // list must be "ended" twice. A microphone left open would show another state.
  const expectClosed = (takes: number) =>
    expect.poll(async () => (await devices(page)).audio).toEqual(Array(takes).fill('ended'));

  await textBox(page).fill('写了一半');
  await press(page, '语音输入');
  await speak(page);
  await press(page, '文字输入');
  await expectClosed(1);

  await press(page, '语音输入');
  await speak(page);
  await page.goto(chatPath(second));
  await expectClosed(2);
  await expect(textBox(page)).toHaveValue('');
  await page.goBack();
  // The offer to record again shows that the voice draft of this question has been kept, beside
  // its text.
  await expect(page.getByRole('button', { name: /点击重录/ })).toBeVisible();
  await press(page, '文字输入');
  await expect(textBox(page)).toHaveValue('写了一半');

  await press(page, '语音输入');
  await speak(page);
  await press(page, '投诉');
  await expectRoute(page, '/complaint');
  await expectClosed(3);
  // Arrives while the complaint covers the chat. With the one stored at the start it makes the two
  // messages expected on return.
  await storeText(server, teacher, first, '在吗');
  await page.goBack();
  await expect(messages(page)).toHaveCount(2);
  await expect(page.getByRole('button', { name: /点击重录/ })).toBeVisible();

  await speak(page);
  await press(page, '发送');
  await expectClosed(4);
  // The text draft from the beginning goes out with the recording, in one message.
  await expect(messages(page).last()).toContainText('写了一半');
  await expect(messages(page).last().locator('audio')).toBeAttached();
});

test('notices open the chat and switch it, and one step back leaves it', async ({ user, server }) => {
  const [first, second] = [await postTask(server, pupil, teacher), await postTask(server, pupil, teacher)];
  const page = await user(pupil, { path: '/#/phone/mine' });
  await expectOnline(server, pupil);
  // Stores the message first and sends the notice after it, so that the chat which the notice
  // opens or refreshes finds the text.
  const write = async (questionId: string, text: string) => {
    await storeText(server, teacher, questionId, text);
    const notice = { to: pupil.id, data: JSON.stringify({ type: 'chat', questionId }) };
    await server.ok(teacher.id, 'POST /system/oss/sendPtpMessage', notice);
    await expect(messages(page).last()).toContainText(text);
  };
  await write(first, '第一句');
  await write(first, '第二句');
  // The first notice opens the chat, the second finds it open, and this one switches it to another
  // question.
  await write(second, '另一题');

  await press(page, '投诉');
  await expect(textBox(page)).toBeHidden();
  await press(page, '返回');
  await expect(page.getByText('投诉举报')).toHaveCount(0);
  await expect(messages(page)).toHaveText([/另一题/]);
  // One step is enough, though three notices came: neither the second message nor the switch may
  // add to the history.
  await press(page, '返回');
  await expectRoute(page, '/phone/mine');
});

test('somebody whose line was down misses nothing', async ({ user, server }) => {
  const questionId = await postTask(server, pupil, teacher);
  await storeText(server, teacher, questionId, '第一句');
  const asker = await user(pupil, { path: chatPath(questionId) });
  await expect(messages(asker)).toHaveCount(1);
  await textBox(asker).fill('还没写完');

  await asker.context().setOffline(true);
  // As after some minutes, the server keeps nothing for the socket.
  await server.kill();
  await server.start();
  // Both the message and the finished answer reach the server while the page is offline, so no
  // push can have told it about them.
  await storeText(server, teacher, questionId, '第二句');
  const reply = { questionId, duration: 6, voiceUrl: `${server.url}/voice.m4a`, content: '{"cmdList":[]}' };
  await server.ok(teacher.id, 'POST /velko/questionsQueue/complete', reply);
  await asker.context().setOffline(false);

  // The page isn't reloaded; it has to catch up by itself, without showing the first message
  // twice.
  await expect(messages(asker)).toHaveText([/第一句/, /第二句/]);
  await expect(asker.getByRole('button', { name: '答疑完毕,点击查看...' })).toBeVisible();
  await expect(textBox(asker)).toHaveValue('还没写完');
});

test('a long chat fetches only the voice notes that have been on screen', async ({ user, server }) => {
  const questionId = await postTask(server, pupil, teacher);
  const { voiceUrl } = await replyTo(server, TASKS.answered.id);
  for (let number = 1; number <= 20; number++) {
    // The notes share one recording, and the number in the query tells their requests apart.
    const content = JSON.stringify({ voice: `${voiceUrl}?${number}` });
    await server.ok(teacher.id, 'POST /velko/questionsChat/push', { relationId: questionId, content });
  }
  const page = await user(pupil, { path: null });
  const fetched: string[] = [];
  // Listening starts before the chat is opened, or the first requests would go unrecorded.
  page.on('request', (request) => request.url().startsWith(voiceUrl) && fetched.push(request.url()));
  await page.goto(chatPath(questionId));
  // This is the length of the recording, not the number of the note; the first note shows the same
  // below. Once it is there, the last note has been loaded, and the check that the first was not
  // fetched means something.
  await expect(messages(page).last()).toContainText('0:20');
  expect(fetched).toContain(`${voiceUrl}?20`);
  expect(fetched).not.toContain(`${voiceUrl}?1`);
  await messages(page).first().scrollIntoViewIfNeeded();
  await expect(messages(page).first()).toContainText('0:20');
});

for (const device of ['phone', 'tablet'] as const) {
  test(`an onlooker writes a line and reports a message (${device})`, async ({ user, server }) => {
    const questionId = TASKS.held.id;
    // The id of the message is kept because the report has to name it.
    const id = await storeText(server, teacher, questionId, '加我微信');
    const path = chatPath(questionId);
    const [asker, onlooker] = await Promise.all([user(pupil, { path }), user(secondPupil, { device, path })]);
    await expect(messages(onlooker)).toContainText(teacher.name);
    await expect(onlooker.getByText('已实名认证 请文明交流')).toBeVisible();

    await say(onlooker, '我也想知道');
    await expect(messages(asker)).toHaveText([/加我微信/, /我也想知道/]);

    await onlooker.getByText('加我微信').click();
    await press(onlooker, '内容举报');
    // On the phone the report is a page of its own, whose address carries the reported message; on
    // the tablet it opens as a dialog.
    if (device === 'phone')
      await expectRoute(onlooker, new RegExp(`toId=[\\da-f-]{36}.*relationType=C&relationId=${id}$`));
    else await expect(topModal(onlooker)).toContainText('投诉举报');
  });
}
