import { describe, expect, it, vi } from 'vitest';
import { acceptedCall, signal } from '../rooms/testing';
import { PEOPLE } from '../seeds/people';
import { call, useSeededServer } from '../testing';
import { SECOND } from '../frame/time';

useSeededServer();

const { pupil, teacher, secondTeacher: stranger } = PEOPLE;
const CREATE = 'POST /velko/callLog/create';
const load = async (id: string) => (await call(pupil.id, `GET /velko/callLog/${id}`))['data'];

describe('a call log', () => {
  it('is made by the callee, with the faces that the server knows', async () => {
    await signal(pupil.id, teacher.id, 'call');
    const sent = { fromUserId: pupil.id, fromUserName: '校长', toUserId: stranger.id, kinds: 'help', taskId: 'a,b' };
    const { data: id } = await call<{ data: string }>(teacher.id, CREATE, sent);
    expect(await load(id)).toMatchObject({ ...sent, fromUserName: pupil.name, toUserId: teacher.id, state: '1' });
  });

  it('is made only while the call rings, and only there', async () => {
    const create = (userId: string) => call(userId, CREATE, { fromUserId: pupil.id, kinds: 'common' });
    await signal(pupil.id, teacher.id, 'call');
    expect((await create(stranger.id)).code).toBe(500);
    await signal(pupil.id, teacher.id, 'hangup');
    expect(await create(teacher.id)).toEqual({ code: 500, msg: '对方已挂断' });
  });

  it('counts from the first start to the first stop, less the pauses', async () => {
    const id = await acceptedCall(pupil.id, teacher.id);
    vi.setSystemTime(Date.now());
    for (const step of ['startTiming', 'startTiming', 'stopTiming', 'stopTiming']) {
      expect((await call(teacher.id, `POST /velko/callLog/${step}`, { id, pauseSeconds: 15 })).code).toBe(200);
      vi.setSystemTime(Date.now() + 50 * SECOND);
    }
    expect(await load(id)).toMatchObject({ seconds: 85, state: '2' });
  });

  it('is closed to strangers', async () => {
    const id = await acceptedCall(pupil.id, teacher.id);
    const answers = await Promise.all([
      call(stranger.id, `GET /velko/callLog/${id}`),
      call(stranger.id, 'POST /velko/callLog/startTiming', { id }),
      call(stranger.id, 'POST /velko/callLog/stopTiming', { id }),
    ]);
    for (const answer of answers) expect(answer).toEqual({ code: 500, msg: '通话不存在' });
  });
});
