import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { LOST_GRAB_TEXT, OWN_GRAB_TEXT } from '@/records/push-messages';
import { changeQuestion } from '../data/questions/questions';
import { act, ask, bar, codesOf, listening, online, post, read } from '../data/questions/testing';
import { chen, he, otherPupil, poor, pupil, su, uncertified } from '../data/questions/testing';
import { rosterEntries } from '../data/rosters';
import { startSession } from '../data/login/sessions';
import { wallets } from '../data/money/wallets';
import { connectDevice } from '../push/testing';
import { next, questionOf, useSockets } from '../rooms/testing';
import { LABELS } from '../seeds/catalogue';
import { call, callWithToken, setUsableFen, useSeededServer } from '../testing';
import { startWatching } from '../watch';
import { MINUTE, SECOND } from '../frame/time';

useSeededServer();
const connect = useSockets();

let stopWatching: () => void;
beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] });
  stopWatching = startWatching();
});
afterEach(() => stopWatching());

const report = (userId: string, state: string) => call(userId, 'POST /velko/user/updateState', { state });

describe('asking', () => {
  it('takes asker, state and price from the server, whatever is sent', async () => {
    const forged = { askerId: otherPupil, answererId: chen, state: '4', money: 0, charityFlag: '1', memId: '1' };
    const { data } = await read(pupil, await ask({ ...forged, answererLevel: 3, labelName: '书法' }));
    expect(data).toMatchObject({ askerId: pupil, askerName: '小满', answererId: '', state: '0', money: 8, memId: '' });
    expect([data.sceneName, data.labelName, data.charityFlag]).toEqual(['初中', '数学', undefined]);
  });

  it.each([
    ['by the minute', pupil, { batch: '1', answererLevel: '2' }, { money: 1.5 }],
    ['under a charity label', poor, { labelCode: LABELS.charity.labelCode }, { money: 0, charityFlag: '1' }],
    ['as a member', pupil, { labelCode: LABELS.english.labelCode }, { money: 0, memId: expect.stringMatching(/./) }],
    ['as a member by the minute', pupil, { labelCode: LABELS.english.labelCode, batch: '1' }, { money: 1, memId: '' }],
  ])('prices a question asked %s', async (_, asker, body, expected) => {
    expect((await read(asker, await ask(body, asker))).data).toMatchObject(expected);
  });

  it.each([
    [{ fen: 199, freeTries: 0 }, '余额不足', ''],
    [{ fen: 200, freeTries: 0 }, '操作成功', '1'],
    [{ fen: 0, freeTries: 1 }, '操作成功', '1'],
  ])('with %o in the wallet answers %s', async ({ fen, freeTries }, msg, codes) => {
    const teacher = online(chen);
    wallets.update(poor, { freeTries });
    setUsableFen(poor, fen);
    expect([(await post(poor)).msg, teacher.codes()]).toEqual([msg, codes]);
  });

  it.each([{ labelCode: '0' }, { channelCode: 'SB1' }, { answererLevel: 4 }, { imgUrl: 'javascript:1' }, { cfg: '[' }])(
    'refuses %o',
    async (body) => expect((await post(pupil, body)).code).toBe(500),
  );
});

