import { TestBed } from '@angular/core/testing';
import { Subject, of } from 'rxjs';
import { describe, expect, it, vi } from 'vitest';
import { GlobalData } from '@/services/core/global-data';
import { MediaService } from '@/services/media/media.service';
import { OssService } from '@/services/media/oss.service';
import type { UploadEvent } from '@/services/media/upload';
import { NativeService } from '@/services/native/native.service';
import type { ChatRecorder } from '@/shared/chat/chat-recorder';
import { Draft } from '@/shared/chat/draft';
import { Drafts } from '@/shared/drafts/drafts';
import { silence } from '../../../testing/app-test-bed';
import { NOTICE, PUSH, SAID, TAKEN, embedQuestion } from '../../../testing/question-chat';

async function beginToSpeak(recorder: ChatRecorder, sound = '说') {
  const media = TestBed.inject(MediaService);
  vi.spyOn(TestBed.inject(NativeService), 'requestPermissions').mockReturnValue(of({ code: 200 }));
  vi.spyOn(media, 'startReocrd').mockResolvedValue(true);
  vi.spyOn(media, 'isRecording').mockReturnValue(true);
  vi.spyOn(media, 'recordedSound').mockResolvedValue(new Blob([sound]));
  await recorder.startOrStop();
}

async function speak(recorder: ChatRecorder, sound?: string) {
  await beginToSpeak(recorder, sound);
  recorder.stop();
}

/** Stores the notes as 1.m4a, 2.m4a and so on. */
function storeNotes() {
  let count = 0;
  const upload = () => of({ code: 'OK' as const, key: `${++count}.m4a` });
  vi.spyOn(TestBed.inject(OssService), 'uploadVoiceWithFileTransfer').mockImplementation(upload);
}

