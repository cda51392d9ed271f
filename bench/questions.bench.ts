import { join } from 'node:path';
import Database from 'libsql';
import { postTask } from '../e2e/support/chat';
import { PEOPLE, expect, test } from '../e2e/support/fixtures';
import type { Route } from '../e2e/support/local-server';
import { PAST_QUESTIONS } from '../server/seeds/question-table';
import { report } from './measure';

const RUNS = 15;
const QUESTIONS = 50_000;
/** Every so many are the pupil's, and another share the teacher's. */
const [PUPILS, TEACHERS] = [100, 10];
const { pupil, teacher } = PEOPLE;
const PAGE = 'pageNum=2&pageSize=10&isAsc=desc&labelName=数学';

const READS: [name: string, userId: string, Route][] = [
  ['a page of her 500', pupil.id, `GET /velko/questions/asker?${PAGE}&state=0,1,2,3,4,-1,-2&orderByColumn=create_time`],
  [
    'a page of his 5,000, by state',
    teacher.id,
    `GET /velko/questions/answerer?${PAGE}&state=0,1,2,3,4&orderByColumn=state,create_time`,
  ],
  ['his unread marks', teacher.id, `GET /velko/questionsQueue/mine?pageSize=100&answererId=${teacher.id}`],
];

/** Copies one settled question, straight in the database: asking them all would take minutes. */
function addQuestions(dataDir: string): void {
  const db = new Database(join(dataDir, 'records.db'));
  db.exec(`with recursive counted(n) as (select 1 union all select n + 1 from counted where n < ${QUESTIONS})
    insert into record select kind, 'copy' || n, json_set(body,
      '$.id', 'copy' || n,
      '$.askerId', iif(n % ${PUPILS} = 0, '${pupil.id}', 'pupil' || (n % ${PUPILS})),
      '$.answererId', iif(n % ${TEACHERS} = 0, '${teacher.id}', 'teacher' || (n % ${TEACHERS})),
      '$.createTime', datetime('now', '-400 days', '+' || (n * 10) || ' minutes'))
    from counted, record where kind = 'question' and id = '${PAST_QUESTIONS.unreadByPupil.id}';
    pragma journal_mode = delete`);
  db.close();
}

test('questions', async ({ server }) => {
  await server.stop();
  addQuestions(server.env['DATA_DIR']);
  await server.start();

  const figures = READS.map(([name]) => ({ name, values: [] as number[], unit: 'ms', aim: 50 }));
  await server.login(teacher.id);
  for (let run = 0; run < RUNS; run++) {
    // So that no run can live on what the one before has read.
    await postTask(server, pupil, teacher);
    for (const [index, [, userId, route]] of READS.entries()) {
      const start = performance.now();
      const { total } = await server.ok<{ total: number }>(userId, route);
      figures[index].values.push(performance.now() - start);
      expect(total).toBeGreaterThan(QUESTIONS / PUPILS);
    }
  }
  report(`One's own among ${QUESTIONS.toLocaleString('en')} questions`, figures);
});