describe('offers', () => {
  it('go at once to the certified who are online, and only they and the asker may read the question', async () => {
    const devices = [chen, su, uncertified, pupil].map(online);
    const id = await ask();
    expect(codesOf(devices)).toEqual(['1', '1', '', '']);
    expect(devices[0].messages()).toMatchObject([{ type: 'solve', tid: id, uid: pupil, channelCode: '' }]);
    const answers = await Promise.all([pupil, su, he, otherPupil].map((userId) => read(userId, id)));
    expect(answers.map(({ code }) => code)).toEqual([200, 200, 500, 500]);
  });

  it.each<[string, () => unknown, string]>([
    ['is busy', () => report(chen, '2'), pupil],
    ['rests', () => report(chen, '3'), pupil],
    ['has barred the asker', () => rosterEntries.add({ userId: chen, partnerId: pupil, list: 'black' }), pupil],
    ['is barred by the asker', () => rosterEntries.add({ userId: pupil, partnerId: chen, list: 'black' }), pupil],
    ['is the asker', () => undefined, chen],
  ])('pass by a teacher who %s, even if named', async (_, prepare, asker) => {
    const devices = [chen, su].map(online);
    await prepare();
    const id = await ask({}, asker);
    await ask({ cfg: JSON.stringify({ online: `${chen},${su}` }) }, asker);
    expect(codesOf(devices)).toEqual(['', '11']);
    expect((await act(chen, 'grab', id)).code).toBe(500);
  });

  it('go to the named alone, certified or not, who do not read whom else she has named', async () => {
    const devices = [chen, uncertified].map(online);
    const id = await ask({ cfg: JSON.stringify({ online: `${uncertified},${uncertified}` }) });
    expect(codesOf([...devices, online(su)])).toEqual(['', '1', '']);
    expect((await read(uncertified, id)).data.cfg).toBe('{}');
    expect((await act(uncertified, 'grab', id)).code).toBe(200);
  });

  it('go to the asked level and above, and to the named of any level', async () => {
    const devices = [chen, su].map(online);
    await ask({ answererLevel: 3 });
    await ask({ answererLevel: 2 });
    devices.push(online(he));
    expect(codesOf(devices)).toEqual(['11', '1', '']);
    await ask({ answererLevel: 3, cfg: JSON.stringify({ online: he }) });
    expect(devices[2].codes()).toBe('1');
  });

  it.each<[string, (id: string) => unknown]>([
    ['he is free again', (id) => report(su, '2').then(() => act(su, 'reject', id).then(() => report(su, '1')))],
    ['he refuses it', (id) => act(su, 'reject', id)],
    ['it is a minute old', () => vi.advanceTimersByTime(MINUTE)],
    ['it is cancelled', (id) => act(pupil, 'cancel', id)],
    ['another takes it', (id) => act(chen, 'grab', id)],
  ])('reach a teacher who becomes free one by one, newest first: the next when %s', async (_, end) => {
    online(chen);
    const ids = [await ask({}, otherPupil), await ask({}, otherPupil), await ask()];
    await ask({ answererLevel: 3 });
    const teacher = online(su);
    const offered = () => teacher.messages().flatMap(({ code, tid }) => (code === '1' ? tid : []));
    expect(offered()).toEqual([ids[2]]);
    await end(ids[2]);
    expect(offered()).toEqual([ids[2], ids[1]]);
    vi.advanceTimersByTime(10 * MINUTE);
    expect(offered()).toEqual(ids.toReversed());
  });

  it.each([
    ['grab', 'reject', '13'],
    ['reject', 'grab', '12'],
  ])('stop ringing on the other devices after a %s, which a late %s there leaves alone', async (first, late, codes) => {
    const tokens = [startSession(chen), startSession(chen)];
    const devices = tokens.map((token) => listening(connectDevice(chen, token)));
    const id = await ask();
    await callWithToken(tokens[0], `POST /velko/questions/${first}`, { id });
    await callWithToken(tokens[1], `POST /velko/questions/${late}`, { id });
    expect(codesOf(devices)).toEqual([first === 'grab' ? '16' : '1', codes]);
  });

  it('reach who comes online or becomes free later, unless they refused', async () => {
    const [busy, refusing] = [chen, su].map(online);
    await report(chen, '2');
    const id = await ask();
    await report(su, '2');
    await act(su, 'reject', id);
    await Promise.all([report(chen, '1'), report(su, '1')]);
    expect(codesOf([busy, refusing, online(he)])).toEqual(['1', '1', '1']);
  });

  it.each([
    ['is back in his lesson', '', true],
    ['stays closed', '1', false],
  ])('ring on no phone whose tablet reloads, and %s: "%s"', async (_, codes, isBack) => {
    const [tablet, phone] = [startSession(chen), startSession(chen)];
    const report = () => callWithToken(tablet, 'POST /velko/user/updateState', { state: '2' });
    const { close } = connectDevice(chen, tablet);
    const beside = listening(connectDevice(chen, phone));
    await report();
    close();
    await ask();
    vi.advanceTimersByTime(14 * SECOND);
    expect(beside.codes()).toBe('');
    if (isBack) {
      connectDevice(chen, tablet);
      await report();
    }
    vi.advanceTimersByTime(2 * SECOND);
    expect(beside.codes()).toBe(codes);
  });

  it('are repeated for a teacher whose screen was taken by another question', async () => {
    const teacher = online(chen);
    const [first, second] = [await ask(), await ask({}, otherPupil)];
    await report(chen, '2');
    await act(chen, 'reject', first);
    await report(chen, '1');
    expect(teacher.messages().map(({ tid }) => tid)).toEqual([first, second, second]);
  });

  it.each([
    ['is refused', (id: string) => act(chen, 'reject', id)],
    ['is a minute old', () => vi.advanceTimersByTime(SECOND)],
    ['loses its teacher', (_: string, teacher: { close: () => void }) => teacher.close()],
  ])('end when the last one %s, which the asker hears once', async (_, end) => {
    const [asker, teacher] = [pupil, chen].map(online);
    const id = await ask();
    vi.advanceTimersByTime(59 * SECOND);
    expect(asker.codes()).toBe('');
    await end(id, teacher);
    expect(asker.codes()).toBe('4');
    expect((await act(chen, 'grab', id)).code).toBe(500);

    const late = online(su);
    await act(su, 'reject', id);
    await act(pupil, 'cancel', id);
    expect(codesOf([asker, teacher, late])).toEqual(['4', '1', '1']);
  });
});

