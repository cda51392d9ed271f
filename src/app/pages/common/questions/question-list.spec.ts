import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { PushService } from '@/services/push/push.service';
import { silence } from '../../../../testing/app-test-bed';
import { withScriptedServer } from '../../../../testing/scripted-server';
import { QuestionList, type QuestionListOptions } from './question-list';

const TOTAL = 25;
const ROWS = Array.from({ length: TOTAL }, (_, id) => ({ id: String(id) }));

/** A list whose first page is on its way. */
function setUp(options?: QuestionListOptions) {
  const { subject: list, take } = withScriptedServer(() => new QuestionList('asker', options));
  list.show({ labelCode: '101' });
  return {
    list,
    openLine: () => TestBed.inject(PushService).noteLineOpened(),
    /** Answers what is on its way, and tells which rows that were. */
    answer: async (failure?: object) => {
      TestBed.tick();
      const requests = await take('/velko/questions/asker');
      return requests.map((request) => {
        const [page, size] = ['pageNum', 'pageSize'].map((name) => Number(request.request.params.get(name)));
        const [start, end] = [(page - 1) * size, page * size];
        request.flush(failure ?? { code: 200, rows: ROWS.slice(start, end), total: TOTAL });
        return `${start}-${end}`;
      });
    },
  };
}

it('is read again as far as it is shown once the line is back, and keeps its rows if that fails', async () => {
  const { list, openLine, answer } = setUp();
  await answer();
  list.more();
  await answer();
  openLine();
  expect(await answer(silence())).toEqual(['0-20']);
  expect([list.rows().length, await answer()]).toEqual([20, []]);
});

it('gives up no answer that is on its way for a line that opens again and again', async () => {
  const { list, openLine, answer } = setUp();
  openLine();
  openLine();
  expect(await answer()).toEqual(['0-10']);
  expect([list.rows().length, await answer(), await answer()]).toEqual([10, ['0-10'], []]);
});
