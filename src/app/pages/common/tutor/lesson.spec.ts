import { describe, expect, it, vi } from 'vitest';
import { setUpLesson, startedLesson } from '../../../../testing/lesson-test-bed';
import { LINE_MS, pass } from '../../../../testing/room-test-bed';
import { endLoginTurn } from '@/services/core/login-turn';
import { silence } from '../../../../testing/app-test-bed';

const REFUSED = { code: 500, msg: '不行' };
const ENDED_BY_HER = 'toast 对方已结束答疑，继续讲解不会计费';

describe.each(['请求失败，未找到请求地址', '请求失败，服务器出错，请稍后再试'])('a server that answers "%s"', (msg) => {
  it.each([
    ['startTiming', [`提示 ${msg}`, 'go /']],
    ['pauseTiming', ['go /']],
    ['stopTiming', ['go /', `提示 ${msg}`]],
    ['complete', ['go /']],
  ])('to %s is asked once', async (operation, seen) => {
    const { enter, answers } = setUpLesson();
    answers[`questions/${operation}`] = { code: 0, msg };
    const he = enter('he');
    await pass(31_000);
    he.timing.pauseTiming();
    await pass(60_000);
    he.room.onExit(true);
    await pass(60_000);
    expect([he.bodies(operation).length, he.seen.sort()]).toEqual([1, seen.sort()]);
  });
});

