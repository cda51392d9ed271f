import { beforeEach, describe, expect, it, vi } from 'vitest';
import { openAccount } from '../data/accounts';
import { meetDeadlines } from '../frame/deadlines';
import { questions } from '../data/questions/questions';
import { rosterEntries } from '../data/rosters';
import { endSession, startSession } from '../data/login/sessions';
import { users } from '../data/users';
import { PEOPLE } from '../seeds/people';
import { call, useSeededServer } from '../testing';
import { mayEnter } from './room-access';
import { acceptedCall, next, opened, questionOf, useSockets } from './testing';

useSeededServer();
const connect = useSockets();

const [pupil, teacher, stranger] = [PEOPLE.pupil.id, PEOPLE.teacher.id, PEOPLE.secondTeacher.id];
const PROBE = { code: 'notice', toUserId: 'nobody' };

let questionId: string;
let roomId: string;

beforeEach(() => {
  questionId = questionOf(pupil, teacher);
  roomId = `A${questionId}`;
});

async function visit(userId: string, auth: object = {}) {
  const token = startSession(userId);
  const socket = await connect('/', { token, ...auth });
  const received: [string, object][] = [];
  socket.onAny((event, message) => message.toUserId === PROBE.toUserId || received.push([event, message]));
  /** Sends, and waits until the server has dealt with it: it answers a probe in its turn. */
  const send = async (event = '', message?: unknown) => {
    if (event) socket.emit(event, message);
    await new Promise<void>((resolve) =>
      socket.emit('transfer', PROBE).on('transfer', ({ toUserId }) => toUserId === PROBE.toUserId && resolve()),
    );
  };
  /** All that has come since it was last asked. */
  const news = () => send().then(() => received.splice(0));
  return { token, socket, send, news };
}

/** Both parties in their room, and a stranger who is online and has tried to join. */
async function lesson() {
  const [asker, answerer, outsider] = await Promise.all([visit(pupil), visit(teacher), visit(stranger, { roomId })]);
  const all = [asker, answerer, outsider];
  for (const { send } of all) await send('online').then(() => send('join-room', { roomId }));
  const news = () => Promise.all(all.map((member) => member.news()));
  await news();
  return { asker, answerer, outsider, news };
}

describe('the login', () => {
  it.each([{}, { token: 'guessed' }, { token: { length: 1 } }])('%j is refused', async (auth) => {
    await expect(connect('/', auth)).rejects.toThrow('Not logged in');
  });

  it('takes its sockets with it when it ends, but not those of the user’s other device', async () => {
    const [phone, tablet] = await Promise.all([visit(pupil), visit(pupil)]);
    endSession(phone.token);
    expect(await next(phone.socket, 'disconnect')).toBe('io server disconnect');
    await expect(opened(phone.socket.connect())).rejects.toThrow('Not logged in');
    expect(await tablet.news()).toEqual([]);
  });
});