describe('what is said in the chat of a question', () => {
  it('sends an upload to the question where it began, and not into the other one’s room', async () => {
    const { chat, select, agree, net, text } = embedQuestion();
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
  ])('leaves alone what is typed and spoken while a file goes up: %s', async (kind, said, left) => {
    const { fixture, chat, agree, take, text, press } = embedQuestion();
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
    await beginToSpeak(chat().recorder);
    upload.next({ code: 'OK', result: { key: 'key' } });
    expect(await agree(PUSH, '1')).toMatchObject([{ data: { txt: said, voice: '' } }]);
    expect([chat().draft.txt(), chat().recorder.isRecording()]).toEqual([left, true]);
  });

  it.each([
    ['on screen', () => undefined, []],
    ['left', (select: (id: string) => void) => select('8'), [['有消息可能未发出，请回到对话查看', 'middle']]],
  ])('tells of a file that did not go up from a chat that is %s', async (_, leave, told) => {
    const { chat, select, take, text, utils } = embedQuestion();
    const upload = new Subject<UploadEvent>();
    vi.spyOn(TestBed.inject(OssService), 'uploadVideo').mockReturnValue(upload);
    chat().draft.attachments.files.video(new File([''], 'film.mp4'), vi.fn());
    text();
    leave(select);
    await take('');
    upload.next({ code: 'ERR', result: { code: -1, message: '断网' } });
    text();
    expect(utils.showToast.mock.calls).toEqual(told);
  });

  it('keeps each file that could not be stored, and sends them again before the text', async () => {
    const { chat, agree, refuse } = embedQuestion();
    for (const name of ['a', 'b']) {
      chat().draft.txt.set(name);
      void chat().sendAttachment({ pic: `https://files/${name}` });
      await refuse(PUSH);
    }
    chat().draft.txt.set('还有');
    void chat().sendMessage();
    const sent = [await agree(PUSH, '1'), await agree(PUSH, '2'), await agree(PUSH, '3')].flat();
    expect(sent).toMatchObject(['a', 'b', '还有'].map((txt) => ({ data: { txt } })));
    expect([chat().draft.outbox(), chat().draft.txt()]).toEqual([[], '']);
  });

  it('sends a picture that had no answer as the same one, whatever was typed meanwhile', async () => {
    const { chat, take, agree } = embedQuestion();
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
    const { chat, select, text } = embedQuestion();
    vi.spyOn(chat().recorder, 'take').mockReturnValue(Promise.resolve(new Blob(['说'])));
    const ofOrder = TestBed.inject(Drafts).begin(() => new Draft('order', '8'));
    ofOrder.txt.set('给卖家的');
    select('8');
    expect([text().includes('点击重录'), chat().draft.txt()]).toEqual([false, '']);
    select('7');
    expect(text()).toContain('点击重录');
  });

  it('never sends an upload in the name of the next user, nor a note', async () => {
    const { chat, take } = embedQuestion();
    const upload = new Subject<{ code: 'OK'; key: string }>();
    vi.spyOn(TestBed.inject(OssService), 'uploadVoiceWithFileTransfer').mockReturnValue(upload);
    await speak(chat().recorder);
    void chat().sendMessage();
    await take('');
    void chat().sendAttachment({ pic: 'https://files/a' });
    TestBed.inject(GlobalData).updateUserProfile({ userId: 'next', token: 'another' });
    upload.next({ code: 'OK', key: 'key' });
    expect(await take(PUSH)).toEqual([]);
  });

  it('sends once on a double tap, and then only what was typed meanwhile', async () => {
    const { chat, take, agree } = embedQuestion();
    chat().draft.txt.set('你好');
    void chat().sendMessage();
    void chat().sendMessage();
    const [first, ...more] = await take(PUSH);
    expect(chat().draft.txt()).toBe('');
    chat().draft.txt.set('在吗');
    void chat().sendMessage();
    first.flush({ code: 200, data: '1' });
    expect([more, await agree(PUSH, '2')]).toMatchObject([[], [{ data: { txt: '在吗' } }]]);
    expect(chat().draft.txt()).toBe('');
  });

  it('empties the field though its last word and the tap arrive together', () => {
    const { fixture, text } = embedQuestion();
    const field: HTMLInputElement = fixture.nativeElement.querySelector('input.box');
    field.value = '你好';
    field.dispatchEvent(new Event('input'));
    field.form!.dispatchEvent(new Event('submit'));
    text();
    expect(field.value).toBe('');
  });

  it('leaves the field to the next message when one fails, and then sends both in order, the first as the same', async () => {
    const { chat, take, agree, answerLog, net, text } = embedQuestion();
    await answerLog();
    chat().draft.txt.set('你好');
    void chat().sendMessage();
    const [lost] = await take(PUSH);
    chat().draft.txt.set('在吗');
    lost.flush(silence());
    await take('');
    expect([chat().draft.txt(), text().includes('消息尚未发出')]).toEqual(['在吗', true]);
    // She thinks of other words, and news come in.
    chat().draft.txt.set('');
    net.openings.next();
    await answerLog();
    await take('');
    expect(chat().draft.txt()).toBe('');
    chat().draft.txt.set('在吗');
    void chat().sendMessage();
    expect([...(await agree(PUSH, '1')), ...(await agree(PUSH, '2'))]).toMatchObject([
      lost.request.body,
      { data: { txt: '在吗' } },
    ]);
  });

  it('sends no message anew that was on its way when its chat was left', async () => {
    const { chat, select, take, agree } = embedQuestion();
    chat().draft.txt.set('你好');
    void chat().sendMessage();
    const [first] = await take(PUSH);
    select('8');
    select('7');
    chat().draft.txt.set('在吗');
    void chat().sendMessage();
    expect(await take(PUSH)).toEqual([]);
    first.flush({ code: 200, data: '1' });
    expect(await agree(PUSH, '2')).toMatchObject([{ data: { txt: '在吗' } }]);
  });

  it('keeps a message that had no answer, and sends the very same again', async () => {
    const { chat, take, agree, utils } = embedQuestion();
    storeNotes();
    await speak(chat().recorder);
    chat().draft.txt.set('你好');
    void chat().sendMessage();
    const [lost] = await take(PUSH);
    lost.flush(silence('超时'));
    await vi.waitFor(() => expect(utils.showToast.mock.calls).toEqual([['超时']]));

    void chat().sendMessage();
    expect(await agree(PUSH, '1')).toEqual([lost.request.body]);
    expect([lost.request.body, chat().draft.txt()]).toMatchObject([
      { data: { voice: expect.stringMatching(/1\.m4a$/) } },
      '',
    ]);
  });

  it('adds no note to what was said before it, and loses none that is spoken while another is on its way', async () => {
    const { chat, take, agree } = embedQuestion();
    storeNotes();
    chat().draft.txt.set('你好');
    void chat().sendMessage();
    const [lost] = await take(PUSH);
    void chat().sendAttachment({ pic: 'https://files/a' });
    // Who stops at once has recorded nothing.
    for (const sound of ['说', '', '说']) {
      await speak(chat().recorder, sound);
      void chat().sendMessage();
    }
    lost.flush(silence());
    const sent = [];
    for (const id of ['1', '2', '3', '4']) sent.push(...(await agree(PUSH, id)));
    expect(sent).toMatchObject([
      lost.request.body,
      { data: { pic: 'https://files/a', voice: '' } },
      { data: { txt: '', voice: expect.stringMatching(/1\.m4a$/) } },
      { data: { txt: '', voice: expect.stringMatching(/2\.m4a$/) } },
    ]);
  });

  describe('a line whose answer was lost', () => {
    const GOOD = { ...SAID, content: '{"txt":"好"}' };

    /** "好" has been said before, and now once more. */
    async function sayUnheard({ leaves = false } = {}) {
      const app = embedQuestion();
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
      if (leaves) app.select('8');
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

    it.each([
      ['好', 'lacks it', [GOOD]],
      ['', 'shows it', [{ ...GOOD, id: '2' }, GOOD]],
    ])('is told of if its chat was left; back there the field says %o, as the log %s', async (txt, _, rows) => {
      const { chat, select, answerLog, take, text, net, utils } = await sayUnheard({ leaves: true });
      await take('');
      text();
      expect(utils.showToast).toHaveBeenLastCalledWith('有消息可能未发出，请回到对话查看', 'middle');
      select('7');
      const overtaken = await take('/velko/questionsChat/loadPage');
      net.openings.next();
      for (const load of overtaken) load.flush({ code: 200, rows: [GOOD], total: 0 });
      await take(PUSH);
      expect(chat().draft.txt()).toBe('');
      await answerLog(...rows);
      await take('');
      expect([chat().draft.txt(), chat().draft.outbox()]).toEqual([txt, []]);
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
});
