/*
 * Checks what the server promises about its data and its own survival: answered writes outlast a
 * kill, a fresh start wipes the data only when no other server uses it, and stray errors do not
 * end the process. The tests stop and start the server themselves and then ask it what is left.
 */
import type { Data } from '@/records/api-response';
import type { UserProfileInfo } from '@/records/user';
import { PEOPLE, expect, test } from './support/fixtures';
import { uploadQuestionPhoto } from './support/dispatch';
import { LocalServer } from './support/local-server';

const WRITERS = [PEOPLE.pupil, PEOPLE.secondPupil, PEOPLE.teacher, PEOPLE.secondTeacher];

test('a server that is killed while it writes loses nothing that it has answered', async ({ server }) => {
  await Promise.all(WRITERS.map(({ id }) => server.login(id)));
  const answered = new Map<string, number>();
  let killed: Promise<void> | undefined;
  const countUp = async (userId: string) => {
    // Has no end of its own: the writer stops when the kill makes a request fail. A count is noted
    // only after its answer, so the map never holds more than the server has confirmed.
    for (let count = 1; ; count++) {
      await server.ok(userId, 'POST /velko/user/updateName', { name: '计数', bewrite: String(count) });
      answered.set(userId, count);
      // Each writer needs 25 answers first. Several may find the condition true, but the
      // assignment happens only while killed is undefined, so there is a single kill.
      if (WRITERS.every(({ id }) => (answered.get(id) ?? 0) >= 25)) killed ??= server.kill();
    }
  };
  // Each writer ends by rejecting, which Promise.all would pass on as a failure of the test.
  await Promise.allSettled(WRITERS.map(({ id }) => countUp(id)));
  expect(killed, 'the writers ended because of the kill').toBeDefined();
  await killed;

  await server.start();
  for (const [userId, count] of answered) {
    const { data } = await server.ok<Data<UserProfileInfo>>(userId, 'GET /velko/userProfile/self');
    // More is allowed, as a write may be stored while its answer is lost: after 30 answers, 30 or
    // 31 is right and 29 is a loss.
    expect(Number(data.bewrite)).toBeGreaterThanOrEqual(count);
  }
});

test('a fresh start drops the data, but not from under a running server', async ({ server }) => {
  const { pupil } = PEOPLE;
  const photo = await uploadQuestionPhoto(server, pupil);
  await server.ok(pupil.id, 'POST /velko/user/updateName', { name: '改过了' });
  const kept = async () => [(await server.loginAgain(pupil.id)).userName, (await fetch(photo)).status];

  // Same port and same environment as the running server, so it must be refused. The check after
  // the restart shows that the refused start has deleted nothing.
  await expect(new LocalServer(server.port, server.env).start('--afresh')).rejects.toThrow('Another server is using');
  await server.stop();
  await server.start();
  expect(await kept()).toEqual(['改过了', 200]);

  await server.stop();
  await server.start('--afresh');
  expect(await kept()).toEqual([pupil.name, 404]);
});

test.describe('with a timer that fails once the ports are open', () => {
  // Throws only once the process holds a listening socket, so the start itself is not disturbed.
  const fail = `if (process.getActiveResourcesInfo().includes('TCPServerWrap')) throw new Error('stray')`;
  // NODE_OPTIONS is split at spaces, and the script travels in a data URL, so it has to be
  // encoded.
  const timer = encodeURIComponent(`setInterval(() => { ${fail} }, 200)`);
  test.use({ serverEnv: { NODE_OPTIONS: `--import=data:text/javascript,${timer}` } });

  test('the server says so and goes on', async ({ server }) => {
    await expect.poll(() => server.output).toContain('Error: stray');
    expect(await server.login(PEOPLE.pupil.id)).toMatchObject({ userId: PEOPLE.pupil.id });
  });

  test('the server goes on even when nobody reads what it says', async ({ server }) => {
    server.stopReading();
    // Each of them prints a code.
    for (const { id } of WRITERS) expect(await server.loginAgain(id)).toMatchObject({ userId: id });
  });
});
