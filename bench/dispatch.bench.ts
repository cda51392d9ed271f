/*
 * Measures how questions and teachers find each other with 200 teachers connected. The first test
 * follows a question from the asking to the offer on a teacher's screen, and from the tap that
 * takes it to the room at the asker's. The second lets all teachers report themselves free at once
 * while questions are open, and counts the pushes too. Both use a crowd of bare MQTT clients, and
 * nextPushToAll tells when the last of them has heard something.
 */
import type { MqttClient } from 'mqtt';
import { ask, connectPushes, expectOnline, uploadQuestionPhoto } from '../e2e/support/dispatch';
import { PEOPLE, expect, test } from '../e2e/support/fixtures';
import type { LocalServer } from '../e2e/support/local-server';
import { LABELS } from '../server/seeds/catalogue';
import type { UserAnswerer } from '@/records/answerer';
import type { Data } from '@/records/api-response';
import { report, watchFor, watchTap } from './measure';

const RUNS = 9;
const TEACHERS = 200;
const OPEN_QUESTIONS = 50;
const ROOM = 'app-tutor';
const { pupil, teacher } = PEOPLE;

test.use({ appDir: 'dist/app/browser', serverEnv: { REVIEW_SECONDS: '0' } });

const now = () => performance.timeOrigin + performance.now();

test('dispatch', async ({ user, server }) => {
  const imgUrl = await uploadQuestionPhoto(server, pupil);
  const crowd: MqttClient[] = [];
  // Starts at 1, because the teacher in the browser makes up the full 200.
  for (let number = 1; number < TEACHERS; number++)
    crowd.push(await connectTeacher(server, `${13900000000 + number}`, imgUrl));
  const [asker, answerer] = await Promise.all([user(pupil), user(teacher)]);
  await expectOnline(server, pupil, teacher);

  const runs = [];
  for (let run = 0; run < RUNS; run++) {
    const offerShown = await watchFor(answerer, 'app-incoming .panel');
    const pictureShown = await watchFor(answerer, 'app-incoming app-zoom-view img');
    // The listeners are attached during this call, before anything is awaited, so a push that
    // follows the question at once is not lost.
    const allHaveIt = nextPushToAll(crowd);
    const asked = now();
    await ask(server, pupil, { imgUrl });
    // Awaiting these in turn does not distort the push time, which nextPushToAll takes by itself
    // when the last push arrives.
    const [pushed, offer, picture] = [await allHaveIt, await offerShown(), await pictureShown()];

    const roomShown = await watchFor(asker, ROOM);
    const tap = await watchTap(answerer);
    const allHeardIt = nextPushToAll(crowd);
    await answerer.getByRole('button', { name: '抢 答' }).click();
    const room = await roomShown();
    // The pushes that follow the tap must all be in before the next run, or a late one would pass
    // for the push of the next question.
    await allHeardIt;
    const tapped = await tap();
    runs.push({ pushed: pushed - asked, offer: offer - asked, picture: picture - asked, room: room - tapped });

    for (const page of [asker, answerer]) {
      await page.goBack();
      // A room left over from this run would satisfy the next watch for one immediately.
      await expect(page.locator(ROOM)).toHaveCount(0);
    }
  }
  // Forced, so that the clients close without waiting for messages still under way.
  await Promise.all(crowd.map((client) => client.endAsync(true)));

  report(`A question with ${TEACHERS} teachers connected, one of them in the production build`, [
    { name: 'ask → the push at the last teacher', values: runs.map(({ pushed }) => pushed), unit: 'ms' },
    { name: 'ask → offer on screen', values: runs.map(({ offer }) => offer), unit: 'ms', aim: 65 },
    { name: 'ask → its photograph on screen', values: runs.map(({ picture }) => picture), unit: 'ms' },
    { name: 'tap on 抢答 → room at the asker’s', values: runs.map(({ room }) => room), unit: 'ms', aim: 55 },
  ]);
});

test('teachers become free', async ({ server }) => {
  const imgUrl = await uploadQuestionPhoto(server, pupil);
  const ids = Array.from({ length: TEACHERS }, (_, number) => `${13900000000 + number}`);
  const crowd: MqttClient[] = [];
  for (const id of ids) crowd.push(await connectTeacher(server, id, imgUrl));
  // Whose review has not ended yet gets no offer.
  const identityOfLast = async () =>
    (await server.ok<Data<UserAnswerer[]>>(ids.at(-1)!, 'GET /velko/userAnswerer/my')).data[0];
  // Asking about the last one has to do for all, as it was the last to be sent to review.
  await expect.poll(identityOfLast).toMatchObject({ state: '2' });
  const reportAll = (state: string) =>
    Promise.all(ids.map((id) => server.ok(id, 'POST /velko/user/updateState', { state })));
  // All go to '2' before the questions are asked, so that the later change to '1' is what sets off
  // the measured pushes.
  await reportAll('2');
  // Each by an asker of its own, whose first questions are free.
  for (let number = 0; number < OPEN_QUESTIONS; number++) await ask(server, { id: `${13700000000 + number}` });

  let pushes = 0;
  // Stays attached through all runs, beside the one-time listeners of nextPushToAll, and counts
  // further pushes to the same teacher as well.
  crowd.forEach((client) => client.on('message', () => pushes++));
  const runs = [];
  for (let run = 0; run < RUNS; run++) {
    pushes = 0;
    const freed = now();
    // The order matters: nextPushToAll has to listen before the first state is reported.
    const [pushed] = await Promise.all([nextPushToAll(crowd), reportAll('1')]);
    await reportAll('2');
    // The count is read after the way back to '2', so pushes that arrive meanwhile are in it. An
    // aim of 200 means one for each teacher.
    runs.push({ time: pushed - freed, pushes });
  }
  await Promise.all(crowd.map((client) => client.endAsync(true)));

  report(`${TEACHERS} teachers become free at once, with ${OPEN_QUESTIONS} questions open`, [
    { name: 'until the last one has an offer', values: runs.map(({ time }) => time), unit: 'ms', aim: 300 },
    { name: 'sent in all', values: runs.map(({ pushes }) => pushes), unit: 'pushes', aim: TEACHERS },
  ]);
});

/** A new teacher, certified and listening, without a browser. */
async function connectTeacher(server: LocalServer, userId: string, proofUrl: string): Promise<MqttClient> {
  await server.ok(userId, 'POST /velko/userAnswerer', { labelCode: LABELS.maths.labelCode });
  // The first entry is the one just created, provided that the teacher is new. Its id is needed
  // for the proof and the review.
  const [{ id: ids }] = (await server.ok<Data<UserAnswerer[]>>(userId, 'GET /velko/userAnswerer/my')).data;
  await server.ok(userId, 'POST /velko/userAnswerer/updateCert', { ids, url: proofUrl });
  await server.ok(userId, 'POST /velko/userAnswerer/reqAudit', { ids, free: 'n' });
  return connectPushes(server, userId);
}

async function nextPushToAll(clients: MqttClient[]): Promise<number> {
  // Any message counts, whatever its topic. A client that stays silent keeps the promise open.
  await Promise.all(clients.map((client) => new Promise((resolve) => client.once('message', resolve))));
  return now();
}
