import type { Data } from '@/records/api-response';
import type { UserProfileInfo } from '@/records/user';
import { PEOPLE, expect, test } from './support/fixtures';

const WRITERS = [PEOPLE.pupil, PEOPLE.secondPupil, PEOPLE.teacher, PEOPLE.secondTeacher];

test('a server that is killed while it writes loses nothing that it has answered', async ({ server }) => {
  await Promise.all(WRITERS.map(({ id }) => server.login(id)));
  const answered = new Map<string, number>();
  let killed: Promise<void> | undefined;
  const countUp = async (userId: string) => {
    for (let count = 1; ; count++) {
      await server.ok(userId, 'POST /velko/user/updateName', { name: '计数', bewrite: String(count) });
      answered.set(userId, count);
      if (WRITERS.every(({ id }) => (answered.get(id) ?? 0) >= 25)) killed ??= server.kill();
    }
  };
  await Promise.allSettled(WRITERS.map(({ id }) => countUp(id)));
  expect(killed, 'the writers ended because of the kill').toBeDefined();
  await killed;

  await server.start();
  for (const [userId, count] of answered) {
    const { data } = await server.ok<Data<UserProfileInfo>>(userId, 'GET /velko/userProfile/self');
    expect(Number(data.bewrite)).toBeGreaterThanOrEqual(count);
  }
});
