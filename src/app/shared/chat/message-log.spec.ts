import { Subject } from 'rxjs';
import { describe, expect, it } from 'vitest';
import type { ApiResponse, Page } from '@/records/api-response';
import { withScriptedServer } from '../../../testing/scripted-server';
import { readLine, type StoredMessage } from './chat-message';
import { MessageLog } from './message-log';

const SENDER = { fromUserId: 'teacher', fromUserName: '陈老师', fromUserAvatar: '' };
const row = (id: string, content = JSON.stringify({ txt: id })) => ({
  ...SENDER,
  id,
  content,
  createTime: '2026-01-01',
});
const line = (txt: string, id?: string) => readLine({ ...SENDER, id, data: { txt } })!;

function setUp() {
  let answers: Subject<ApiResponse<Page<StoredMessage>>>;
  const { subject: log } = withScriptedServer(() => new MessageLog(() => (answers = new Subject())));
  /** Starts a load, and gives the way to answer it with rows, oldest first. */
  const load = () => {
    const [done, answer] = [log.load(), answers];
    return (...rows: StoredMessage[]) => {
      answer.next({ code: 200, rows: rows.reverse(), total: rows.length });
      return done;
    };
  };
  return { log, load, texts: () => log.messages().map(({ data }) => data.txt) };
}

describe('MessageLog', () => {
  it.each([
    { id: 'b', rows: ['a', 'b'] },
    { id: 'b', rows: ['a'] },
    { id: undefined, rows: ['a', 'b'] },
    { id: undefined, rows: ['a'] },
  ])('shows a line that came during a load once: %o', async ({ id, rows }) => {
    const { log, load, texts } = setUp();
    const answer = load();
    log.add(line('b', id));
    await answer(...rows.map((id) => row(id)));
    expect(texts()).toEqual(['a', 'b']);
  });

  it('knows a line that comes after its row, but not the same words said again', async () => {
    const { log, load, texts } = setUp();
    await load()(row('a'));
    log.add(line('a', 'a'));
    log.add(line('a', 'b'));
    expect(texts()).toEqual(['a', 'a']);
  });

  it('lets no late answer undo a newer one or a withdrawal, and drops what the other side withdrew', async () => {
    const { log, load, texts } = setUp();
    log.add(line('gone', 'gone'));
    const [older, newer] = [load(), load()];
    log.remove('a');
    await newer(row('a'), row('b'));
    await older(row('a'));
    expect(texts()).toEqual(['b']);
  });

  it('leaves out unreadable rows and whatever is no web address', async () => {
    const { log, load } = setUp();
    const unreadable = ['{', '666', 'null', '{"txt":{"a":1}}', '{"file":"javascript:alert(1)"}'];
    const mixed = JSON.stringify({ txt: '看', pic: 'data:image/png,', voice: 'https://files/a.m4a' });
    await load()(...unreadable.map((content) => row(content, content)), row('mixed', mixed));
    expect(log.messages().map(({ data }) => data)).toEqual([
      { txt: '看', pic: '', voice: 'https://files/a.m4a', video: '', file: '' },
    ]);
  });
});
