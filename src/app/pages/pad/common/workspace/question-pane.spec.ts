import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { expect, it, vi } from 'vitest';
import type { QuestionList } from '@/pages/common/questions/question-list';
import type { QuestionInfo } from '@/records/question';
import { setUpApp } from '../../../../../testing/app-test-bed';
import { QuestionPane } from './question-pane';

it.each([
  ['calls the user into a running lesson', { state: '1' }, true],
  ['leaves it to the user’s other device', { state: '1', timing: { isReaderIn: true } }, false],
  ['shows the chat of one that is over by now', { state: '2' }, false],
])('%s', async (_, record, isCalled) => {
  const { requestTo } = setUpApp({ stored: { userId: 'me', token: 'token' } });
  const loaded = new Subject<void>();
  const rejoinRoom = vi.fn();
  const list = { loaded, rejoinRoom, rows: () => [{ id: '7', kinds: '0', state: '1' }] };
  const pane = TestBed.runInInjectionContext(() => new QuestionPane(list as unknown as QuestionList));
  loaded.next();
  requestTo('/velko/questions/7').flush({ code: 200, data: { kinds: '0', ...record } });
  await vi.waitFor(() => expect([rejoinRoom.mock.calls.length, pane.holds('7')]).toEqual([+isCalled, !isCalled]));
});

it.each<[string, object[], number]>([
  ['while the row is marked', [{ id: '7', state: '2', answererFlag: '0' }], 1],
  ['while the row tells an older state', [{ id: '7', state: '1', answererFlag: '1' }], 1],
  ['never for a row that is right', [{ id: '7', state: '2', answererFlag: '1' }], 0],
  ['never for another question', [{ id: '8', state: '1', answererFlag: '0' }], 0],
])('reads the list again once its chat was seen, %s', (_, listed, reloads) => {
  setUpApp();
  const list = { loaded: new Subject<void>(), reload: vi.fn(), rows: () => listed };
  const pane = TestBed.runInInjectionContext(() => new QuestionPane(list as unknown as QuestionList));
  pane.noteSeen({ id: '7', state: '2' } as QuestionInfo);
  expect(list.reload).toHaveBeenCalledTimes(reloads);
});
