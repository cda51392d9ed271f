import { Injector, runInInjectionContext } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { describe, expect, it, vi } from 'vitest';
import type { SolveMessage } from '@/records/push-messages';
import { GlobalData } from '@/services/core/global-data';
import { PageLinks } from '@/services/core/page-link';
import { LastSteps } from '@/shared/last-steps';
import { withScriptedServer } from '../../../../testing/scripted-server';
import { AnswererQuestions } from './answerer-questions';
import { QuestionList } from './question-list';

const [LABELS, SIGNINGS, BINDINGS] = [
  '/velko/userAnswerer/my',
  '/velko/memberAnswerer/listAskers',
  '/velko/binding/withMe',
];
const PAGE = '/velko/questions/answerer';
const CLOSED = { type: 'solve', code: '5', tid: '1', uid: 'a' } satisfies SolveMessage;

const identity = (labelCode: string, labelName: string) => ({ labelCode, labelName });
const signing = (id: string, userId: string, labelCode: string) => ({ id, userId, labelCode, state: 'OK' });

/** An answerer on 英语 in two scenes and on 数学, whose bound users can't be read and whose asker "a" is online. */
async function setUp() {
  const modal = vi.fn();
  const server = withScriptedServer(
    () => new AnswererQuestions(),
    [{ provide: PageLinks, useValue: { modal, address: String } }],
  );
  const load = async (...signings: object[]) => {
    void server.subject.load();
    await server.refuse(BINDINGS);
    await server.agree(SIGNINGS, signings);
    await server.agree('/velko/user/whoOnline', [{ id: 'a' }]);
    await server.agree(LABELS, [identity('103', '英语'), identity('101', '数学'), identity('204', '英语')]);
  };
  await load(signing('1', 'a', '103'), signing('2', 'b', '204'), signing('3', 'a', '101'));
  /** The label and the asker of each page that was asked for since the last look. */
  const asked = async () =>
    (await server.take(PAGE)).map(({ request }) => [
      request.params.get('labelName'),
      request.params.get('askerId') || '',
    ]);
  return { ...server, load, modal, asked, people: server.subject.people };
}

type Setup = Awaited<ReturnType<typeof setUp>>;

describe('AnswererQuestions', () => {
  it('shows the askers of all scenes of a label, with their online marks, though another list has failed', async () => {
    const { people } = await setUp();
    expect(people.all().map((person) => [person.userId, people.isOnline(person)])).toEqual([
      ['a', true],
      ['b', false],
    ]);
  });

  it('narrows the list to a person once, and after another label rings nobody', async () => {
    const { subject, people, asked, modal } = await setUp();
    subject.selectPerson(people.all()[0]);
    subject.selectPerson(people.all()[0]);
    expect([people.offersCall(), people.call()]).toEqual([true, true]);
    expect(modal.mock.calls[0][1]).toMatchObject({ userId: 'a', kinds: 'help' });

    subject.selectLabel('数学');
    subject.selectLabel('英语');
    expect([people.offersCall(), people.call()]).toEqual([false, false]);
    expect(await asked()).toEqual([
      ['英语', ''],
      ['英语', 'a'],
      ['数学', ''],
      ['英语', ''],
    ]);
  });

  it.each([
    [{ queue: true }, '103,204'],
    [{ L英语: true }, '103,204'],
    [{ L数学: true }, undefined],
    [{ queue: false }, undefined],
  ])('calls a person marked %o about %s', async (marks, labelCode) => {
    const { subject, people, load, modal } = await setUp();
    await load({ ...signing('1', 'a', '103'), ...marks });
    subject.selectPerson(people.all()[0]);
    people.call();
    expect(modal.mock.calls[0][1]).toMatchObject({ userId: 'a', labelCode });
  });

  it('stays narrowed to a person through a reload, unless their signing has ended', async () => {
    const { subject, people, asked, load } = await setUp();
    subject.selectPerson(people.all()[0]);
    await asked();
    await load(signing('1', 'a', '103'));
    expect([people.chosen()?.userId, await asked()]).toEqual(['a', [['英语', 'a']]]);
    await load(signing('2', 'b', '204'));
    expect([people.chosen(), (await asked()).at(-1)]).toEqual([undefined, ['英语', '']]);
  });

  it.each([
    ['101', ['数学', '']],
    ['204', ['英语', '']],
    ['999', ['英语', 'a']],
  ])('goes once to the label %s of a task that he has accepted: %o', async (labelCode, shown) => {
    const { subject, people, asked, load } = await setUp();
    subject.selectPerson(people.all()[0]);
    TestBed.inject(LastSteps).note('answerer', labelCode);
    await load(signing('1', 'a', '103'));
    expect((await asked()).at(-1)).toEqual(shown);
    // The hall starts from there.
    expect(localStorage.getItem('currentLabelName')).toBe('英语');
    subject.selectLabel('英语');
    await load(signing('1', 'a', '103'));
    expect(subject.labels.name()).toBe('英语');
  });

  it.each([
    ['he taps a label before they have come', ({ subject }: Setup) => subject.selectLabel('英语')],
    ['somebody else logs in', () => TestBed.inject(GlobalData).updateUserProfile({ userId: 'next' })],
  ])('lets labels that come lead nowhere when %s', async (_, happen) => {
    const app = await setUp();
    TestBed.inject(LastSteps).note('answerer', '101');
    happen(app);
    await app.load(signing('1', 'a', '103'));
    expect(app.subject.labels.name()).toBe('英语');
  });

  it('reloads under label and person when a question is closed, also after an older list has gone', async () => {
    const { subject, people, asked } = await setUp();
    const olderPage = Injector.create({ providers: [], parent: TestBed.inject(Injector) });
    runInInjectionContext(olderPage, () => new QuestionList('answerer'));
    subject.list.listen();
    olderPage.destroy();
    subject.selectPerson(people.all()[1]);
    await asked();

    for (const code of ['4', '5'] as const)
      TestBed.inject(GlobalData).invokingEvent('EVNET_SOLVE', { ...CLOSED, code });
    expect(await asked()).toEqual([['英语', 'b']]);
  });
});
