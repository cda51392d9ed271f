import { signal } from '@angular/core';
import { describe, expect, it } from 'vitest';
import type { UserAnswerer } from '@/records/answerer';
import { withScriptedServer } from '../../../../../../testing/scripted-server';
import { AnswererSearch } from './answerer-search';
import { AnswererSigning, type SigningOptions, type SigningScope } from './answerer-signing';

const SEARCH = '/velko/userAnswerer/search';
const APPLY = '/velko/userAnswerer/signApply';
const TEACHER = { id: '7', userId: 'u7', labelCode: '104' } as UserAnswerer;

function enter(scope: SigningScope, options?: SigningOptions) {
  const given = signal(scope);
  const server = withScriptedServer(() => new AnswererSigning(given, options));
  void server.subject.reload();
  return { ...server, given };
}

describe('the slots', () => {
  const purchase = (memId: string, state: string, answererNum2: number) => ({
    memId,
    state,
    answererNum: 2,
    answererNum2,
  });

  it.each([
    ['the purchase in force', [purchase('2', '1', 1), purchase('2', '0', 0), purchase('2', '-1', 0)], 1, 1],
    ['no other plan, and the server then decides', [purchase('3', '1', 2)], undefined, 1],
    ['a full purchase, which sends no request', [purchase('2', '1', 3)], 0, 0],
  ])('are read from %s', async (_, purchases, freeSlots, requests) => {
    const { subject, agree, take } = enter({ memId: '2' });
    await agree('/velko/membership/2', { id: '2', answererLevel: '1' });
    await agree('/velko/member/my', purchases);
    void subject.signApply(TEACHER);
    void subject.signApply(TEACHER);
    expect([subject.freeSlots(), (await take(APPLY)).length]).toEqual([freeSlots, requests]);
  });
});

it.each([
  ['OK', 'present', { answererId: '7' }, true],
  // Since the search a first lesson has told her his real id.
  ['OK', 'present', { answererId: '7', answererUserId: '13800000011' }, true],
  ['DL', 'present', { answererId: '7' }, true],
  ['OK', 'former', { answererId: '6' }, true],
  ['DL', 'former', { answererId: '6' }, false],
  ['NO', 'former', { answererId: '6' }, false],
])('a signing in state %s with the %s identity of a teacher', async (state, _, answerer, isSigned) => {
  const { subject, agree } = enter({});
  const signing = { id: '1', state, answererUserId: 'u7', labelCode: '104', ...answerer };
  await agree('/velko/memberAnswerer/listAnswerers', [signing]);
  expect(subject.isSigned(TEACHER)).toBe(isSigned);
});

describe('entering', () => {
  it('drops the late plan of a former address', async () => {
    const { subject, given, agree, take } = enter({ memId: '2', labelCode: '104' });
    given.set({ memId: '3', labelCode: '111' });
    void subject.reload();
    await agree('/velko/membership/3', { id: '3', answererLevel: '2' });
    await agree('/velko/membership/2', { id: '2', answererLevel: '1' });
    expect(subject.plan()?.id).toBe('3');
    expect((await take(SEARCH)).map(({ request }) => request.params.get('level'))).toEqual(['2']);
  });

  it('stops at a plan that fails, and says why', async () => {
    const { subject, refuse, take } = enter({ memId: '2' });
    await refuse('/velko/membership/2', '套餐不存在');
    expect([subject.status(), subject.error()?.message, await take('')]).toEqual(['error', '套餐不存在', []]);
  });

  it('loads nothing in the workspace without a plan', async () => {
    expect(await enter({}, { needsPlan: true }).take('')).toEqual([]);
  });
});

describe('the search', () => {
  const create = () => withScriptedServer(() => new AnswererSearch(() => ({ labelCode: '104', level: NaN })));

  it('sends no unset filter, and pages on with those that it began with', async () => {
    const { subject, take } = create();
    subject.toggleCharity();
    (await take(SEARCH))[0].flush({ code: 200, rows: [TEACHER], total: 21 });
    subject.account.set('138');
    subject.list.more();
    const [{ request }] = await take(SEARCH);
    expect(request.params.toString()).toBe('pageNum=2&pageSize=20&total=21&state=2&labelCode=104&free=1');
  });

  it.each([
    ['a second tap has taken it back', 2, { code: 200, cityCode: '3301' }],
    ['the city is not found', 1, { code: 500, msg: '定位失败' }],
  ])('leaves "同城" off if %s', async (_, taps, answer) => {
    const { subject, take } = create();
    const tapped = Array.from({ length: taps }, () => subject.toggleCity());
    (await take('/velko/user/locationCity')).forEach((request) => request.flush(answer));
    await Promise.all(tapped);
    expect([subject.cityCode(), await take(SEARCH)]).toEqual(['', []]);
  });
});
