import { describe, expect, it } from 'vitest';
import { deleteJsonArrData, updateJsonArrData } from './lists';

describe('lists', () => {
  // Frozen, so that a change in place throws.
  const rows = Object.freeze<{ id: number | string; name: string }[]>([
    { id: 12, name: 'first' },
    { id: 5, name: 'other' },
    { id: '12', name: 'last' },
  ]);
  const names = (list: typeof rows) => list.map((row) => row.name);

  it.each([
    ['replaces every match', rows, 12, ['new', 'other', 'new']],
    ['appends when nothing matches', rows, 1, ['first', 'other', 'last', 'new']],
    ['starts a missing list', null, 1, ['new']],
  ])('an update %s', (_, list, id, expected) => {
    expect(names(updateJsonArrData(list, 'id', { id, name: 'new' }))).toEqual(expected);
  });

  it('deletes records by their field and plain values by themselves', () => {
    expect(names(deleteJsonArrData(rows, 'id', '12'))).toEqual(['other']);
    expect(deleteJsonArrData(['a', 'b', 'a'], '', 'a')).toEqual(['b']);
  });
});
