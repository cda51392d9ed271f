import { describe, expect, it } from 'vitest';
import type { MemberAnswerer, UserAnswerer } from '@/records/answerer';
import type { Data, Page } from '@/records/api-response';
import type { MemberInfo } from '@/records/membership';
import { answererOf, answerers } from '../data/identities';
import { coveringPurchase, purchases } from '../data/money/memberships';
import { nameFor } from '../data/names';
import { bar, chen, otherPupil, pass, pupil, su, useStillClock } from '../data/questions/testing';
import { signingRecords } from '../data/signings';
import { DAY, SECOND, timeOf, timeText } from '../frame/time';
import { newsOf } from '../push/testing';
import { LABELS } from '../seeds/catalogue';
import { SIGNINGS } from '../seeds/signing-table';
import { call, useSeededServer } from '../testing';

useSeededServer();
useStillClock();

const { labelCode } = LABELS.english;
const { signed, requested, refused, ended, waiting } = SIGNINGS;
const FULL = '签约权已用满，无法发起新的签约';

const identityOf = (userId: string, label: string = labelCode) => answererOf(userId, label)!.id;
const act = (userId: string, action: 'signApply' | 'signClose' | 'checkSigned', answererId: string) =>
  call(userId, `POST /velko/userAnswerer/${action}`, { answererId });
const applyTo = (teacherId: string, userId: string = pupil) => act(userId, 'signApply', identityOf(teacherId));
const reply = (userId: string, memId: string, state: string) =>
  call(userId, 'POST /velko/userAnswerer/signReply', { memId, state });
const list = async (userId: string, which: 'listAnswerers' | 'listAskers', body = {}) =>
  (await call<Data<MemberAnswerer[]>>(userId, `POST /velko/memberAnswerer/${which}`, body)).data;
/** The states of the pupil's signings, which are seeded as "OK RE NO DL". */
const states = async () => (await list(pupil, 'listAnswerers')).map(({ state }) => state).join(' ');
const slotsInUse = async () =>
  (await call<Data<MemberInfo[]>>(pupil, 'GET /velko/member/my', { state: '1' })).data[0].answererNum2;

describe('a signing', () => {
  it('is seen by its two parties only', async () => {
    const read = async (userId: string) => (await call(userId, `GET /velko/memberAnswerer/${signed.id}`))['data'];
    const [row] = await list(pupil, 'listAnswerers', { labelCode });
    expect(row).toMatchObject({ answererId: identityOf(su), answererName: '苏老师', userName: '小满', level: 3 });
    expect([await read(pupil), await read(su), await read(chen)]).toEqual([row, row, undefined]);
    expect(await list(su, 'listAskers')).toMatchObject([row, { id: waiting.id }]);
    expect([await list(chen, 'listAskers'), await list(otherPupil, 'listAnswerers')]).toEqual([[], []]);
    expect(await list(pupil, 'listAnswerers', { labelCode: LABELS.maths.labelCode })).toEqual([]);
  });

  it.each([
    [signed, 'Y', 'OK RE NO DL', 2],
    [requested, 'Y', 'OK RE NO DL', 2],
    [refused, 'N', 'OK RE RE DL', 3],
    [ended, 'N', 'OK RE NO RE', 3],
  ])('in state $state is applied for again in its one record', async ({ teacher }, check, after, slots) => {
    expect((await act(pupil, 'checkSigned', identityOf(teacher.id)))['data']).toBe(check);
    expect((await applyTo(teacher.id)).code).toBe(200);
    expect([await states(), await slotsInUse()]).toEqual([after, slots]);
  });

  it('is applied for in its one record also after the teacher was certified anew', async () => {
    await call(su, 'POST /velko/userAnswerer/delete', { labelCode });
    await call(su, 'POST /velko/userAnswerer', { labelCode });
    answerers.update(identityOf(su), { state: '2', level: 3 });
    expect(await states()).toBe('DL RE NO DL');
    expect((await list(pupil, 'listAnswerers'))[0].answererId).toBe('');
    expect((await applyTo(su)).code).toBe(200);
    expect([await states(), await slotsInUse()]).toEqual(['RE RE NO DL', 2]);
    expect(await list(su, 'listAskers')).toMatchObject([{ answererId: identityOf(su) }, { id: waiting.id }]);
  });

  it('is found before a former one with the same teacher', async () => {
    const { id: _, ...standing } = signingRecords.get(signed.id)!;
    signingRecords.update(signed.id, { answererId: 'former', state: 'DL' });
    signingRecords.add(standing);
    expect((await act(pupil, 'checkSigned', identityOf(su)))['data']).toBe('Y');
    await act(pupil, 'signClose', identityOf(su));
    expect(await states()).toBe('DL RE NO DL DL');
  });

  it('puts its teacher behind those who are signed less often', async () => {
    const query = { labelCode, orderByColumn: 'signedCount', isAsc: 'asc', signedTotal: 0 };
    const { rows } = await call<Page<UserAnswerer>>(pupil, 'GET /velko/userAnswerer/search', query);
    const inOrder = [requested.teacher.id, refused.teacher.id, ended.teacher.id, su];
    expect(rows.map(({ userId }) => userId)).toEqual(inOrder.map((id) => nameFor(pupil, id)));
  });
});

