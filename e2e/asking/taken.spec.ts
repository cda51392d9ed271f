/*
 * Checks how a pupil's pages learn that a teacher has taken her question or task. The first test
 * uses `missSummons` to keep that news from the page, lets the search run out, and expects the
 * lesson once a new push line is opened. The second leaves the line alone and expects two devices
 * to change together. The teacher acts by direct calls to the server.
 */
import type { Page, WebSocketRoute } from '@playwright/test';
import { addPhoto, askButton, openAskSheet, posted, tapInSheet } from '../support/asking';
import { chatPath, postTask } from '../support/chat';
import { connectPushes, expectOnline, openAndSubscribe } from '../support/dispatch';
import { PEOPLE, expect, expectRoute, expectToast, test } from '../support/fixtures';
import type { LocalServer } from '../support/local-server';

const { pupil, teacher } = PEOPLE;

/**
 * The page never hears that a question was taken, as on a dead push line to a backend that doesn't repeat that. Answers
 * how to end the silence, which until then meets every further line too.
 */
async function missSummons(page: Page, server: LocalServer): Promise<() => Promise<void>> {
  let line: WebSocketRoute | undefined;
  let isBack = false;
  await page.routeWebSocket(new RegExp(`:${server.port + 2}/`), (opened) => {
    // The first line finds `line` empty and is served. Each later one is dead until `isBack` is
    // set.
    const isDead = line && !isBack;
    line = opened;
    // With no connection behind it the line still opens, so the page takes it for a working one
    // and hears nothing.
    if (isDead) return;
    // What the page sends goes on to the server by itself. Only the other direction passes through
    // the handler, which holds back the messages with code 3.
    const broker = opened.connectToServer();
    broker.onMessage((message) => {
      if (!message.includes('"code":"3"')) opened.send(message);
    });
  });
  return async () => {
    // Set before the line is closed, as the page may answer the closing with a new line at once,
    // and that one must be served.
    isBack = true;
    await line?.close();
  };
}

test('a pupil whose line was dead when a teacher took her question reaches the lesson once it is back', async ({
  user,
  server,
}) => {
  // The page stays empty until the route for its push line is in place.
  const page = await user(pupil, { path: null, clock: true });
  const endSilence = await missSummons(page, server);
  await page.goto('/');
  const pushes = await connectPushes(server, teacher.id);
  await expectOnline(server, pupil, teacher);
  await openAskSheet(page);
  await tapInSheet(page, '数学');
  await addPhoto(page);
  const id = await posted(page, () => askButton(page).click());
  await server.ok(teacher.id, 'POST /velko/questions/grab', { id });

  // A little more than the 60 seconds of the search, so the page gives up although the question
  // has been taken.
  await page.clock.runFor(62_000);
  await expect(page.getByText('任务指派')).toBeVisible();
  await endSilence();
  // Gives the page the time on its held clock to connect again and ask what has become of the
  // question.
  await page.clock.runFor(5000);
  await expectRoute(page, new RegExp(`^/tutor\\?roomId=A${id}&.*initiator=0`));
  await pushes.endAsync();
});

test('the chat of a task shows on every device at once that a teacher has taken it', async ({ user, server }) => {
  const questionId = await postTask(server, pupil);
  const pages = await Promise.all([user(pupil, { path: null }), user(pupil, { device: 'tablet', path: null })]);
  // Both chats must be subscribed before the teacher acts, or the news could pass them by.
  await Promise.all(pages.map((page) => openAndSubscribe(page, chatPath(questionId))));
  for (const page of pages) await expect(page.getByRole('button', { name: '加赏', exact: true })).toBeVisible();
  const { rows } = await server.ok<{ rows: { id: string; questionId: string }[] }>(
    teacher.id,
    'GET /velko/questionsQueue/find',
  );
  // The grab wants the id of the task's row, not that of the question, so the row is looked up by
  // its question first.
  const { id } = rows.find((task) => task.questionId === questionId)!;
  await Promise.all([
    ...pages.map((page) => expectToast(page, `${teacher.name}已接单，正在为您讲解`)),
    server.ok(teacher.id, 'POST /velko/questionsQueue/grab', { id }),
  ]);
  for (const page of pages) {
    await expect(page.getByText('正在答疑,请稍候...')).toBeVisible();
    for (const name of ['取消', '加赏']) await expect(page.getByRole('button', { name, exact: true })).toHaveCount(0);
  }
});
