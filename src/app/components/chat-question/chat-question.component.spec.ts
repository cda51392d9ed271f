import { TestBed } from '@angular/core/testing';
import { Subject, of } from 'rxjs';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { GlobalData } from '@/services/core/global-data';
import { MediaService } from '@/services/media/media.service';
import { OssService } from '@/services/media/oss.service';
import type { UploadEvent } from '@/services/media/upload';
import { PushService } from '@/services/push/push.service';
import { DispatchFollower } from '@/shared/asking/dispatch-follower';
import { Draft } from '@/shared/chat/draft';
import { Drafts } from '@/shared/drafts/drafts';
import { embedChat } from '../../../testing/embedded-chat';
import { ChatQuestionComponent } from './chat-question.component';
import { silence } from '../../../testing/app-test-bed';

const PUSH = '/velko/questionsChat/push';
const NOTICE = '/system/oss/sendPtpMessage';
const SET_READ = '/velko/questionsQueue/setRead';
const TAKEN = { state: '1', kinds: '1', askerId: 'pupil', answererId: 'teacher', sceneName: '初中' };
const SAID = { id: '1', fromUserId: 'pupil', createTime: '2026-01-01', content: '{"txt":"你好"}' };

/** The chat as a workspace embeds it, showing question 7. */
function embed(userId = 'pupil') {
  const follower = { noteCancelled: vi.fn() };
  const bed = embedChat(ChatQuestionComponent, userId, [{ provide: DispatchFollower, useValue: follower }]);
  const select = (id: string) => bed.setInput('question', { id });
  select('7');
  const answerLog = async (...rows: object[]) => {
    for (const load of await bed.take('/velko/questionsChat/loadPage')) load.flush({ code: 200, rows, total: 0 });
  };
  const press = (name: string) => {
    const buttons: HTMLElement[] = [...(bed.text(), bed.fixture.nativeElement).querySelectorAll('button')];
    buttons.find(({ textContent }) => textContent.replace(/\s+/g, ' ').trim() === name)!.click();
  };
  return { ...bed, follower, select, answerLog, press };
}

