import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { UserAnswerer } from '@/records/answerer';
import type { Data, Page } from '@/records/api-response';
import { answererOf, answerers, certifiedOn } from '../data/identities';
import { pass } from '../data/questions/testing';
import { LABELS } from '../seeds/catalogue';
import { PEOPLE } from '../seeds/people';
import { settings } from '../frame/settings';
import { UPLOADED, call, useSeededServer } from '../testing';
import { SECOND } from '../frame/time';

useSeededServer();

const { blankTeacher: applicant, pupil, teacher, secondTeacher, thirdTeacher } = PEOPLE;
const { labelCode } = LABELS.chemistry;

const pictures = (count: number) => Array.from({ length: count }, (_, n) => UPLOADED + n).join();
const act = (userId: string, operation: string, body: object) =>
  call(userId, `POST /velko/userAnswerer/${operation}`, body);
const identity = () => answererOf(applicant.id, labelCode)!;

beforeEach(() => call(applicant.id, 'POST /velko/userAnswerer', { labelCode }));

async function apply(posted: object = {}): Promise<void> {
  await act(applicant.id, 'updateCert', { ids: identity().id, url: pictures(5), ...posted });
  await act(applicant.id, 'reqAudit', { ids: identity().id, auditMind: '你好', free: 'y', ...posted });
}

it('certifies an applicant when the review has ended, and not before', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  await apply();
  pass(settings.reviewSeconds * SECOND - 1);
  expect([identity().state, certifiedOn(labelCode)]).toEqual(['1', []]);
  pass(1);
  expect(certifiedOn(labelCode)).toMatchObject([{ userId: applicant.id, level: 1, free: 'y', auditMind: '你好' }]);
});

it('takes no state, level, ratings, names or owner from what is posted', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  const forged = { state: '2', level: 3, goodjobs: 99, reviewEnd: 0, userId: pupil.id, labelName: '状元' };
  await call(applicant.id, 'POST /velko/userAnswerer', { ...forged, labelCode: LABELS.history.labelCode });
  await apply(forged);
  const { data } = await call<Data<UserAnswerer[]>>(applicant.id, 'GET /velko/userAnswerer/my');
  expect(data).toMatchObject([
    { ...LABELS.chemistry, state: '1', level: 0, goodjobs: 0 },
    { ...LABELS.history, state: '0', level: 0, goodjobs: 0 },
  ]);
});

it('keeps a certified identity as it is when its label is added again', async () => {
  const before = answerers.all();
  expect((await call(teacher.id, 'POST /velko/userAnswerer', LABELS.maths)).code).toBe(200);
  expect(answerers.all()).toEqual(before);
});

describe('refuses, and changes nothing', () => {
  const certified = () => answererOf(teacher.id, LABELS.maths.labelCode)!.id;
  const own = () => identity().id;

  it.each<[string, string, string, () => object]>([
    ['pictures for another’s identity', teacher.id, 'updateCert', () => ({ ids: own(), url: pictures(2) })],
    ['another’s application', teacher.id, 'reqAudit', () => ({ ids: own(), free: 'n' })],
    ['another’s charity flag', teacher.id, 'agreeFree', () => ({ id: own(), free: 'y' })],
    ['another’s removal', teacher.id, 'delete', () => ({ labelCode, id: own(), userId: applicant.id })],
    [
      'a list with one foreign identity',
      applicant.id,
      'reqAudit',
      () => ({ ids: `${own()},${certified()}`, free: 'n' }),
    ],
    ['a sixth picture', applicant.id, 'updateCert', () => ({ ids: own(), url: pictures(6) })],
    ['a picture that is a script', applicant.id, 'updateCert', () => ({ ids: own(), url: 'javascript:alert(1)' })],
    ['a long introduction', applicant.id, 'reqAudit', () => ({ ids: own(), auditMind: '长'.repeat(301), free: 'n' })],
    ['new proof after the review', teacher.id, 'updateCert', () => ({ ids: certified(), url: '' })],
  ])('%s', async (_, userId, operation, body) => {
    await act(applicant.id, 'updateCert', { ids: own(), url: pictures(1) });
    const before = answerers.all();
    expect((await act(userId, operation, body())).code).toBe(500);
    expect(answerers.all()).toEqual(before);
  });

  it('an application without proof', async () => {
    expect((await act(applicant.id, 'reqAudit', { ids: own(), free: 'n' })).code).toBe(500);
    expect(identity().state).toBe('0');
  });
});

it('does not approve an application whose proof was taken away', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  await apply();
  await act(applicant.id, 'updateCert', { ids: identity().id, url: '' });
  pass(settings.reviewSeconds * SECOND);
  expect(identity().state).toBe('-1');
});

it('shows an application to nobody but the applicant', async () => {
  const lookUp = async (userId: string) => (await act(userId, 'loadInfo', { userId: applicant.id, labelCode }))['data'];
  expect([await lookUp(pupil.id), await lookUp(applicant.id)]).toMatchObject([null, { state: '0' }]);
  expect(await call(pupil.id, 'GET /velko/userAnswerer/search', { labelCode, state: '0' })).toMatchObject({ total: 0 });
});

it.each([
  [{ level: 'null', free: '', cityCode: 'undefined' }, [teacher, secondTeacher, thirdTeacher]],
  [{ level: 2 }, [secondTeacher]],
  [{ free: '1' }, [teacher, thirdTeacher]],
  [{ cityCode: '3302' }, [thirdTeacher]],
  [{ userId: teacher.id }, [teacher]],
])('searches the maths teachers by %o', async (filters, expected) => {
  const query = { labelCode: LABELS.maths.labelCode, ...filters };
  const { rows } = await call<Page<UserAnswerer>>(pupil.id, 'GET /velko/userAnswerer/search', query);
  expect(rows.map(({ userName }) => userName)).toEqual(expected.map(({ name }) => name));
});
