import { inject } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { describe, expect, it, vi } from 'vitest';
import type { QuestionQueueItem } from '@/records/question';
import { AnswererService } from '@/services/api/answerer.service';
import { GlobalData } from '@/services/core/global-data';
import { PageLinks } from '@/services/core/page-link';
import { ALL_LABELS } from '@/shared/label-choice';
import { silence } from '../../../../testing/app-test-bed';
import { withScriptedServer } from '../../../../testing/scripted-server';
import { TaskList } from './task-list';

const MY = '/velko/userAnswerer/my';
const FIND = '/velko/questionsQueue/find';
const GRAB = '/velko/questionsQueue/grab';
const IDENTITIES = [
  { labelCode: '1', labelName: '数学', state: '2' },
  { labelCode: '2', labelName: '英语', state: '-1' },
  { labelCode: '3', labelName: '数学', state: '1' },
];
const TASK = { id: 'row', questionId: 'q', askerId: 'pupil', answererId: '', labelCode: '1' } as QuestionQueueItem;

async function openList({ remembered = '', identities = IDENTITIES } = {}) {
  const [go, onUncertified, confirm] = [vi.fn(), vi.fn(), vi.fn(async () => true)];
  const create = () => new TaskList({ my: inject(AnswererService).my, source: 'loadQueuePage', onUncertified });
  const bed = withScriptedServer(create, [{ provide: PageLinks, useValue: { go } }]);
  Object.assign(bed.utils, { confirm });
  TestBed.inject(GlobalData).updateUserProfile({ userId: 'me' });
  if (remembered) localStorage.setItem('currentLabelName', remembered);
  void bed.subject.loadLabelList();
  await bed.agree(MY, identities);
  const askedCodes = async () =>
    (await bed.take(FIND)).map(({ request }) =>
      new URL(request.urlWithParams, location.href).searchParams.get('labelCode'),
    );
  return { ...bed, list: bed.subject, go, onUncertified, confirm, askedCodes };
}

describe('the task list', () => {
  it.each([
    ['', '1,3'],
    ['英语', '2'],
    ['suggest', '1,3'],
  ])('with "%s" remembered, starts on the codes %s', async (remembered, codes) => {
    const { list, askedCodes } = await openList({ remembered });
    expect(list.labels.chips().map(({ text }) => text)).toEqual(['全部', '数学', '英语']);
    expect(await askedCodes()).toEqual([codes]);
  });

  it('asks for every code under "全部", certified or not, and remembers only real labels', async () => {
    const { list, askedCodes } = await openList();
    list.selectLabel('英语');
    list.selectLabel(ALL_LABELS);
    expect(await askedCodes()).toEqual(['1,3', '2', '1,2,3']);
    expect(localStorage.getItem('currentLabelName')).toBe('英语');
  });

  it.each([
    ['stays', IDENTITIES, ALL_LABELS, '1,2,3', ['1', '2']],
    ['gives way once its labels are gone', [], undefined, '', []],
  ])(
    'a choice that another strip has not made %s through a change elsewhere',
    async (_, identities, name, codes, ids) => {
      const { list, agree, take } = await openList();
      list.selectLabel(ALL_LABELS);
      const rows = ['1', '2'].map((questionId) => ({ ...TASK, questionId }));
      (await take(FIND)).at(-1)!.flush({ code: 200, rows, total: 2 });
      localStorage.setItem('currentLabelName', '英语');
      void list.loadLabelList();
      await agree(MY, identities);
      const codesAsked = (await take(FIND)).map(({ request }) => request.params.get('labelCode'));
      expect([list.labels.name(), codesAsked.join(), list.rows().map(({ questionId }) => questionId)]).toEqual([
        name,
        codes,
        ids,
      ]);
    },
  );

  it('asks for no tasks without labels', async () => {
    const { list, askedCodes } = await openList({ identities: [] });
    expect([list.labels.chips(), await askedCodes()]).toEqual([[], []]);
  });

  it('does not offer the own task, nor one whose very label is not certified', async () => {
    const { list, utils, agree, onUncertified, confirm } = await openList();
    await list.gradConfirm({ ...TASK, askerId: 'me' });
    expect(utils.showToast).toHaveBeenCalledWith('自已发布的订单哦');
    for (const labelCode of ['2', '3', '4']) {
      void list.gradConfirm({ ...TASK, labelCode });
      await agree(MY, IDENTITIES);
    }
    expect(onUncertified).toHaveBeenCalledTimes(3);
    expect(confirm).not.toHaveBeenCalled();
  });

  it.each([
    ['offers a task on a label that was certified since', { code: 200, data: [{ ...IDENTITIES[1], state: '2' }] }, 1],
    ['sends nobody to his labels who may be certified by now', silence('超时'), 0],
  ])('%s', async (_, answer, offers) => {
    const { list, reply, onUncertified, confirm } = await openList();
    for (let tap = 0; tap < 2; tap++) void list.gradConfirm({ ...TASK, labelCode: '2' });
    expect(await reply(MY, answer)).toHaveLength(1);
    expect([confirm.mock.calls.length, onUncertified.mock.calls.length]).toEqual([offers, 0]);
  });

  it('grabs once for a double tap, and opens the grabbed row again without asking', async () => {
    const { list, take, agree, confirm, go } = await openList();
    (await take(FIND))[0].flush({ code: 200, rows: [TASK], total: 1 });
    void list.gradConfirm(TASK);
    void list.gradConfirm(TASK);
    expect(await agree(GRAB)).toEqual([{ id: 'row' }]);
    await list.gradConfirm(list.rows()[0]);
    expect(confirm).toHaveBeenCalledOnce();
    expect(go.mock.calls.map(([, query]) => query)).toEqual([{ key: 'q' }, { key: 'q' }]);
  });

  it('reads the hall again when somebody else was faster, and keeps the reader’s place meanwhile', async () => {
    const { list, take, refuse, agree } = await openList();
    const rows = [TASK, { ...TASK, questionId: 'other' }];
    (await take(FIND))[0].flush({ code: 200, rows, total: 2 });
    void list.gradConfirm(TASK);
    await refuse(GRAB);
    await agree('/velko/questions/q', { answererId: 'another', state: '1' });
    const [read] = await take(FIND);
    expect(list.rows()).toHaveLength(2);
    read.flush({ code: 200, rows: rows.slice(1), total: 1 });
    expect(list.rows()).toEqual(rows.slice(1));
  });

  it.each([
    ['me', '1', 1, []],
    ['another', '1', 0, [['超时']]],
    ['me', '3', 0, [['超时']]],
  ])(
    'after a grab without an answer, opens a task of %s in state %s %i times',
    async (answererId, state, count, toasts) => {
      const { list, agree, reply, go, utils } = await openList();
      void list.gradConfirm(TASK);
      await reply(GRAB, silence('超时'));
      await agree('/velko/questions/q', { answererId, state });
      expect([go.mock.calls.length, utils.showToast.mock.calls]).toEqual([count, toasts]);
    },
  );
});
