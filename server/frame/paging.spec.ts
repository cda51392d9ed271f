import { expect, it } from 'vitest';
import { page } from './paging';

const ROWS = [
  { id: 'a', state: '1', createTime: '2026-01-01 10:00:00' },
  { id: 'b', state: '0', createTime: '2026-01-02 10:00:00' },
  { id: 'c', state: '1', createTime: '2026-01-03 10:00:00' },
  { id: 'd', state: '0', createTime: '2026-01-03 10:00:00' },
];

it.each([
  ['newest first, also within a second', { orderByColumn: 'create_time', isAsc: 'desc' }, 'dcba'],
  ['the direction on the last column only', { orderByColumn: 'state,create_time ', isAsc: 'desc' }, 'dbca'],
  ['no order by a column outside the list', { orderByColumn: 'id', isAsc: 'desc' }, 'abcd'],
  ['a later page, asked for in texts', { pageNum: '2', pageSize: '3' }, 'd'],
  ['nothing beyond the end', { pageNum: 3, pageSize: 2 }, ''],
  ['the first page for nonsense', { pageNum: -1, pageSize: 'null' }, 'abcd'],
])('gives %s', (_name, request, ids) => {
  const { rows, total } = page(ROWS, request);
  expect([rows.map(({ id }) => id).join(''), total]).toEqual([ids, 4]);
});