describe('a room', () => {
  it('hands a join to all members, the newcomer too, under the newcomer’s true id', async () => {
    const { asker, news } = await lesson();
    await asker.send('join-room', { roomId, code: '101', userId: teacher, userType: 'STU' });
    const join = ['sync-message', { roomId, code: '101', userId: pupil, userType: 'STU' }];
    expect(await news()).toEqual([[join], [join], []]);
  });

  it.each([
    ['without an addressee to all', { code: '206' }, [1, 1, 0]],
    ['with an empty addressee to all', { code: '201', touid: '' }, [1, 1, 0]],
    ['with an addressee to that member alone', { code: '103', touid: teacher }, [0, 1, 0]],
    ['for somebody outside to nobody', { code: '103', touid: stranger }, [0, 0, 0]],
    ['about another member, without a room, to all', { code: '102', userId: teacher, roomId: null }, [1, 1, 0]],
  ])('hands a command %s', async (_, fields, copies) => {
    const { asker, news } = await lesson();
    const command = { roomId, ...fields };
    await asker.send('sync-message', command);
    expect(await news()).toEqual(copies.map((count) => Array(count).fill(['sync-message', command])));
  });

  it('names the true sender of commands and chat lines', async () => {
    const { asker, answerer } = await lesson();
    await asker.send('sync-message', { roomId, code: '900', userId: teacher });
    users.update(pupil, { name: '满满', avatar: 'https://files/own' });
    const line = { relationId: roomId, data: { txt: '你好' } };
    await asker.send('chat', { ...line, fromUserId: teacher, fromUserName: '客服', fromUserAvatar: 'https://evil/a' });
    expect(await answerer.news()).toEqual([
      ['sync-message', { roomId, code: '900', userId: pupil }],
      ['chat', { ...line, fromUserId: pupil, fromUserName: '满满', fromUserAvatar: 'https://files/own' }],
    ]);
  });

  it('tells people who have not met no number, not even inside a message of the boards', async () => {
    const numbers = ['13900005555', '13900006666'];
    numbers.forEach((id) => openAccount(id));
    const callRoom = `C${await acceptedCall(numbers[0], numbers[1])}`;
    const [sender, receiver] = await Promise.all(numbers.map((id) => visit(id, { roomId: callRoom })));
    const msg = (userId: string) => JSON.stringify({ code: 'syncImage', userId });
    const command = { roomId: callRoom, code: '900' };
    await sender.send('sync-message', { ...command, userId: numbers[0], msg: msg(numbers[0]) });
    const { standIn } = users.get(numbers[0])!;
    expect(await receiver.news()).toEqual([['sync-message', { ...command, userId: standIn, msg: msg(standIn) }]]);
  });

  it('passes no chat line of another question, not even of one that both share', async () => {
    const { asker, news } = await lesson();
    for (const relationId of [questionOf(pupil, teacher), '', undefined]) await asker.send('chat', { relationId });
    expect(await news()).toEqual([[], [], []]);
  });

  it('hears nothing of a stranger, and survives nonsense', async () => {
    const { outsider, news } = await lesson();
    for (const event of ['join-room', 'sync-message', 'chat', 'constructor']) {
      for (const message of [{ roomId, relationId: roomId }, null, 7, { roomId: 'x'.repeat(9999) }]) {
        await outsider.send(event, message);
      }
    }
    expect(await news()).toEqual([[], [], []]);
  });

  it('is closed to who has tried too many numbers, and the server goes on', async () => {
    for (let number = 13700000001; number <= 13700000020; number++)
      await call(stranger, 'POST /velko/user/search', { userId: number });
    const { news } = await visit(stranger, { roomId: 'B13700000021' });
    expect(await news()).toEqual([]);
  });

  it('takes only plain objects', async () => {
    const { asker, news } = await lesson();
    for (const event of ['sync-message', 'chat', 'transfer']) {
      for (const message of ['text', ['list'], Buffer.from('bytes'), { data: Buffer.from('bytes') }, null]) {
        await asker.send(event, message);
      }
    }
    expect(await news()).toEqual([[], [], []]);
  });

  it.each<[string, (members: Awaited<ReturnType<typeof lesson>>) => unknown]>([
    ['has logged out', ({ answerer }) => answerer.send('logout')],
    ['has gone to another room', ({ answerer }) => answerer.send('join-room', { roomId: questionId })],
    ['no longer answers the question', () => questions.update(questionId, { answererId: '' })],
  ])('is closed to a member who %s', async (_, leave) => {
    const members = await lesson();
    await leave(members);
    await members.news();
    await members.asker.send('chat', { relationId: roomId });
    expect(await members.answerer.news()).toEqual([]);
  });

  it('leads its members out a minute after the lesson, and says why', async () => {
    const { asker, news } = await lesson();
    questions.update(questionId, { state: '4', stateTime: Date.now() - 70_000 });
    meetDeadlines();
    const msg = JSON.stringify({ code: 'exit', msg: '答疑已结束' });
    const exit = ['sync-message', { code: '900', roomId, msg }];
    expect(await news()).toEqual([[exit], [exit], []]);
    await asker.send('sync-message', { roomId, code: '206' });
    expect(await news()).toEqual([[], [], []]);
  });

  it('takes a line that comes before the join from who named the room in the handshake', async () => {
    const { answerer } = await lesson();
    await (await visit(pupil, { roomId })).send('chat', { relationId: roomId });
    expect(await answerer.news()).toMatchObject([['chat', { fromUserId: pupil }]]);
  });

  it('delivers, in order, all that was sent just before a logout and a close', async () => {
    const { asker, answerer } = await lesson();
    const sent = Array.from({ length: 50 }, (_, id) => ({ roomId, id }));
    const arrived: object[] = [];
    answerer.socket.on('sync-message', (command) => arrived.push(command));
    for (const command of sent) asker.socket.emit('sync-message', command);
    asker.socket.emit('logout').disconnect();
    await vi.waitFor(() => expect(arrived).toEqual(sent), 20_000);
  });

  it('keeps for a member whose line broke what was drawn meanwhile', async () => {
    const { asker, answerer } = await lesson();
    const lost = next(answerer.socket, 'disconnect');
    answerer.socket.io.engine.close();
    await lost;
    const isNoticed = async () => {
      await asker.send('transfer', { code: 'notice', toUserId: teacher });
      return JSON.stringify(await asker.news()).includes('NOT');
    };
    await vi.waitUntil(isNoticed, { timeout: 10_000 });
    await asker.send('sync-message', { roomId, code: '201' });
    await opened(answerer.socket.connect());
    expect(await answerer.news()).toContainEqual(['sync-message', { roomId, code: '201' }]);
  });

  it('keeps nothing that is nested too deeply to be sent', async () => {
    const { asker, answerer } = await lesson();
    const lost = next(answerer.socket, 'disconnect');
    answerer.socket.io.engine.close();
    await lost;
    asker.socket.io.engine.write(`2["chat",{"data":${'['.repeat(50_000)}${']'.repeat(50_000)}}]`);
    await asker.send();
    await opened(answerer.socket.connect());
    expect(await answerer.news()).toEqual([]);
  });
});