describe('the end of a lesson', () => {
  it.each([
    ['she', ['stopTiming', 'evaluate'], ['startTiming', 'complete'], [ENDED_BY_HER, 'toast 对方离开', 'go /']],
    ['he', ['stopTiming', 'evaluate'], ['startTiming', 'stopTiming', 'complete'], ['go /']],
  ] as const)('when %s leaves first, holds her until she has rated', async (first, hers, his, seenByHim) => {
    const { she, he } = await startedLesson();
    ({ she, he })[first].room.onExit(true);
    await pass(60_000);
    expect([she.exit.showDialog(), she.room.hasLeft, he.room.hasLeft]).toEqual([true, false, first === 'he']);

    she.exit.solvedChange(false);
    she.room.onExit(true);
    she.room.receiveMessage({ code: 'exit' });
    void she.exit.postEvaluate();
    void she.exit.postEvaluate();
    await pass(1000);
    const evaluation = { questionId: '7', callId: '7', stars: 2, evaluateDesc: '{"solved":false}' };
    expect([she.bodies('evaluate'), she.operations(), he.operations()]).toMatchObject([[evaluation], hers, his]);
    expect([she.seen, he.seen, vi.getTimerCount()]).toEqual([['go /'], seenByHim, 0]);
  });

  it.each<[string, 'he' | 'she', object]>([
    ['he has done so', 'he', { code: 200 }],
    ['the answer to her first try was lost', 'she', silence()],
  ])('holds her until she has rated, though the server stops no lesson again: %s', async (_, first, answer) => {
    const { she, answers, ...others } = await startedLesson();
    answers['questions/stopTiming'] = answer;
    ({ she, ...others })[first].room.onExit(true);
    await pass(1.5 * LINE_MS);
    answers['questions/stopTiming'] = REFUSED;
    await pass(60_000);
    expect([she.bodies('stopTiming').length, she.exit.showDialog(), she.seen]).toEqual([
      first === 'he' ? 1 : 2,
      true,
      [],
    ]);
  });

  it('reaches the server from an answerer who has left over a dead line, once that is back', async () => {
    const { he, answers } = await startedLesson();
    const gone = silence('网络异常');
    Object.assign(answers, { 'questions/stopTiming': gone, 'questions/complete': gone });
    he.room.onExit(true);
    await pass(10_000);
    Object.assign(answers, { 'questions/stopTiming': undefined, 'questions/complete': undefined });
    he.posted.length = 0;
    await pass(60_000);
    expect([he.operations().sort(), he.seen]).toEqual([['complete', 'stopTiming'], ['go /']]);
  });

  it.each<[string, () => unknown]>([
    ['the server has ended it by itself', () => pass(30 * 60_000)],
    ['his login has ended', endLoginTurn],
  ])('is no longer sent after %s', async (_, act) => {
    const { he, answers } = await startedLesson();
    Object.assign(answers, { 'questions/stopTiming': silence(), 'questions/complete': silence() });
    he.room.onExit(true);
    await pass(10_000);
    await act();
    he.posted.length = 0;
    await pass(60_000);
    expect(he.posted).toEqual([]);
  });

  it.each([
    ['before her line counts as open', false],
    ['then, but before the record', true],
  ])('is told to her who was away, also when his exit comes %s', async (_, isOpen) => {
    const { she, he, answers } = await startedLesson();
    const missed = vi.spyOn(she.room, 'receiveMessage').mockReturnValue();
    he.room.onExit(true);
    await pass(1000);
    missed.mockRestore();
    const timing = { timingFlag: '2', seconds: 2, pauseSeconds: 0, endText: '对方离开' };
    answers['questions/7'] = { code: 200, data: { id: '7', askerId: 'she', state: '1', timing } };
    she.isOpen.mockReturnValue(isOpen);
    if (isOpen) she.openings.next();
    she.room.receiveMessage({ code: 'exit' });
    if (!isOpen) she.openings.next();
    await pass(60_000);
    expect([she.exit.showDialog(), she.seen]).toEqual([true, ['toast 对方离开']]);
  });

  it('lets her go from the rating that she has given on another device', async () => {
    const { she, answers } = await startedLesson();
    she.room.onExit(true);
    await pass(1000);
    answers['questions/7'] = { code: 200, data: { id: '7', askerId: 'she', state: '4' } };
    await pass(30_000);
    expect([she.exit.showDialog(), she.seen]).toEqual([false, ['toast 答疑已结束', 'go /']]);
  });

  it.each([10_000, 29_995, 90_000])('%i ms after his entry, stops his clock for good and tells him', async (ms) => {
    const { enter } = setUpLesson();
    const [she, he] = [enter('she'), enter('he')];
    await pass(ms);
    she.room.onExit(true);
    await pass(60_000);
    expect([she, he].map(({ timing }) => timing.timingFlag())).toEqual(['2', '2']);
    expect([she.exit.showDialog(), he.seen, he.timing.secondShow()]).toEqual([true, [ENDED_BY_HER], '对方已结束']);
  });

  it('says in the rating that nothing was counted once the server has said so', async () => {
    const { enter, answers } = setUpLesson();
    const [she] = [enter('she'), enter('he')];
    await pass(5000);
    answers['questions/stopTiming'] = silence();
    she.room.onExit(true);
    await pass(1000);
    expect([she.exit.showDialog(), she.exit.isUncounted()]).toEqual([true, false]);
    answers['questions/stopTiming'] = { code: 200, data: { timingFlag: '2', seconds: 0, pauseSeconds: 0 } };
    await pass(10_000);
    expect(she.exit.isUncounted()).toBe(true);
  });

  it('asks for no rating if she has waited alone', async () => {
    const timing = { timingFlag: '0', seconds: 0, pauseSeconds: 0, apart: 'still' };
    const she = setUpLesson('answer', '1', timing).enter('she');
    await pass(5000);
    she.room.onExit(true);
    await pass(1000);
    expect([she.operations(), she.exit.showDialog(), she.seen]).toEqual([['stopTiming'], false, ['go /']]);
  });

  it('raises the stars to three when it is solved after all, and keeps more', async () => {
    const { exit } = setUpLesson().enter('she');
    const starsAfter = (solved: boolean) => (exit.solvedChange(solved), exit.stars());
    expect([starsAfter(false), starsAfter(true), starsAfter(false)]).toEqual([2, 3, 2]);
    exit.stars.set(4);
    expect(starsAfter(true)).toBe(4);
  });

  it('takes nobody for the answerer before the question has come, which is asked for until then', async () => {
    const { enter, answers } = setUpLesson();
    const question = answers['questions/7'];
    enter('he');
    await pass(LINE_MS);
    answers['questions/7'] = silence('不行');
    const she = enter('she');
    await pass(32_500);
    she.timing.pauseTiming();
    expect([she.seen, she.timing.timingFlag(), she.posted]).toEqual([['toast 不行'], '1', []]);
    answers['questions/7'] = question;
    await pass(3100);
    expect(she.operations()).toEqual(['updateTiming']);

    answers['questions/7'] = REFUSED;
    const unknown = enter('she');
    await pass(LINE_MS);
    unknown.room.onExit(true);
    expect(unknown.operations()).toEqual(['stopTiming']);
  });

  it.each([
    ['she', '2', undefined, true, []],
    ['she', '2', '余额不足', true, ['toast 余额不足']],
    ['she', '1', '对方离开', true, ['toast 对方离开']],
    ['she', '4', undefined, false, ['toast 答疑已结束', 'go /']],
    ['he', '1', undefined, false, []],
    ['he', '1', '对方已结束答疑', false, ['toast 对方已结束答疑']],
    ['he', '2', '余额不足', false, ['toast 余额不足', 'go /']],
  ] as const)('is never undone: %s comes back in state %s (%s)', async (who, state, endText, isRating, seen) => {
    const timing = { timingFlag: '2', seconds: 70, pauseSeconds: 0, endText };
    for (const isReload of [true, false]) {
      const { enter, answers } = setUpLesson('answer', isReload ? state : '1', isReload ? timing : undefined);
      const member = enter(who);
      if (!isReload) {
        await pass(1000);
        answers['questions/7'] = { code: 200, data: { id: '7', askerId: 'she', state, timing } };
        member.openings.next();
      }
      await pass(60_000);
      expect([member.exit.showDialog(), member.seen, member.posted]).toEqual([isRating, seen, []]);
      expect(member.timing.timingFlag()).toBe('2');
      if (who === 'he' && endText) expect(member.timing.secondShow()).toBe('对方已结束');
      member.room.exitProc();
    }
  });

  it.each([
    ['stopTiming', 'she', '提示 不行'],
    ['evaluate', 'she', '错误 不行'],
    ['stopTiming', 'he', '提示 不行'],
  ] as const)('with a failed %s that %s sent, says why and leaves once', async (operation, who, alert) => {
    const lesson = await startedLesson();
    const { room, exit, seen } = lesson[who];
    lesson.answers[`questions/${operation}`] = REFUSED;
    room.onExit(true);
    await pass(100);
    if (exit.showDialog()) void exit.postEvaluate();
    await pass(2000);
    expect([seen, lesson.he.room.hasLeft]).toEqual([[alert, 'go /'], who === 'he']);
  });
});

describe('other meetings', () => {
  it.each([
    ['call', '1分11秒', [['callLog/startTiming', { initiator: '1', id: '7' }]]],
    ['other', '', []],
  ])('of the type "%s" are neither billed, stopped nor rated', async (type, time, posted) => {
    const { she, he, shown } = await startedLesson(type);
    await pass(70_000);
    expect(shown()).toEqual([time, time]);
    she.room.onExit(true);
    await pass(1000);
    expect([she.posted, he.posted, she.seen, he.seen]).toEqual([[], posted, ['go /'], ['go /']]);
  });
});
