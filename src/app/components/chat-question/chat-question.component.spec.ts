import { TestBed } from '@angular/core/testing';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { GlobalData } from '@/services/core/global-data';
import { PushService } from '@/services/push/push.service';
import { NOTICE, PUSH, SAID, TAKEN, embedQuestion } from '../../../testing/question-chat';

const SET_READ = '/velko/questionsQueue/setRead';

describe('the chat of a question', () => {
  it('drops the late answers for the question before', async () => {
    const { select, agree, text } = embedQuestion();
    select('8');
    await agree('/velko/questions/8', { ...TAKEN, labelName: '物理' });
    await agree('/velko/questions/7', { ...TAKEN, labelName: '数学' });
    expect(text()).toContain('请教初中-物理');
  });

  it.each([
    [0, true],
    [1, false],
  ])('says in the rating of a lesson of %d s whether it may cost nothing: %s', async (seconds, isSaid) => {
    const { agree, press, text } = embedQuestion();
    const timing = { timingFlag: '2', seconds, pauseSeconds: 0 };
    await agree('/velko/questions/7', { ...TAKEN, state: '2', kinds: '0', duration: 0, timing });
    press('评价');
    expect([text().includes('提交评价'), text().includes('不计费')]).toEqual([true, isSaid]);
  });

  it('drops a message that another device has withdrawn first', async () => {
    const { chat, answerLog, refuse, utils } = embedQuestion();
    await answerLog(SAID);
    await vi.waitFor(() => expect(chat().messages()).toHaveLength(1));
    Object.assign(utils, { confirm: async () => true });
    void chat().withdraw(chat().messages()[0]);
    await refuse('/velko/questionsChat/delete', '消息不存在');
    await answerLog();
    await vi.waitFor(() => expect(chat().messages()).toEqual([]));
  });

  it.each([
    { userId: 'pupil', answererId: 'teacher', byme: '1', to: ['teacher'], read: ['ASKER'] },
    { userId: 'pupil', answererId: '', byme: '1', to: [], read: ['ASKER'] },
    { userId: 'teacher', answererId: 'teacher', byme: '0', to: ['pupil'], read: ['ANSWERER'] },
    { userId: 'stranger', answererId: 'teacher', byme: '0', to: ['pupil'], read: [] },
  ])('marks the own side read and tells the other: %o', async ({ userId, answererId, byme, to, read }) => {
    const { chat, agree, take } = embedQuestion(userId);
    await agree('/velko/questions/7', { ...TAKEN, answererId });
    expect((await take(SET_READ)).map(({ request }) => request.body.kinds)).toEqual(read);
    chat().draft.txt.set('你好');
    void chat().sendMessage();
    expect(await agree(PUSH, '1')).toMatchObject([{ byme }]);
    expect((await take(NOTICE)).map(({ request }) => request.body.to)).toEqual(to);
  });

  it('tells its host once it has been read, but none that has gone meanwhile', async () => {
    const { fixture, agree, take } = embedQuestion();
    const seen = vi.fn();
    fixture.componentInstance.seen.subscribe(seen);
    await agree('/velko/questions/7', TAKEN);
    expect(seen).not.toHaveBeenCalled();
    await agree(SET_READ);
    expect(seen.mock.calls).toMatchObject([[TAKEN]]);
    TestBed.inject(PushService).noteLineOpened();
    await agree('/velko/questions/7', TAKEN);
    const [late] = await take(SET_READ);
    fixture.destroy();
    late.flush({ code: 200 });
    expect(seen).toHaveBeenCalledOnce();
  });

  it('loads again at its notice, and switches for a readable line of another question', async () => {
    const { agree, net, text } = embedQuestion();
    await agree('/velko/questions/7', TAKEN);
    TestBed.inject(GlobalData).invokingEvent('EVNET_CHAT', { type: 'chat', questionId: '7' });
    await agree('/velko/questions/7', { ...TAKEN, state: '2' });
    const line = { relationId: '9', fromUserId: 'teacher' };
    net.invokingEvent('EVNET_CHAT', line);
    expect(text()).toContain('答疑完毕,点击查看...');

    net.invokingEvent('EVNET_CHAT', Object.assign(line, { data: { txt: '在吗' } }));
    expect(text()).not.toContain('答疑完毕');
    expect(net.visit.mock.calls).toEqual([['7'], ['9']]);
  });

  it.each<[string, (app: ReturnType<typeof embedQuestion>) => unknown]>([
    [
      'it hears that the task was taken',
      () => TestBed.inject(GlobalData).invokingEvent('EVNET_URGE', { type: 'urge', title: '', questionId: '7' }),
    ],
    ['the push line opens', () => TestBed.inject(PushService).noteLineOpened()],
    [
      'a cancel is refused',
      async ({ press, refuse }) => {
        press('取消');
        await refuse('/velko/questionsQueue/cancel');
      },
    ],
    [
      'a reward is refused',
      async ({ press, refuse }) => {
        press('加赏');
        press('加赏4元');
        await refuse('/velko/questionsQueue/reward');
      },
    ],
    [
      'a message is refused',
      async ({ chat, refuse }) => {
        chat().draft.txt.set('在吗');
        void chat().sendMessage();
        await refuse(PUSH);
      },
    ],
  ])('shows how the question stands once %s', async (_, happen) => {
    const app = embedQuestion();
    Object.assign(app.utils, { confirm: async () => true });
    await app.agree('/velko/questions/7', { ...TAKEN, state: '0', answererId: '' });
    expect(app.text()).toMatch(/待接单.*取消.*加赏/s);
    await happen(app);
    await app.agree('/velko/questions/7', { ...TAKEN, answererName: '陈老师' });
    expect(app.text()).toContain('陈老师');
    expect(app.text()).not.toMatch(/待接单|取消|加赏/);
  });

  it('has no screen reader tell each minute how old everything is', async () => {
    vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] });
    onTestFinished(() => void vi.useRealTimers());
    const { fixture, answerLog, agree, text } = embedQuestion();
    const createTime = new Date().toISOString();
    await answerLog({ ...SAID, createTime });
    await agree('/velko/questions/7', { ...TAKEN, createTime, updateTime: createTime });
    expect(text()).toContain('刚刚');
    const changes = new MutationObserver(() => {});
    changes.observe(fixture.nativeElement, { subtree: true, characterData: true });
    vi.advanceTimersByTime(60_000);
    expect(text()).toContain('1分钟前');
    const regions = changes.takeRecords().map(({ target }) => target.parentElement!.closest('[aria-live], [role=log]'));
    expect(regions.map((region) => region?.getAttribute('aria-live'))).toEqual(['off', 'off', 'off']);
  });

  it('stops the search for a live question that is cancelled here', async () => {
    const { fixture, agree, utils, follower, text } = embedQuestion();
    Object.assign(utils, { confirm: async () => true });
    await agree('/velko/questions/7', { ...TAKEN, state: '0', kinds: '0', answererId: '' });
    expect(text()).toContain('待接单');
    fixture.nativeElement.querySelector('.actions button').click();
    await agree('/velko/questionsQueue/cancel');
    expect([follower.noteCancelled.mock.calls, TestBed.inject(GlobalData).isFlash]).toEqual([[['7']], true]);
    await agree('/velko/questions/7', { ...TAKEN, state: '-2', kinds: '0', answererId: '' });
    expect(text()).toMatch(/^(?!.*待接单).*已取消/s);
  });
});