describe('the end of a dispatch', () => {
  it('comes at once to who is blocked while his offer rings', async () => {
    online(chen);
    const id = await ask();
    bar(pupil, chen);
    expect([(await act(chen, 'grab', id)).msg, (await read(pupil, id)).data.state]).toEqual(['派单已结束', '0']);
  });

  it('has one winner among those who grab at once, and tells the asker and the open offers', async () => {
    const devices = [pupil, chen, su, he].map(online);
    const id = await ask();
    await act(he, 'reject', id);
    const answers = await Promise.all([chen, su, chen].map((userId) => act(userId, 'grab', id)));
    expect(answers.map(({ msg }) => msg)).toEqual(['操作成功', LOST_GRAB_TEXT, OWN_GRAB_TEXT]);
    expect((await read(chen, id)).data).toMatchObject({ state: '1', answererId: chen, answererName: '陈老师' });

    vi.advanceTimersByTime(20 * MINUTE);
    expect(codesOf(devices)).toEqual(['33', '166', '13', '1']);
    expect((await act(pupil, 'cancel', id)).code).toBe(500);
    expect((await read(pupil, id)).data.state).toBe('1');
  });

  async function enter(userId: string, roomId: string): Promise<void> {
    const socket = await connect('/', { token: startSession(userId) });
    await next(socket.emit('join-room', { roomId }), 'sync-message');
  }

  describe.each([
    ['asker', pupil, chen, '3'],
    ['answerer', chen, pupil, '6'],
  ])('calls its %s', (_, userId, otherId, code) => {
    it.each<[string, (id: string) => unknown, boolean]>([
      ['ten minutes later', () => vi.advanceTimersByTime(10 * MINUTE), true],
      ['beside a line that has died unnoticed', () => online(userId), true],
      ['while the other waits in the room', (id) => enter(otherId, `A${id}`), true],
      ['after a visit to the room', (id) => enter(userId, `A${id}`), false],
      ['after the lesson', (id) => changeQuestion(id, { state: '2' }), false],
      [
        'during another lesson',
        () => enter(userId, `A${changeQuestion(questionOf(userId, su), { state: '1' }).id}`),
        false,
      ],
    ])('who comes online %s: %s', async (_, meanwhile, isCalled) => {
      const first = online(chen);
      const id = await ask();
      await act(chen, 'grab', id);
      first.close();
      await meanwhile(id);
      const device = online(userId);
      await report(userId, '2');
      expect(device.codes()).toBe(isCalled ? code : '');
    });
  });

  it('leaves the question readable for a moment, for an offer that is only now coming on screen', async () => {
    [chen, su].forEach(online);
    const id = await ask();
    await act(chen, 'grab', id);
    expect((await read(su, id)).code).toBe(200);
    vi.advanceTimersByTime(MINUTE);
    expect((await read(su, id)).code).toBe(500);
  });

  it('is the asker’s alone to cancel, and her other devices hear of it', async () => {
    const devices = [...[pupil, chen].map(online), listening(connectDevice(pupil, startSession(pupil)))];
    const id = await ask();
    expect((await act(chen, 'cancel', id)).code).toBe(500);
    expect((await act(pupil, 'cancel', id)).code).toBe(200);
    expect((await act(chen, 'grab', id)).msg).toBe('用户答疑取消');
    expect(codesOf([...devices, online(su)])).toEqual(['', '12', '2', '']);
    expect((await read(pupil, id)).data.state).toBe('-2');
  });

  it('comes after 15 minutes, also when the server was down in between', async () => {
    const id = await ask();
    stopWatching();
    vi.advanceTimersByTime(15 * MINUTE - 2 * SECOND);
    stopWatching = startWatching();
    const late = online(chen);
    vi.advanceTimersByTime(SECOND);
    expect((await read(pupil, id)).data.state).toBe('0');
    vi.advanceTimersByTime(SECOND);
    expect([(await read(pupil, id)).data.state, late.codes()]).toEqual(['-1', '12']);
  });

  it('comes when the asker closes the account', async () => {
    const teacher = online(chen);
    await ask({ labelCode: LABELS.charity.labelCode }, poor);
    await call(poor, 'POST /velko/user/logoff');
    vi.advanceTimersByTime(SECOND);
    expect(teacher.codes()).toBe('12');
  });
});

