/*
 * Measures how long a sent text takes to appear on the sender's own screen and on the other
 * person's. The chat is filled with earlier messages through the server, then both open it in a
 * browser and the pupil sends one text per run.
 */
import { chatPath, messages, postTask, say, storeText } from '../e2e/support/chat';
import { expectOnline } from '../e2e/support/dispatch';
import { PEOPLE, expect, test } from '../e2e/support/fixtures';
import { report, watchFor, watchTap } from './measure';

const RUNS = 9;
/** The log stays within the hundred messages that a chat shows. */
const EARLIER_MESSAGES = 90;
const { pupil, teacher } = PEOPLE;

test.use({ appDir: 'dist/app/browser' });

test('chat', async ({ user, server }) => {
  const questionId = await postTask(server, pupil, teacher);
  for (let number = 1; number <= EARLIER_MESSAGES; number++)
    await storeText(server, teacher, questionId, `第${number}句`);
  const path = chatPath(questionId);
  const [asker, answerer] = await Promise.all([user(pupil, { path }), user(teacher, { path })]);
  await expectOnline(server, pupil, teacher);
  await expect(messages(answerer)).toHaveCount(EARLIER_MESSAGES);

  const runs = [];
  for (let run = 1; run <= RUNS; run++) {
    // Matches nothing until the text of this run is there: the first run looks for message 90 + 1
    // = 91.
    const newest = `app-chat-message:nth-of-type(${EARLIER_MESSAGES + run})`;
    // Both watches are set before the tap, so that neither can miss the message.
    const [shownHere, shownThere] = [await watchFor(asker, newest), await watchFor(answerer, newest)];
    const tap = await watchTap(asker);
    await say(asker, '那高是不是也是AD的一半？');
    const tapped = await tap();
    runs.push({ here: (await shownHere()) - tapped, there: (await shownThere()) - tapped });
  }

  report(`A text in a chat of ${EARLIER_MESSAGES} messages`, [
    { name: 'tap on send → on the own screen', values: runs.map(({ here }) => here), unit: 'ms' },
    { name: 'tap on send → on the other screen', values: runs.map(({ there }) => there), unit: 'ms', aim: 100 },
  ]);
});
