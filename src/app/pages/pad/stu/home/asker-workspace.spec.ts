import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { SolvePushes } from '@/services/push/solve-pushes';
import { DispatchFollower, type Ending } from '@/shared/asking/dispatch-follower';
import { withScriptedServer } from '../../../../../testing/scripted-server';
import { AskerWorkspace } from './asker-workspace';

const [MATHS, ENGLISH] = ['11', '12'].map((labelCode) => ({ labelCode, labelName: labelCode, free: 'Y' }));
const SIGNINGS = ['awake', 'asleep'].map((id) => ({ id, answererUserId: id, labelCode: '11', state: 'OK' }));
/** A first lesson tells her the real id of an answerer whom she has signed. */
const KNOWN = { ...SIGNINGS[0], answererUserId: '13800000011' };

async function open() {
  const endings = new Subject<Ending>();
  const app = withScriptedServer(() => {
    Object.assign(TestBed.inject(DispatchFollower), { ended: endings });
    return new AskerWorkspace();
  });
  const workspace = app.subject;
  const load = async (labels: object[], signings: object[]) => {
    workspace.load();
    await app.agree('/velko/userAsker/my', labels);
    await app.agree('/velko/memberAnswerer/listAnswerers', signings);
    TestBed.tick();
  };
  await load([MATHS, ENGLISH], SIGNINGS);
  await app.agree('/velko/user/whoOnline', [{ id: 'awake' }]);
  const choose = (id: string) => workspace.selectPerson(workspace.people.all().find(({ userId }) => userId === id)!);
  return { ...app, workspace, load, choose, endings };
}

it.each([
  ['awake', ['awake']],
  ['asleep', []],
])('offers a question to the chosen answerer %s: %o', async (id, offerTo) => {
  const { workspace, choose } = await open();
  const ask = vi.spyOn(workspace.asking, 'ask').mockResolvedValue({ id: '7', kinds: '0', title: '', labelCode: '11' });
  choose(id);
  await workspace.ask({ url: '' });
  expect(ask.mock.calls[0][0].offerTo).toEqual(offerTo);
  expect(workspace.list.rows()).toMatchObject([{ id: '7', state: '0' }]);
  expect(workspace.pane.holds('7')).toBe(true);
});

it('needs no alert to say that nobody takes a question from another device', async () => {
  const { utils } = await open();
  await TestBed.inject(SolvePushes).onSolveProc({ type: 'solve', code: '4', tid: '9', uid: 'me', time: 0 });
  expect(utils.showAlert).not.toHaveBeenCalled();
});

it('has all that failed with the labels read again by their retry', async () => {
  const { subject: workspace, agree, refuse } = withScriptedServer(() => new AskerWorkspace());
  workspace.load();
  await refuse('/velko/');
  workspace.labelRead.reload();
  await agree('/velko/userAsker/my', [MATHS]);
  await agree('/velko/memberAnswerer/listAnswerers', SIGNINGS);
  await agree('/velko/member/my', []);
  await agree('/velko/finance/loadUserBalance', { tryCount: 3 });
  expect([workspace.people.all().length, workspace.asking.wallet.value()?.tryCount]).toEqual([2, 3]);
});

it.each([
  ['nothing has changed', [MATHS, ENGLISH], SIGNINGS, { labelCode: '11', partnerId: 'awake' }],
  ['she knows him by now', [MATHS, ENGLISH], [KNOWN], { labelCode: '11', partnerId: 'awake' }],
  ['the signing has ended', [MATHS, ENGLISH], [], { labelCode: '11' }],
  ['the label was dropped', [ENGLISH], SIGNINGS, { labelCode: '12' }],
  ['all labels were dropped', [], SIGNINGS, {}],
])('narrows the list after a reload only by what is still shown, when %s', async (_, labels, signings, filter) => {
  const { workspace, choose, load } = await open();
  choose('awake');
  await load(labels, signings);
  expect(workspace.list.filter()).toEqual(filter);
});

it('takes a cancelled question off the list until another label is chosen, and leaves its chat where it is', async () => {
  const { workspace, take, endings } = await open();
  const { list, pane } = workspace;
  const answer = async (state: string) => {
    const rows = [{ id: '7', state }, { id: '8' }];
    (await take('/velko/questions/asker')).at(-1)!.flush({ code: 200, rows, total: 2 });
    return list.rows().map(({ id }) => id);
  };
  expect(await answer('0')).toEqual(['7', '8']);
  endings.next({ id: '7', outcome: 'cancelled' });
  expect(list.rows().map(({ id }) => id)).toEqual(['8']);
  workspace.load();
  expect([await answer('-2'), pane.holds('7')]).toEqual([['8'], true]);
  workspace.selectLabel('12');
  expect(await answer('-2')).toEqual(['7', '8']);
});
