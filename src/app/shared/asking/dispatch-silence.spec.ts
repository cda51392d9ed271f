import { describe, expect, it } from 'vitest';
import { dateFormat } from '@/basics/dates';
import { silence } from '../../../testing/app-test-bed';
import {
  ASK,
  CANCEL,
  NONE_OPEN,
  OK,
  OPEN,
  PUBLISH,
  QUESTION,
  REFUSED,
  pass,
  setUpDispatch,
} from '../../../testing/dispatch-test-bed';
import { DISPATCH_MANNERS } from './dispatch-manner';

const { sheet } = DISPATCH_MANNERS;

it.each([
  [[{ id: 7, state: '0', kinds: '0' }], ['7', 'dialog']],
  [[], [undefined, 'idle']],
])('a question whose answer was lost is followed if the server has it: %j', async (rows, expected) => {
  const app = setUpDispatch();
  void app.askPost(QUESTION, sheet);
  await app.reply(OPEN, NONE_OPEN);
  await app.reply(ASK, silence());
  await app.reply(OPEN, { ...NONE_OPEN, rows });
  expect([app.follower.questionId(), app.follower.phases.phase()]).toEqual(expected);
});

const SILENT = silence();
const OTHER = { ...QUESTION, imgUrl: 'http://other' };
const SEARCHING = { state: '0', kinds: '0' };
const openWith = (id: number, { imgUrl }: typeof QUESTION) => ({
  ...NONE_OPEN,
  rows: [{ id, ...SEARCHING, imgUrl }],
});

describe('while nobody can tell whether another device searches,', () => {
  it('a question stays here at every try, and then ends that search first', async () => {
    const app = setUpDispatch();
    for (const count of [1, 2]) {
      void app.askPost(QUESTION, sheet);
      await app.reply(OPEN, SILENT);
      expect([app.waiting(), app.seen]).toEqual([
        [],
        Array(count).fill('toast 无法确认是否有提问正在派单，请检查网络后重试'),
      ]);
    }
    void app.askPost(QUESTION, sheet);
    // Late, but before the line counts as silent.
    await pass(7);
    await app.reply(OPEN, openWith(9, OTHER));
    expect(await app.reply(CANCEL, OK)).toEqual({ id: '9' });
    await pass(1.5);
    await app.reply(ASK, { code: 200, data: '7' });
    expect([app.confirm.mock.calls.length, app.follower.questionId()]).toEqual([1, '7']);
  });

  it('she may still prepare a question', async () => {
    const app = setUpDispatch();
    const prepared = app.follower.afterMakingWay(sheet, async () => 'prepared');
    await app.reply(OPEN, SILENT);
    expect([await prepared, app.seen]).toEqual(['prepared', []]);
  });
});

it('ends the search that another device runs by now, not only the one that was found before', async () => {
  const app = setUpDispatch();
  app.confirm.mockResolvedValueOnce(false);
  void app.askPost(QUESTION, sheet);
  await app.reply(OPEN, openWith(8, OTHER));
  void app.askPost(QUESTION, sheet);
  await app.reply('/velko/questions/8', { code: 200, data: { state: '-2', kinds: '0' } });
  await app.reply(OPEN, openWith(9, OTHER));
  expect(await app.reply(CANCEL, OK)).toEqual({ id: '9' });
});