describe('a transfer', () => {
  const replied = (message: object, replyCode: string) => ['transfer', { ...message, replyCode }];

  it('reaches the user of the token from "online" to "logout", and says whether it did', async () => {
    const [sender, receiver] = await Promise.all([visit(pupil), visit(teacher)]);
    const request = { code: 'call', toUserId: teacher, fromUserId: pupil };
    for (const event of ['', 'online', 'logout']) {
      await receiver.send(event, { userId: stranger });
      await sender.send('transfer', { ...request, fromUserId: stranger });
    }
    expect(await sender.news()).toEqual(['NOT', 'OK', 'NOT'].map((replyCode) => replied(request, replyCode)));
    expect(await receiver.news()).toEqual([['transfer', request]]);
  });

  it('brings a notice only from a member of the same room', async () => {
    const { asker, answerer, outsider } = await lesson();
    const notice = { code: 'notice', toUserId: teacher, title: '在吗' };
    await outsider.send('transfer', notice);
    await asker.send('transfer', notice);
    await asker.send('join-room', { roomId: questionId });
    await asker.send('transfer', notice);
    expect(await answerer.news()).toEqual([['transfer', { ...notice, fromUserId: pupil }]]);
  });

  it.each([
    ['whoever holds it', teacher, () => questionId, true],
    ['whoever holds another’s', teacher, () => questionOf(stranger, teacher), false],
    ['whoever held it', teacher, () => (questions.update(questionId, { state: '4' }), questionId), false],
    ['a stranger', stranger, () => questionId, false],
    ['a stranger who invents it', stranger, () => '404', false],
  ])('says that a question was taken only from %s', async (_, from, named, isPassed) => {
    const [sender, asker] = await Promise.all([visit(from), visit(pupil)]);
    await asker.send('online');
    await sender.send('transfer', { code: 'call', toUserId: pupil, questionId: named() });
    expect(await asker.news()).toHaveLength(isPassed ? 1 : 0);
  });

  it('brings no call across a black list', async () => {
    const { answerer, outsider } = await lesson();
    rosterEntries.add({ userId: teacher, partnerId: stranger, list: 'black' });
    await outsider.send('transfer', { code: 'call', toUserId: teacher });
    expect(await answerer.news()).toEqual([]);
  });

  it.each([
    ['opens the room that answers a request', true, '0120120120', true],
    ['takes nobody into a room unasked', false, '2102102102', false],
    ['can’t claim a room of another kind', true, `B${stranger}`, false],
  ])('%s', async (_, isAsked, madeUp, isOpened) => {
    const { asker, answerer } = await lesson();
    if (isAsked) await asker.send('transfer', { code: 'call', toUserId: teacher });
    await asker.news();
    await answerer.send('transfer', { code: 'call_resp', replyCode: 'accept', toUserId: pupil, roomId: madeUp });
    expect(await asker.news()).toHaveLength(isOpened ? 1 : 0);
    expect([pupil, teacher, stranger].map((userId) => mayEnter(userId, madeUp))).toEqual([isOpened, isOpened, false]);
  });
});
