import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { expect, it, vi } from 'vitest';
import type { QuestionList } from '@/pages/common/questions/question-list';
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
