import type { Page } from '@/records/api-response';
import { text } from './fields';
import type { Fields } from './operation';

const DEFAULT_SIZE = 20;
const MAX_SIZE = 1000;

/** The columns that a list may be ordered by, and the field behind each. */
const COLUMNS = new Map([
  ['create_time', 'createTime'],
  ['update_time', 'updateTime'],
  ['state', 'state'],
  ['title', 'title'],
  ['sort', 'sort'],
  ['sort_sn', 'sortSn'],
  ['signedCount', 'signedCount'],
]);

/** The page of `rows` that a request asks for. Without a known column they keep their order. */
export function page<Row extends object>(rows: readonly Row[], request: Fields): Page<Row> {
  const size = Math.min(count(request['pageSize']) ?? DEFAULT_SIZE, MAX_SIZE);
  const start = ((count(request['pageNum']) ?? 1) - 1) * size;
  return { rows: ordered(rows, request).slice(start, start + size), total: rows.length };
}

function count(value: unknown): number | undefined {
  const number = Math.floor(Number(text(value)));
  return number >= 1 ? number : undefined;
}

/** As in SQL, the direction belongs to the last column: "state,create_time" descending is lowest state, then newest. */
function ordered<Row extends object>(rows: readonly Row[], request: Fields): readonly Row[] {
  const fields = text(request['orderByColumn'])
    .split(',')
    .flatMap((column) => COLUMNS.get(column.trim()) ?? []);
  if (!fields.length) return rows;
  const direction = request['isAsc'] === 'desc' ? -1 : 1;
  // Times are exact to the second only, so equal rows follow the direction too.
  return (direction < 0 ? rows.toReversed() : rows).toSorted((a, b) => {
    for (const field of fields) {
      const [left, right] = [Reflect.get(a, field), Reflect.get(b, field)];
      const order = left < right ? -1 : left > right ? 1 : 0;
      if (order) return field === fields.at(-1) ? order * direction : order;
    }
    return 0;
  });
}
