import { join } from 'node:path';
import Database from 'libsql';
import { isOk } from '@/records/api-response';
import { postTask } from '../e2e/support/chat';
import { PEOPLE, expect, test } from '../e2e/support/fixtures';
import type { Route } from '../e2e/support/local-server';
import { LABELS } from '../server/seeds/catalogue';
import { PAST_QUESTIONS } from '../server/seeds/question-table';
import { report } from './measure';

const RUNS = 15;
const [QUESTIONS, BOOKINGS] = [50_000, 200_000];
/** Every so many are the pupil's, and another share the teacher's. */
const [PUPILS, TEACHERS] = [100, 10];
const { pupil, pupilWithoutMoney, teacher } = PEOPLE;
const PAGE = 'pageNum=2&pageSize=10&isAsc=desc&labelName=数学';
const MONEY_LOG = 'GET /velko/finance/loadUserBalanceLog?pageNum=2&pageSize=20';

const READS: [name: string, userId: string, Route][] = [
  ['a page of her 500', pupil.id, `GET /velko/questions/asker?${PAGE}&state=0,1,2,3,4,-1,-2&orderByColumn=create_time`],
  [
    'a page of his 5,000, by state',
    teacher.id,
    `GET /velko/questions/answerer?${PAGE}&state=0,1,2,3,4&orderByColumn=state,create_time`,
  ],
  ['his unread marks', teacher.id, `GET /velko/questionsQueue/mine?pageSize=100&answererId=${teacher.id}`],
  ['a page of her 2,000 bookings', pupil.id, MONEY_LOG],
  ['a page of his 20,000 bookings', teacher.id, MONEY_LOG],
];

const counted = (last: number) =>
  `with recursive counted(n) as (select 1 union all select n + 1 from counted where n < ${last})`;
const accountOf = (userId: string) =>
  `(select id from record where kind = 'account' and body ->> 'userId' = '${userId}')`;

/** Copies one settled question and one booking, straight in the database: asking them all would take minutes. */
function addPast(dataDir: string): void {
  const db = new Database(join(dataDir, 'records.db'));
  db.exec(`${counted(QUESTIONS)}
    insert into record select kind, 'copy' || n, json_set(body,
      '$.id', 'copy' || n,
      '$.askerId', iif(n % ${PUPILS} = 0, '${pupil.id}', 'pupil' || (n % ${PUPILS})),
      '$.answererId', iif(n % ${TEACHERS} = 0, '${teacher.id}', 'teacher' || (n % ${TEACHERS})),
      '$.createTime', datetime('now', '-400 days', '+' || (n * 10) || ' minutes'))
    from counted, record where kind = 'question' and id = '${PAST_QUESTIONS.unreadByPupil.id}';
    ${counted(BOOKINGS)}
    insert into record select kind, 'copy' || n, json_set(body,
      '$.id', 'copy' || n,
      '$.subjectId', 'copy' || (n % ${QUESTIONS}),
      '$.to.accountId', case when n % ${PUPILS} = 0 then ${accountOf(pupil.id)}
        when n % ${TEACHERS} = 1 then ${accountOf(teacher.id)} else 'account' || (n % 1000) end,
      '$.createTime', datetime('now', '-400 days', '+' || (n * 2) || ' minutes'))
    from counted, record where kind = 'booking' and id = '1';
    pragma journal_mode = delete`);
  db.close();
}

test('a long past', async ({ server }) => {
  await server.stop();
  addPast(server.env['DATA_DIR']);
  await server.start();

  // It is refused only once the question is stored, for want of money.
  const askInVain = () =>
    server.api(pupilWithoutMoney.id, 'POST /velko/questionsQueue/apply', { labelCode: LABELS.maths.labelCode });
  while (isOk(await askInVain())) continue;

  const figures = READS.map(([name]) => ({ name, values: [] as number[], unit: 'ms', aim: 50 }));
  await server.login(teacher.id);
  for (let run = 0; run < RUNS; run++) {
    // So that no run can live on what the one before has read.
    await postTask(server, pupil, teacher);
    expect(await askInVain()).toMatchObject({ msg: '余额不足' });
    for (const [index, [, userId, route]] of READS.entries()) {
      const start = performance.now();
      const { total } = await server.ok<{ total: number }>(userId, route);
      figures[index].values.push(performance.now() - start);
      expect(total).toBeGreaterThan(QUESTIONS / PUPILS);
    }
  }
  report(
    `One's own among ${QUESTIONS.toLocaleString('en')} questions and ${BOOKINGS.toLocaleString('en')} bookings`,
    figures,
  );
});
