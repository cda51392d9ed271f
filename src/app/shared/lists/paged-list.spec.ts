import { Subject, of } from 'rxjs';
import { describe, expect, it } from 'vitest';
import type { ApiResponse, Page } from '@/records/api-response';
import { PagedList } from './paged-list';

function setUp() {
  const pageNums: number[] = [];
  const answers: Subject<ApiResponse<Page<string>>>[] = [];
  const list = new PagedList<string>(({ pageNum }) => {
    pageNums.push(pageNum);
    return (answers[answers.length] = new Subject());
  });
  const answer = (rows: string[], total: number, request = answers.length - 1) =>
    answers[request].next({ code: 200, rows, total });
  return { list, pageNums, answer, refuse: (msg: string) => answers.at(-1)?.next({ code: 500, msg }) };
}

describe('PagedList', () => {
  it('drops the answer of a load that a reset has overtaken', () => {
    const { list, answer } = setUp();
    list.reset();
    list.reset();
    answer(['new'], 1, 1);
    answer(['old'], 9, 0);
    expect([list.rows(), list.complete()]).toEqual([['new'], true]);
  });

  it('asks for each page once, stops at the end and goes on after a reset', () => {
    const { list, pageNums, answer } = setUp();
    for (let round = 0; round < 2; round++) {
      list.reset({ keepRows: true });
      list.more();
      answer(['a'], 2);
      list.more();
      answer(['b'], 2);
      list.more();
    }
    expect(pageNums).toEqual([1, 2, 1, 2]);
    expect(list.rows()).toEqual(['a', 'b']);
  });

  it('keeps its rows after a failure and asks for the failed page again', () => {
    const { list, pageNums, answer, refuse } = setUp();
    list.reset();
    answer(['a'], 2);
    list.more();
    refuse('出错');
    expect([list.state(), list.failure(), list.rows()]).toEqual(['error', '出错', ['a']]);
    list.more();
    expect(pageNums).toEqual([1, 2, 2]);
  });

  it.each([undefined, (row: string) => row])(
    'reads all shown pages anew on a reload, and goes on after them',
    (idOf) => {
      let stored = [...'abcde'];
      const list = new PagedList<string>(
        ({ pageNum, pageSize }) =>
          of({ code: 200 as const, rows: stored.slice((pageNum - 1) * pageSize, pageNum * pageSize), total: 5 }),
        { pageSize: 2, idOf },
      );
      list.reset();
      list.more();
      stored = [...'ABCDE'];
      list.reload();
      expect(list.rows().join('')).toBe('ABCD');
      list.more();
      expect([list.rows().join(''), list.complete()]).toEqual(['ABCDE', true]);
    },
  );

  it('misses no row and doubles none when a change has moved rows on the server', () => {
    let stored = [...'abcde'].map((id) => ({ id, isRead: false }));
    const list = new PagedList<(typeof stored)[number]>(
      ({ pageNum, pageSize }) =>
        of({ code: 200 as const, rows: stored.slice((pageNum - 1) * pageSize, pageNum * pageSize), total: 5 }),
      { pageSize: 2, idOf: ({ id }) => id },
    );
    list.reset();
    list.change(({ id }) => id === 'a', { isRead: true });
    stored = [...stored.slice(1), list.rows()[0]];
    list.more();
    list.more();
    expect([list.rows().map(({ id }) => id), list.complete()]).toEqual([[...'abcde'], true]);
  });

  it('misses no row after changed ones have left the list on the server', () => {
    let stored = [...'abcdefg'];
    const list = new PagedList<{ id: string }>(
      ({ pageNum, pageSize }) => {
        const rows = stored.slice((pageNum - 1) * pageSize, pageNum * pageSize).map((id) => ({ id }));
        return of({ code: 200 as const, rows, total: stored.length });
      },
      { pageSize: 2, idOf: ({ id }) => id },
    );
    list.reset();
    list.change(() => true, {});
    stored = stored.slice(2);
    list.more();
    list.more();
    expect([list.rows().map(({ id }) => id), list.complete()]).toEqual([[...'abcdefg'], true]);
  });

  it.each([
    { gone: 'b', options: {}, left: 'acd' },
    { gone: 'b', options: { idOf: String }, left: 'acd' },
    { gone: 'adg', options: {}, left: 'bc' },
  ])('stays as far as it was read after a removal, then skips no row and doubles none: %j', (deletion) => {
    const stays = (row: string) => !deletion.gone.includes(row);
    let stored = [...'abcdefghi'];
    const list = new PagedList<string>(
      ({ pageNum, pageSize }) => {
        const rows = stored.slice((pageNum - 1) * pageSize, pageNum * pageSize);
        return of({ code: 200 as const, rows, total: stored.length });
      },
      { pageSize: 2, ...deletion.options },
    );
    list.reset();
    list.more();
    stored = stored.filter(stays);
    list.remove((row) => !stays(row));
    expect(list.rows().join('')).toBe(deletion.left);
    for (let page = 0; page < 2; page++) list.more();
    expect([list.rows(), list.complete()]).toEqual([stored, true]);
  });

  it.each([
    ['taken one out', 'bcdefg', 'abcdefg'],
    ['put one in', 'Zabcdefg', 'abcdefg'],
  ])('misses no row and doubles none when somebody else has %s between two pages', (_, later, shown) => {
    let stored = 'abcdefg';
    const list = new PagedList<string>(
      ({ pageNum, pageSize }) => {
        const rows = [...stored].slice((pageNum - 1) * pageSize, pageNum * pageSize);
        return of({ code: 200, rows, total: stored.length });
      },
      { pageSize: 2 },
    );
    list.reset();
    stored = later;
    for (let page = 0; page < 4; page++) list.more();
    expect([list.rows().join(''), list.complete()]).toEqual([shown, true]);
  });

  it('shows an appended row once, and misses none that the server has moved for it', () => {
    const stored = ['a', 'b', 'c'];
    const list = new PagedList<string>(
      ({ pageNum, pageSize }) =>
        of({ code: 200, rows: stored.slice((pageNum - 1) * pageSize, pageNum * pageSize), total: stored.length }),
      { pageSize: 2, idOf: (row) => row },
    );
    list.reset();
    stored.unshift('new');
    list.append('new');
    list.append('new');
    list.more();
    expect([list.rows(), list.complete()]).toEqual([['a', 'b', 'new', 'c'], true]);
  });

  it('reads a next page alone again once it has seen that a change moved no row', () => {
    const ranges: string[] = [];
    const list = new PagedList<string>(
      ({ pageNum, pageSize }) => {
        ranges.push(`${pageNum}x${pageSize}`);
        return of({ code: 200, rows: [...'abcdefgh'].slice((pageNum - 1) * pageSize, pageNum * pageSize), total: 8 });
      },
      { pageSize: 2 },
    );
    list.reset();
    list.remove(() => false);
    for (let page = 0; page < 3; page++) list.more();
    expect([ranges, list.rows().join('')]).toEqual([['1x2', '1x4', '3x2', '4x2'], 'abcdefgh']);
  });

  it('asks for nothing and drops what is on its way once it is cleared', () => {
    const { list, pageNums, answer } = setUp();
    list.reset();
    list.clear();
    answer(['late'], 2);
    list.more();
    list.remove(() => true);
    expect([list.state(), list.rows(), pageNums]).toEqual(['idle', [], [1]]);
  });

  it('keeps a dismissed row away from all that it reads, and misses none for it, until it starts again', () => {
    const list = new PagedList<string>(
      ({ pageNum, pageSize }) =>
        of({ code: 200, rows: [...'abcdef'].slice((pageNum - 1) * pageSize, pageNum * pageSize), total: 6 }),
      { pageSize: 2 },
    );
    list.reset();
    list.dismiss((row) => row === 'a');
    const seen = [list.rows().join('')];
    for (const step of ['reload', 'more', 'more', 'reload', 'reset'] as const) {
      list[step]();
      seen.push(list.rows().join(''));
    }
    expect(seen).toEqual(['b', 'bc', 'bcde', 'bcdef', 'bcdef', 'ab']);
  });

  it('drops a page that was on its way during a removal', () => {
    const { list, answer } = setUp();
    list.reset();
    answer(['a', 'b'], 3);
    list.reset({ keepRows: true });
    list.remove((row) => row === 'a');
    answer(['a', 'b'], 3, 1);
    expect(list.rows()).toEqual(['b']);
    answer(['b', 'c'], 2);
    expect(list.rows()).toEqual(['b', 'c']);
  });

  it.each([
    [1, 'resolved'],
    [2, 'loading'],
  ])('without the only shown row of %d it is %s', (total, state) => {
    const { list, answer } = setUp();
    list.reset();
    answer(['a'], total);
    list.remove(() => true);
    expect([list.state(), list.total()]).toEqual([state, total - 1]);
  });

  it('ends at an empty page, even if the total promises more', () => {
    const { list, answer } = setUp();
    list.reset();
    answer([], 5);
    expect(list.complete()).toBe(true);
  });
});