describe('the white list', () => {
  beforeEach(() => void rosterEntries.add({ userId: pupil, partnerId: he, list: 'white' }));

  it('gets a question five seconds before all others, also before those who come meanwhile', async () => {
    const devices = [he, chen, pupil].map(online);
    const id = await ask();
    devices.push(online(su));
    vi.advanceTimersByTime(4 * SECOND);
    expect(codesOf(devices)).toEqual(['1', '', '', '']);
    expect((await act(chen, 'grab', id)).code).toBe(500);
    vi.advanceTimersByTime(SECOND);
    expect(codesOf(devices)).toEqual(['1', '1', '', '1']);
  });

  it('loses its head start with its last offer, and the asker hears of nobody only after the others', async () => {
    const devices = [chen, pupil].map(online);
    online(he);
    const id = await ask();
    await act(he, 'reject', id);
    expect(codesOf(devices)).toEqual(['1', '']);
    await act(chen, 'reject', id);
    expect(devices[1].codes()).toBe('4');
  });

  it.each<[string, () => unknown, object]>([
    ['is busy', () => report(he, '2'), {}],
    ['is below the asked level', () => {}, { answererLevel: 2 }],
    ['is one of several whom the asker has named', () => {}, { cfg: JSON.stringify({ online: [he, chen].join() }) }],
  ])('keeps nobody waiting if its teacher %s', async (_, prepare, body) => {
    const [, other] = [he, chen].map(online);
    await prepare();
    await ask(body);
    expect(other.codes()).toBe('1');
  });
});
