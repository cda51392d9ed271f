import { describe, expect, it } from 'vitest';
import type { Page } from '@/records/api-response';
import type { NoticeInfo } from '@/records/notice';
import { dravelonTasks } from '../data/pairing/daily-tasks';
import { notices } from '../data/notices';
import { PEOPLE } from '../seeds/people';
import { call, useSeededServer } from '../testing';

useSeededServer();

const { pupil, secondPupil, blankPupil } = PEOPLE;
const NOTICES = 'GET /velko/notice/loadNoticePage';
const OPEN_FIRST = { orderByColumn: 'state,create_time', isAsc: 'desc', pageSize: 100 };

type Row = Pick<NoticeInfo, 'id' | 'title' | 'state' | 'createTime'>;

const newestFirst = (rows: Row[]) => rows.toSorted((a, b) => b.createTime.localeCompare(a.createTime));

describe.each([
  { name: 'notices', list: NOTICES, mark: 'POST /velko/notice/updateNotice', kind: notices },
  {
    name: 'tasks',
    list: 'GET /velko/dravelonTasks/listMy',
    mark: 'POST /velko/dravelonTasks/updateTask',
    kind: dravelonTasks,
  },
] as const)('$name', ({ list, mark, kind }) => {
  const rowsOf = async (userId: string) => (await call<Page<Row>>(userId, list, OPEN_FIRST)).rows;

  it('come with the open ones first, then the newest', async () => {
    const [first] = await rowsOf(pupil.id);
    await call(pupil.id, mark, { id: first.id, state: '1' });

    const rows = await rowsOf(pupil.id);
    const inState = (wanted: string) => newestFirst(rows.filter(({ state }) => state === wanted));
    expect(rows).toEqual([...inState('0'), ...inState('1')]);
    expect([rows[0].state, inState('1')[0].id]).toEqual(['0', first.id]);
  });

  it('are seen and marked by their owner alone, who changes nothing but the mark', async () => {
    const [row] = await rowsOf(pupil.id);
    const sent = { ...row, state: '1', title: '改过的', userId: secondPupil.id };
    expect(await rowsOf(secondPupil.id)).not.toContainEqual(row);
    expect((await call(secondPupil.id, mark, sent)).code).toBe(500);
    expect((await call(pupil.id, mark, { ...sent, state: '7' })).code).toBe(500);
    expect(kind.get(row.id)).toEqual(row);

    await call(pupil.id, mark, sent);
    expect(kind.get(row.id)).toEqual({ ...row, state: '1' });
  });
});

it('answers the newest notices oldest first when no order is asked for', async () => {
  const all = await call<Page<Row>>(pupil.id, NOTICES, OPEN_FIRST);
  const nine = await call<Page<Row>>(pupil.id, NOTICES, { pageNum: 1, pageSize: 9, total: 0 });
  expect(nine.rows).toEqual(newestFirst(all.rows).slice(0, 9).toReversed());
  expect(nine.total).toBe(all.rows.length);
});

it('shows a broadcast to the accounts that existed by then, and lets nobody mark it for all', async () => {
  const fresh = notices.add({ userId: '', toType: 'ALL', fromName: '', title: '新的', content: '', state: '0' });
  expect((await call(blankPupil.id, 'POST /velko/notice/updateNotice', { id: fresh.id, state: '1' })).code).toBe(500);
  expect((await call<Page<Row>>(blankPupil.id, NOTICES)).rows).toEqual([fresh]);
  expect((await call<Page<Row>>(secondPupil.id, NOTICES)).rows.map(({ title }) => title)).toContain('谨防诈骗');
});