describe('a request', () => {
  const teacher = ended.teacher.id;

  it.each<[string, () => unknown, string]>([
    ['没有这项认证', () => answerers.update(identityOf(teacher), { state: '0' }), pupil],
    ['不能与自己签约', () => {}, teacher],
    ['黑名单', () => bar(teacher, pupil), pupil],
    ['没有包含该标签的生效套餐', () => {}, otherPupil],
    ['等级与套餐不符', () => answerers.update(identityOf(teacher), { level: 2 }), pupil],
  ])('is refused with "%s"', async (reason, prepare, userId) => {
    prepare();
    expect((await applyTo(teacher, userId)).msg).toContain(reason);
  });

  it('needs the membership on that very label, and takes no user id for an identity', async () => {
    const answers = [
      await act(pupil, 'signApply', identityOf(chen, LABELS.maths.labelCode)),
      await act(pupil, 'signApply', teacher),
    ];
    expect(answers.map(({ code }) => code)).toEqual([500, 500]);
  });

  it('gets the last slot only once, however many come at a time', async () => {
    const answers = await Promise.all([
      applyTo(teacher),
      applyTo(refused.teacher.id),
      reply(refused.teacher.id, refused.id, 'OK'),
    ]);
    expect(answers.map(({ msg }) => msg)).toEqual(['操作成功', FULL, FULL]);
    expect(await slotsInUse()).toBe(3);
  });
});

describe('replying and ending', () => {
  it.each([
    [requested, 'OK', 200, 'OK OK NO DL', 2],
    [requested, 'NO', 200, 'OK NO NO DL', 1],
    [requested, 'DL', 500, 'OK RE NO DL', 2],
    [refused, 'OK', 200, 'OK RE OK DL', 3],
    [signed, 'NO', 500, 'OK RE NO DL', 2],
    [ended, 'OK', 500, 'OK RE NO DL', 2],
  ])('treats reply %# to a signing in $state', async ({ id, teacher }, state, code, after, slots) => {
    expect([(await reply(teacher.id, id, state)).code, await states(), await slotsInUse()]).toEqual([
      code,
      after,
      slots,
    ]);
  });

  it.each([
    ['the asker', pupil, () => identityOf(su)],
    ['the answerer', su, () => signed.id],
  ])('lets %s end it, and no other with it', async (_, userId, id) => {
    await act(userId, 'signClose', id());
    expect([await states(), await slotsInUse()]).toEqual(['DL RE NO DL', 1]);
    expect(await list(waiting.asker.id, 'listAnswerers')).toMatchObject([{ state: 'RE' }]);
  });

  it('is refused to strangers, and the asker cannot accept her own request', async () => {
    const answers = await Promise.all([
      reply(chen, requested.id, 'OK'),
      reply(pupil, requested.id, 'OK'),
      reply(pupil, identityOf(requested.teacher.id), 'OK'),
      act(chen, 'signClose', signed.id),
      act(otherPupil, 'signClose', identityOf(su)),
    ]);
    expect([...answers.map(({ code }) => code), await states()]).toEqual([500, 500, 500, 500, 500, 'OK RE NO DL']);
  });
});

it.each([
  ['a request', ended.teacher.id, () => applyTo(ended.teacher.id), '小满申请与您签约'],
  ['an acceptance', pupil, () => reply(requested.teacher.id, requested.id, 'OK'), '同意了您的签约申请'],
  ['a refusal', pupil, () => reply(requested.teacher.id, requested.id, 'NO'), '拒绝了您的签约申请'],
])('%s is told to the other side once', async (_, userId, act, title) => {
  const news = [expect.stringContaining(title), expect.any(String)];
  expect(await newsOf(act, userId)).toEqual({ codes: [200, 200], news });
});

describe('what a signing stands on', () => {
  it.each([
    ['outlives a renewal', 0, 'OK RE NO DL'],
    ['is not brought back by a purchase after a gap', 10 * SECOND, 'DL DL DL DL'],
  ])('%s', async (_, gap, after) => {
    const { id, ...former } = coveringPurchase(pupil, labelCode)!;
    const end = timeOf(former.cycleEnd);
    purchases.add({ ...former, cycleBegin: timeText(end + gap), cycleEnd: timeText(end + 30 * DAY) });
    pass(end - Date.now() + 2 * SECOND);
    pass(DAY);
    expect(await states()).toBe(after);
  });

  it.each<[string, () => unknown, string]>([
    ['a refund', () => purchases.update(coveringPurchase(pupil, labelCode)!.id, { state: '-1' }), 'DL DL DL DL'],
    ['its identity', () => call(su, 'POST /velko/userAnswerer/delete', { labelCode }), 'DL RE NO DL'],
  ])('ends with %s', async (_, end, after) => {
    await end();
    expect(await states()).toBe(after);
  });
});
