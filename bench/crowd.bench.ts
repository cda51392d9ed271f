/*
 * Measures how fast a question reaches a thousand connected teachers while questions keep coming.
 * The accounts are written into the database while the server is stopped, then child processes
 * connect as the teachers and collect what they are offered. The test asks at a steady pace and
 * notes when, and at the end fetches the collected offers and matches them to the questions by id.
 */
import { fork } from 'node:child_process';
import { createHash } from 'node:crypto';
import { once } from 'node:events';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import Database from 'libsql';
import { PEOPLE, expect, test } from '../e2e/support/fixtures';
import { DAY, MINUTE } from '../server/frame/time';
import { LABELS } from '../server/seeds/catalogue';
import type { Data } from '@/records/api-response';
import { report } from './measure';

const TEACHERS = 1000;
const FOLLOWS = 5000;
/** Each of the second half comes while the offers of an earlier one lapse. */
const QUESTIONS = 100;
const QUESTIONS_PER_MINUTE = 50;
/** So many hold the teachers' connections. */
const PROCESSES = 4;
const { maths } = LABELS;

interface Offer {
  questionId: string;
  userId: string;
  time: number;
}

/**
 * Milliseconds since the epoch with fractions, so that times from several processes can be
 * compared.
 */
const now = () => performance.timeOrigin + performance.now();
const tokenOf = (userId: string) => `token of ${userId}`;
/**
 * Counts upwards as text: numbered(3, 5) gives '5', '6' and '7'.
 */
const numbered = (count: number, first: number) => Array.from({ length: count }, (_, number) => `${first + number}`);
const teachers = numbered(TEACHERS, 13900000000);
const pupils = numbered(QUESTIONS, 13700000000);

/** Copies a teacher and a pupil, straight in the database: opening all accounts would take minutes. */
function addPeople(dataDir: string): void {
  const db = new Database(join(dataDir, 'records.db'));
  const read = (kind: string, test: string) => {
    const [row] = db.prepare(`select body from record where kind = ? and ${test}`).all(kind) as { body: string }[];
    return JSON.parse(row.body);
  };
  // The id comes last, so that it replaces the one that a copied record brings along.
  const add = (kind: string, id: string, fields: object) =>
    db.prepare('insert into record values (?, ?, ?)').run(kind, id, JSON.stringify({ createTime: '', ...fields, id }));

  const user = read('user', `id = '${PEOPLE.teacher.id}'`);
  const identity = read('answerer', `body ->> 'userId' = '${user.id}' and body ->> 'labelCode' = '${maths.labelCode}'`);
  // A single transaction for some 9300 rows, which spares a commit for each of them.
  db.exec('begin');
  for (const userId of [...pupils, ...teachers]) {
    add('user', userId, { ...user, standIn: `stand-in ${userId}`, spreadCode: userId });
    add('wallet', userId, { freeTries: 1 });
    // The session is stored under the hash of its token, while the requests below send the token
    // itself.
    const tokenHash = createHash('sha256').update(tokenOf(userId)).digest('hex');
    add('session', tokenHash, { userId, expires: Date.now() + DAY });
  }
  for (const userId of teachers) add('answerer', `of ${userId}`, { ...identity, userId });
  for (let number = 0; number < FOLLOWS; number++) {
    // Spreads the entries evenly: 50 for each pupil and 5 for each teacher.
    const [userId, partnerId] = [pupils[number % QUESTIONS], teachers[number % TEACHERS]];
    add('rosterEntry', `copy${number}`, { userId, partnerId, list: 'follow' });
  }
  // The journal mode has to wait for the commit, as SQLite does not switch to or from WAL inside a
  // transaction.
  db.exec('commit; pragma journal_mode = delete');
  db.close();
}

test('a crowd', async ({ server }) => {
  await server.stop();
  addPeople(server.env['DATA_DIR']);
  await server.start();
  const processes = Array.from({ length: PROCESSES }, () => fork('bench/listeners.mjs'));
  const logins = teachers.map((userId) => ({ userId, token: tokenOf(userId) }));
  for (const [index, process] of processes.entries()) {
    // Deals the teachers out in turn, 250 to a process. The answer awaited next holds back the
    // questions until the process has reported.
    process.send({ port: server.port + 2, logins: logins.filter((_, number) => number % PROCESSES === index) });
    await once(process, 'message');
  }

  const asked = new Map<string, number>();
  for (const userId of pupils) {
    const time = now();
    const question = { kinds: '0', title: '请求答疑', labelCode: maths.labelCode };
    const answer = await server.send<Data<string>>('POST /velko/questions/ask', question, tokenOf(userId));
    expect(answer).toMatchObject({ code: 200 });
    asked.set((answer as Data<string>).data, time);
    // Keeps the pace at one question in 1200 ms: if asking took 300, it waits another 900. After a
    // slower answer the next question follows at once.
    await pause(time + MINUTE / QUESTIONS_PER_MINUTE - now());
  }

  // Listens before the request goes out, so that no report is missed.
  const reports = processes.map((process) => once(process, 'message') as Promise<[Offer[]]>);
  processes.forEach((process) => process.send('report'));
  const offers = (await Promise.all(reports)).flatMap(([offers]) => offers);
  const runs = [...asked].map(([id, time]) => {
    // Keeps the earliest offer per teacher. This relies on each process reporting in the order of
    // hearing, since a teacher's offers all come from one process.
    const first = new Map<string, number>();
    // Whoever has let it pass is offered it again.
    for (const { userId, time: heard } of offers.filter(({ questionId }) => questionId === id))
      if (!first.has(userId)) first.set(userId, heard - time);
    expect(first.size).toBe(TEACHERS);
    // Sorted, so that the report can take the first, the middle and the last by position.
    return [...first.values()].toSorted((a, b) => a - b);
  });

  // The 50 at which the runs are split below is the first minute's share. It is written out, so it
  // has to follow when QUESTIONS_PER_MINUTE changes.
  report(`Ask → its offer, with ${TEACHERS} teachers online and ${QUESTIONS_PER_MINUTE} questions a minute`, [
    { name: 'at the first teacher', values: runs.map((times) => times[0]), unit: 'ms' },
    { name: 'at half of them', values: runs.map((times) => times[TEACHERS / 2]), unit: 'ms' },
    {
      name: 'at the last, in the first minute',
      values: runs.slice(0, 50).map((times) => times.at(-1)!),
      unit: 'ms',
      aim: 100,
    },
    {
      name: 'at the last, while offers lapse',
      values: runs.slice(50).map((times) => times.at(-1)!),
      unit: 'ms',
      aim: 100,
    },
  ]);
});