describe('asked again after silence, a question', () => {
  const SEVEN_OPEN = openWith(7, QUESTION);

  async function askSilently() {
    const app = setUpDispatch();
    void app.askPost(QUESTION, sheet);
    await app.reply(OPEN, NONE_OPEN);
    const { requestId } = await app.reply(ASK, SILENT);
    await app.reply(OPEN, SILENT);
    return { ...app, requestId };
  }

  it('that runs by now is followed, and none is asked beside it', async () => {
    const app = await askSilently();
    void app.askPost(QUESTION, sheet);
    await app.reply(OPEN, SEVEN_OPEN);
    // As a server on UTC writes it.
    const createTime = dateFormat(new Date(Date.now() - 8 * 3_600_000), 'yyyy-MM-dd HH:mm:ss');
    await app.reply('/velko/questions/7', { code: 200, data: { ...SEARCHING, createTime } });
    expect([app.waiting(), app.follower.questionId(), app.confirm.mock.calls]).toEqual([[], '7', []]);
  });

  it('that is unknown goes out as the same one, whoever is online and whatever she has read by now, and anew if that has ended', async () => {
    const app = await askSilently();
    void app.askPost({ ...QUESTION, cfg: '{"online":"8"}', money: 8, agreedPrice: 8 }, sheet);
    await app.reply(OPEN, NONE_OPEN);
    expect(await app.reply(ASK, { code: 200, data: '7' })).toMatchObject({ requestId: app.requestId });
    await app.reply('/velko/questions/7', { code: 200, data: { state: '-1', kinds: '0' } });
    const { requestId } = await app.reply(ASK, { code: 200, data: '8' });
    expect([requestId === app.requestId, app.follower.questionId()]).toEqual([false, '8']);
  });

  it('that has waited in vain since is called off, and a new search begins', async () => {
    const app = await askSilently();
    await pass(20 * 60);
    void app.askPost(QUESTION, sheet);
    await app.reply(OPEN, SEVEN_OPEN);
    expect(await app.reply(CANCEL, OK)).toEqual({ id: '7' });
    const { requestId } = await app.reply(ASK, { code: 200, data: '8' });
    await app.reply('/velko/questions/8', { code: 200, data: SEARCHING });
    expect([requestId === app.requestId, app.waiting(), app.follower.questionId()]).toEqual([false, [], '8']);
  });

  it('that never came through calls off no search that another device has begun since', async () => {
    const app = await askSilently();
    await pass(20 * 60);
    void app.askPost(QUESTION, sheet);
    await app.reply(OPEN, openWith(9, OTHER));
    await app.reply('/velko/questions/9', { code: 200, data: SEARCHING });
    expect([app.waiting(), app.follower.questionId()]).toEqual([[], '9']);
  });

  it('that comes through only after 20 minutes is kept, though that answer is lost as well', async () => {
    const app = await askSilently();
    await pass(20 * 60);
    void app.askPost(QUESTION, sheet);
    await app.reply(OPEN, NONE_OPEN);
    expect(await app.reply(ASK, SILENT)).toMatchObject({ requestId: app.requestId });
    await app.reply(OPEN, SILENT);
    void app.askPost(QUESTION, sheet);
    await app.reply(OPEN, SEVEN_OPEN);
    await app.reply('/velko/questions/7', { code: 200, data: SEARCHING });
    expect([app.waiting(), app.follower.questionId()]).toEqual([[], '7']);
  });

  it('that has changed must end the silent one first, and is another', async () => {
    const app = await askSilently();
    void app.askPost(OTHER, sheet);
    await app.reply(OPEN, SEVEN_OPEN);
    expect(await app.reply(CANCEL, OK)).toEqual({ id: '7' });
    await pass(1.5);
    await app.reply(OPEN, NONE_OPEN);
    const { requestId } = await app.reply(ASK, { code: 200, data: '8' });
    expect([requestId === app.requestId, app.follower.questionId()]).toEqual([false, '8']);
  });
});

describe('ended over a silent line, a search', () => {
  const RECORD = '/velko/questions/7';

  async function endSilently(seconds: number, ending: string) {
    const app = setUpDispatch();
    await app.ask();
    await pass(seconds);
    if (ending === CANCEL) void app.follower.cancelQuestion();
    for (const [path, answer] of [ending, RECORD, ending].map((path) => [path, silence()] as const))
      await app.reply(path, answer);
    await pass(2);
    return app;
  }

  it.each([
    ['is cancelled', 0, CANCEL, OK, 'over'],
    ['is published', 610, PUBLISH, OK, 'published'],
    ['was over by then', 0, CANCEL, REFUSED, 'over'],
  ])('%s once that is back', async (_, seconds, ending, answer, outcome) => {
    const app = await endSilently(seconds, ending);
    await app.reply(ending, answer);
    if (answer === REFUSED) await app.reply(RECORD, { code: 200, data: { state: '-2', kinds: '0' } });
    await pass(60);
    expect([app.outcomes, app.waiting()]).toEqual([[outcome], []]);
  });

  it('is left to her next question', async () => {
    const app = await endSilently(0, CANCEL);
    app.network.match(() => true);
    void app.askPost(QUESTION, sheet);
    await app.reply(RECORD, { code: 200, data: { state: '0', kinds: '0' } });
    await app.reply(CANCEL, OK);
    expect([app.confirm.mock.calls.length, app.outcomes]).toEqual([1, ['replaced']]);
  });

  it('still ends when she would rather not ask again', async () => {
    const app = await endSilently(0, CANCEL);
    app.network.match(() => true);
    app.confirm.mockResolvedValue(false);
    void app.askPost(QUESTION, sheet);
    await app.reply(RECORD, { code: 200, data: { state: '0', kinds: '0' } });
    expect(await app.reply(CANCEL, OK)).toEqual({ id: '7' });
    expect([app.waiting(), app.outcomes]).toEqual([[], ['over']]);
  });
});
