import { beforeEach, expect, it } from 'vitest';
import { startSession } from '../data/login/sessions';
import { PEOPLE } from '../seeds/people';
import { UPLOADED, useSeededServer } from '../testing';
import { next, questionOf, useSockets } from './testing';

useSeededServer();
const connect = useSockets();

const { pupil, teacher } = PEOPLE;
let key: string;

beforeEach(() => (key = questionOf(pupil.id, teacher.id)));

it.each([
  ['sync-message', () => `A${key}`, () => ({ code: 900, msg: JSON.stringify({ code: 'syncImage', url: UPLOADED }) })],
  ['chat', () => key, () => ({ relationId: key, data: { pic: UPLOADED } })],
])('a "%s" names files by the address through which each reader has come', async (event, roomId, message) => {
  const enter = ({ id }: { id: string }, headers: Record<string, string>) =>
    connect('/', { token: startSession(id), roomId: roomId() }, headers);
  const [sender, reader] = await Promise.all([
    enter(teacher, { host: 'localhost:8100' }),
    enter(pupil, { host: '192.168.1.5:8100', 'x-forwarded-proto': 'wss' }),
  ]);
  const heard = Promise.all([sender, reader].map((socket) => next(socket, event)));
  sender.emit(event, message());
  const [own, other] = (await heard).map((news) => JSON.stringify(news));
  expect(own).toContain(UPLOADED);
  expect(own).not.toContain('http://localhost/');
  expect(other).toContain(UPLOADED.replace('http://localhost', 'https://192.168.1.5'));
  expect(other).not.toContain('localhost');
});
