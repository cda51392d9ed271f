import { describe, expect, it, vi } from 'vitest';
import { setUpLesson, startedLesson } from '../../../../testing/lesson-test-bed';
import { LINE_MS, pass } from '../../../../testing/room-test-bed';
import { silence } from '../../../../testing/app-test-bed';

const REFUSED = { code: 500, msg: '不行' };

describe('the clock', () => {
  it('starts on both sides after his review of 30 s', async () => {
    const { enter } = setUpLesson();
    const [she, he] = [enter('she'), enter('he')];
    const shownAfter = async (ms: number) => (await pass(ms), [she, he].map(({ timing }) => timing.secondShow()));
    expect(await shownAfter(LINE_MS)).toEqual(['审题中', '']);
    expect(await shownAfter(1000)).toEqual(['审题中', '审题(29)']);
    he.timing.pauseTiming();
    expect([await shownAfter(28_999), he.posted]).toEqual([['审题中', '审题(1)'], []]);
    expect(await shownAfter(1)).toEqual(['审题中', '审题(0)']);
    expect([he.posted, she.posted]).toEqual([[['questions/startTiming', { initiator: '1', id: '7' }]], []]);
    expect(await shownAfter(1100)).toEqual(['2秒', '2秒']);
    expect(await shownAfter(59_000)).toEqual(['1分1秒', '1分1秒']);
  });

  it('bills at the counts 3 and 63, once after a jump, and not while he is away', async () => {
    const { she, he } = await startedLesson();
    const updatesAfter = async (ms: number) => (await pass(ms), she.bodies('updateTiming').length);
    for (const [ms, updates] of [
      [1000, 0],
      [1000, 1],
      [59_000, 1],
      [1000, 2],
    ])
      expect(await updatesAfter(ms)).toBe(updates);

    vi.setSystemTime(Date.now() + 300_000);
    expect([await updatesAfter(2000), she.timing.secondShow()]).toEqual([3, '6分5秒']);
    he.room.exitProc();
    expect([await updatesAfter(120_000), he.operations()]).toEqual([3, ['startTiming']]);
  });

  it('has each minute billed once, also when it is put right', async () => {
    const { she } = await startedLesson();
    await pass(3000);
    she.room.receiveMessage({ code: 'quizTiming', userId: 'she', started: true, seconds: 6, pauseSeconds: 0 });
    await pass(10_000);
    expect([she.timing.secondShow(), she.bodies('updateTiming').length]).toEqual(['17秒', 1]);
  });

  it('has no minute billed twice because his word for the time was longer on its way than the start', async () => {
    const { she } = await startedLesson();
    await pass(61_700);
    she.room.receiveMessage({ code: 'quizTiming', userId: 'she', started: true, seconds: 61.4, pauseSeconds: 0 });
    await pass(10_000);
    expect(she.bodies('updateTiming').length).toBe(2);
  });

  it('has a minute billed that it counted while he was away, once it has been put back and comes there again', async () => {
    const { she, he } = await startedLesson();
    await pass(50_000);
    const missed = vi.spyOn(he.room, 'receiveMessage').mockReturnValue();
    await pass(20_000);
    missed.mockRestore();
    she.room.receiveMessage({ code: 'quizTiming', userId: 'she', started: true, seconds: 50, pauseSeconds: 0 });
    await pass(10_000);
    expect(she.bodies('updateTiming').length).toBe(1);
    await pass(10_000);
    expect(she.bodies('updateTiming').length).toBe(2);
  });

  it('is paused by him alone, and a pause is neither counted nor billed', async () => {
    const { she, he, shown } = await startedLesson();
    she.timing.pauseTiming();
    await pass(1000);
    expect(shown()).toEqual(['2秒', '2秒']);
    he.timing.pauseTiming();
    await pass(100_000);
    expect([shown(), she.posted]).toEqual([['暂停', '暂停'], []]);
    he.timing.pauseTiming();
    await pass(1000);
    expect([shown(), she.bodies('updateTiming')]).toEqual([['3秒', '3秒'], [{ id: '7', pauseSeconds: 100 }]]);
  });

  it.each([false, true])('runs and bills for an asker who returns (during a pause: %s)', async (isPaused) => {
    const { she: before, he, enter } = await startedLesson();
    before.room.exitProc();
    if (isPaused) he.timing.pauseTiming();
    const she = enter('she');
    await pass(3100);
    if (isPaused) he.timing.pauseTiming();
    await pass(2500);
    const update = { id: '7', pauseSeconds: isPaused ? 3 : 0 };
    expect([she.timing.secondShow(), she.bodies('updateTiming')]).toEqual([he.timing.secondShow(), [update]]);
  });

  it('counts his return during a pause, with its review, as part of the pause', async () => {
    const { she, he, enter } = await startedLesson();
    he.timing.pauseTiming();
    await pass(1000);
    he.room.exitProc();
    enter('he');
    await pass(33_000);
    expect([she.timing.secondShow(), she.bodies('updateTiming')]).toEqual(['3秒', [{ id: '7', pauseSeconds: 31 }]]);
  });

  it.each([
    ['she', '1', '1分12秒'],
    ['she', '-1', '暂停'],
    ['he', '1', '1分12秒'],
    ['he', '-1', '暂停'],
  ] as const)('goes by the server’s when %s comes alone in state %s', async (who, timingFlag, shown) => {
    const member = setUpLesson('answer', '1', { timingFlag, seconds: 70, pauseSeconds: 5 }).enter(who);
    await pass(1100);
    expect([member.timing.secondShow(), member.timing.timingFlag()]).toEqual([shown, timingFlag]);
  });

  it('stays in his pause through a reload, until he ends it', async () => {
    const { enter } = setUpLesson('answer', '1', { timingFlag: '-1', seconds: 70, pauseSeconds: 5 });
    const [she, he] = [enter('she'), enter('he')];
    await pass(50_000);
    he.timing.pauseTiming();
    // The record that he reads next has not heard of it.
    he.openings.next();
    await pass(1100);
    expect([he.posted, he.timing.secondShow(), she.timing.secondShow()]).toEqual([
      [['questions/pauseTiming', { id: '7', timingFlag: '1', pauseSeconds: 55 }]],
      '1分12秒',
      '1分12秒',
    ]);
  });

  it('waits for her, when she is away as he comes back in a pause and ends it at once', async () => {
    const time = { timingFlag: '-1', seconds: 70, pauseSeconds: 5, apart: 'again' };
    const he = setUpLesson('answer', '1', time).enter('he');
    await pass(1000);
    he.timing.pauseTiming();
    await pass(1100);
    expect(he.timing.secondShow()).toBe('等待对方');
  });

  it('starts late on a side that has missed the start, once either line is back', async () => {
    for (const returning of ['she', 'he'] as const) {
      const { enter, answers } = setUpLesson();
      const both = { she: enter('she'), he: enter('he') };
      await pass(29_000);
      const missed = vi.spyOn(both.she.room, 'receiveMessage').mockReturnValue();
      await pass(3000);
      expect([both.she, both.he].map(({ timing }) => timing.secondShow())).toEqual(['审题中', '2秒']);
      missed.mockRestore();
      const timing = { timingFlag: '1', seconds: 2, pauseSeconds: 0 };
      if (returning === 'she')
        answers['questions/7'] = { code: 200, data: { id: '7', askerId: 'she', state: '1', timing } };
      both[returning].openings.next();
      await pass(1500);
      expect(both.she.timing.secondShow()).toBe(both.he.timing.secondShow());
      Object.values(both).forEach(({ room }) => room.exitProc());
    }
  });

  it('starts as soon as the line is there again, if its start had no answer', async () => {
    const { enter, answers } = setUpLesson();
    answers['questions/startTiming'] = silence('网络异常');
    const [she, he] = [enter('she'), enter('he')];
    await pass(35_000);
    answers['questions/startTiming'] = undefined;
    await pass(3000);
    expect([she, he].map(({ timing, seen }) => [timing.timingFlag(), seen])).toEqual([
      ['1', []],
      ['1', []],
    ]);
  });

  it('is set by the server’s record on his side too, but his pause is his own word', async () => {
    const { he, answers } = await startedLesson();
    const timing = { timingFlag: '1', seconds: 70, pauseSeconds: 0 };
    answers['questions/7'] = { code: 200, data: { id: '7', askerId: 'she', state: '1', timing } };
    const shownAfterReturn = async () => (he.openings.next(), await pass(1100), he.timing.secondShow());
    expect(await shownAfterReturn()).toBe('1分12秒');
    he.timing.pauseTiming();
    expect(await shownAfterReturn()).toBe('暂停');
  });

  it('stands while he waits for her, also through a pause, and goes on soon after she is back', async () => {
    const { she, he, answers } = await startedLesson();
    const record = (timing: object) => {
      const data = { id: '7', askerId: 'she', state: '1', timing: { timingFlag: '1', pauseSeconds: 0, ...timing } };
      answers['questions/7'] = { code: 200, data };
    };
    she.room.exitProc();
    record({ seconds: 70, apart: 'again' });
    const shownAfter = async (ms: number) => (await pass(ms), he.timing.secondShow());
    expect(await shownAfter(60_000)).toBe('等待对方');
    he.timing.pauseTiming();
    expect(await shownAfter(0)).toBe('暂停');
    he.timing.pauseTiming();
    expect(await shownAfter(60_000)).toBe('等待对方');
    record({ seconds: 70 });
    expect(await shownAfter(4100)).toMatch(/^1分1[2-4]秒$/);
  });

  it('goes on at once after a pause in which she has come back', async () => {
    const { she, he, answers } = await startedLesson();
    const record = (timing: object) => {
      const data = { id: '7', askerId: 'she', state: '1', timing: { seconds: 70, pauseSeconds: 0, ...timing } };
      answers['questions/7'] = { code: 200, data };
    };
    she.room.exitProc();
    record({ timingFlag: '1', apart: 'again' });
    await pass(60_000);
    he.timing.pauseTiming();
    record({ timingFlag: '-1' });
    await pass(10_000);
    he.timing.pauseTiming();
    await pass(1100);
    expect(he.timing.secondShow()).toBe('1分12秒');
  });

  it('is not tried again when the start is refused', async () => {
    const { enter, answers } = setUpLesson();
    answers['questions/startTiming'] = REFUSED;
    const [she, he] = [enter('she'), enter('he')];
    await pass(120_000);
    expect([he.seen, he.operations()]).toEqual([['提示 不行'], ['startTiming']]);
    expect([she.timing.secondShow(), he.timing.secondShow()]).toEqual(['审题中', '审题(0)']);
  });

  it.each([
    ['余额不足', true],
    ['网络不好', false],
  ])('after an update refused with %s, opens the panel 2 s later: %s', async (msg, isEnded) => {
    const { she, he, answers } = await startedLesson();
    answers['questions/updateTiming'] = { code: 500, msg };
    await pass(3400);
    expect([she.seen, she.exit.showDialog()]).toEqual([[`提示 ${msg}`], false]);
    await pass(300);
    expect([she.exit.showDialog(), he.timing.timingFlag()]).toEqual([isEnded, isEnded ? '2' : '1']);
    expect(he.seen).toEqual(isEnded ? [`提示 ${msg}`] : []);
  });
});