describe('the chat of a question', () => {
  it('drops the late answers for the question before', async () => {
    const { select, agree, text } = embed();
    select('8');
    await agree('/velko/questions/8', { ...TAKEN, labelName: '物理' });
    await agree('/velko/questions/7', { ...TAKEN, labelName: '数学' });
    expect(text()).toContain('请教初中-物理');
  });

  it.each([
    [0, true],
    [1, false],
  ])('says in the rating of a lesson of %d s whether it may cost nothing: %s', async (seconds, isSaid) => {
    const { agree, press, text } = embed();
    const timing = { timingFlag: '2', seconds, pauseSeconds: 0 };
    await agree('/velko/questions/7', { ...TAKEN, state: '2', kinds: '0', duration: 0, timing });
    press('评价');
    expect([text().includes('提交评价'), text().includes('不计费')]).toEqual([true, isSaid]);
  });

  it('sends an upload to the question where it began, and not into the other one’s room', async () => {
    const { chat, select, agree, net, text } = embed();
    const seven = chat();
    seven.draft.txt.set('给七号的');
    select('8');
    chat().draft.txt.set('给八号的');
    void seven.sendAttachment({ pic: 'https://files/a' });
    expect(await agree(PUSH, '1')).toMatchObject([
      { relationId: '7', data: { txt: '给七号的', pic: 'https://files/a' } },
    ]);
    expect([chat().draft.txt(), net.sendChat.mock.calls]).toEqual(['给八号的', []]);
    expect(text()).not.toContain('给七号的');
  });

  it.each([
    ['视频', 'film.mp4', '看这里第二'],
    ['拍照', '看这里', '第二'],
  ])('leaves in the field what is typed while a file goes up: %s', async (kind, said, left) => {
    const { fixture, chat, agree, take, text, press } = embed();
    const upload = new Subject<UploadEvent>();
    const oss = TestBed.inject(OssService);
    vi.spyOn(oss, 'uploadVideo').mockReturnValue(upload);
    vi.spyOn(oss, 'uploadImg').mockReturnValue(upload);
    const photograph = { data: { imageData: 'data:image/jpeg;base64,YQ==' } };
    vi.spyOn(TestBed.inject(MediaService), 'takePicture').mockResolvedValue(photograph as never);
    chat().draft.txt.set('看这里');
    text();
    fixture.nativeElement.querySelector('[aria-label=附件]').click();
    text();
    if (kind === '拍照') press(kind);
    else {
      const chooser = fixture.nativeElement.querySelector('input[accept^=video]');
      Object.defineProperty(chooser, 'files', { value: [new File([''], said)] });
      chooser.dispatchEvent(new Event('change'));
    }
    await take('');
    chat().draft.txt.set('看这里第二');
    upload.next({ code: 'OK', result: { key: 'key' } });
    expect(await agree(PUSH, '1')).toMatchObject([{ data: { txt: said } }]);
    expect(chat().draft.txt()).toBe(left);
  });

  it('keeps each file that could not be stored, and sends them again before the text', async () => {
    const { chat, agree, refuse } = embed();
    for (const name of ['a', 'b']) {
      chat().draft.txt.set(name);
      void chat().sendAttachment({ pic: `https://files/${name}` });
      await refuse(PUSH);
    }
    chat().draft.txt.set('还有');
    void chat().sendMessage();
    const sent = [await agree(PUSH, '1'), await agree(PUSH, '2'), await agree(PUSH, '3')].flat();
    expect(sent).toMatchObject(['a', 'b', '还有'].map((txt) => ({ data: { txt } })));
    expect([chat().draft.files(), chat().draft.txt()]).toEqual([[], '']);
  });

  it('sends a picture that had no answer as the same one, whatever was typed meanwhile', async () => {
    const { chat, take, agree } = embed();
    chat().draft.txt.set('看这里');
    void chat().sendAttachment({ pic: 'https://files/a' });
    const [lost] = await take(PUSH);
    chat().draft.txt.set('后来');
    lost.flush(silence());
    await take('');
    void chat().sendMessage();
    expect([...(await agree(PUSH, '1')), ...(await agree(PUSH, '2'))]).toMatchObject([
      lost.request.body,
      { data: { txt: '后来', pic: '' } },
    ]);
  });

  it('keeps a note that was not sent, and lends nothing to an order with the same id', () => {
    const { chat, select, text } = embed();
    vi.spyOn(chat().recorder, 'take').mockReturnValue(Promise.resolve(new Blob(['说'])));
    const ofOrder = TestBed.inject(Drafts).begin(() => new Draft('order', '8'));
    ofOrder.txt.set('给卖家的');
    select('8');
    expect([text().includes('点击重录'), chat().draft.txt()]).toEqual([false, '']);
    select('7');
    expect(text()).toContain('点击重录');
  });

  it('never sends an upload in the name of the next user, nor a note', async () => {
    const { chat, take } = embed();
    const upload = new Subject<{ code: 'OK'; key: string }>();
    vi.spyOn(TestBed.inject(OssService), 'uploadVoiceWithFileTransfer').mockReturnValue(upload);
    vi.spyOn(chat().recorder, 'take').mockReturnValue(Promise.resolve(new Blob(['说'])));
    void chat().sendMessage();
    await take('');
    void chat().sendAttachment({ pic: 'https://files/a' });
    TestBed.inject(GlobalData).updateUserProfile({ userId: 'next', token: 'another' });
    upload.next({ code: 'OK', key: 'key' });
    expect(await take(PUSH)).toEqual([]);
  });

  it('sends once on a double tap, and then only what was typed meanwhile', async () => {
    const { chat, take, agree } = embed();
    chat().draft.txt.set('你好');
    void chat().sendMessage();
    void chat().sendMessage();
    const [first, ...more] = await take(PUSH);
    chat().draft.txt.set('你好在吗');
    void chat().sendMessage();
    first.flush({ code: 200, data: '1' });
    expect([more, await agree(PUSH, '2')]).toMatchObject([[], [{ data: { txt: '在吗' } }]]);
    expect(chat().draft.txt()).toBe('');
  });

  it('keeps a message that had no answer, and sends the very same again', async () => {
    const { chat, take, agree, utils } = embed();
    let count = 0;
    const upload = () => of({ code: 'OK' as const, key: `${++count}.m4a` });
    vi.spyOn(TestBed.inject(OssService), 'uploadVoiceWithFileTransfer').mockImplementation(upload);
    vi.spyOn(chat().recorder, 'take').mockReturnValue(Promise.resolve(new Blob(['说'])));
    chat().draft.txt.set('你好');
    void chat().sendMessage();
    const [lost] = await take(PUSH);
    lost.flush(silence('超时'));
    await vi.waitFor(() => expect(utils.showToast.mock.calls).toEqual([['超时']]));
    expect(chat().draft.txt()).toBe('你好');

    void chat().sendMessage();
    expect(await agree(PUSH, '1')).toEqual([lost.request.body]);
    expect([lost.request.body, chat().draft.txt()]).toMatchObject([
      { data: { voice: expect.stringMatching(/1\.m4a$/) } },
      '',
    ]);
  });

  describe('a line whose answer was lost', () => {
    const GOOD = { ...SAID, content: '{"txt":"好"}' };

    /** "好" has been said before, and now once more. */
    async function sayUnheard() {
      const app = embed();
      const say = async (txt: string) => {
        app.chat().draft.txt.set(txt);
        app.fixture.detectChanges();
        void app.chat().sendMessage();
        const [push] = await app.take(PUSH);
        return push;
      };
      await app.answerLog(GOOD);
      await app.agree('/velko/questions/7', TAKEN);
      const push = await say('好');
      push.flush(silence());
      return { ...app, say, id: push.request.body.requestId };
    }

    it('is over once the log shows it: the field is empty, the other side hears of it, and the next 好 is stored', async () => {
      const { chat, answerLog, take, net, say, id } = await sayUnheard();
      await answerLog({ ...GOOD, id: '2' }, GOOD);
      await vi.waitFor(() => expect(chat().draft.txt()).toBe(''));
      expect(net.sendChat.mock.calls).toMatchObject([[{ id: '2', data: { txt: '好' } }]]);
      expect(await take(NOTICE)).toHaveLength(1);
      expect((await say('好')).request.body.requestId).not.toBe(id);
    });

    it.each<[string, string[], boolean]>([
      ['as it is', ['好'], true],
      ['with a change', ['好的'], false],
      ['written anew', ['', '好'], false],
    ])('stays while the log lacks it, and when sent again %s is the same: %o %s', async (_, texts, isSame) => {
      const { chat, fixture, answerLog, say, id } = await sayUnheard();
      await answerLog(GOOD);
      expect(chat().draft.txt()).toBe('好');
      for (const txt of texts) {
        chat().draft.txt.set(txt);
        fixture.detectChanges();
      }
      expect((await say(texts.at(-1)!)).request.body.requestId === id).toBe(isSame);
    });
  });

  it('drops a message that another device has withdrawn first', async () => {
    const { chat, answerLog, refuse, utils } = embed();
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
    const { chat, agree, take } = embed(userId);
    await agree('/velko/questions/7', { ...TAKEN, answererId });
    expect((await take(SET_READ)).map(({ request }) => request.body.kinds)).toEqual(read);
    chat().draft.txt.set('你好');
    void chat().sendMessage();
    expect(await agree(PUSH, '1')).toMatchObject([{ byme }]);
    expect((await take(NOTICE)).map(({ request }) => request.body.to)).toEqual(to);
  });

  it('tells its host once it has been read, but none that has gone meanwhile', async () => {
    const { fixture, agree, take } = embed();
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
    const { agree, net, text } = embed();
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

  it.each<[string, (app: ReturnType<typeof embed>) => unknown]>([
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
    const app = embed();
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
    const { fixture, answerLog, agree, text } = embed();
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
    const { fixture, agree, utils, follower, text } = embed();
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
