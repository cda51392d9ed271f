import { describe, expect, it, onTestFinished, vi } from 'vitest';
import type { UserAnswerer } from '@/records/answerer';
import type { LabelInfo } from '@/records/labels';
import { PicturePicker } from '@/shared/picture-picker';
import { silence } from '../../../../../testing/app-test-bed';
import { withScriptedServer } from '../../../../../testing/scripted-server';
import { Qualifications } from './qualifications';

const CERT = '/velko/userAnswerer/updateCert';
const AUDIT = '/velko/userAnswerer/reqAudit';
const FREE = '/velko/userAnswerer/agreeFree';

const fresh = (certUrl: string): Partial<UserAnswerer> => ({ state: '0', certUrl });
const certified = (certUrl: string): Partial<UserAnswerer> => ({ state: '2', certUrl });

/** These identities, with the ids "1", "2" and so on, all selected. An upload yields the picture "D". */
async function setUp(...identities: Partial<UserAnswerer>[]) {
  const pick = vi.spyOn(PicturePicker.prototype, 'pick').mockImplementation(async (_, take) => void take({ url: 'D' }));
  onTestFinished(() => pick.mockRestore());
  const { subject: mine, ...server } = withScriptedServer(() => new Qualifications());
  void mine.reload();
  const rows = identities.map((identity, index) => ({ id: `${index + 1}`, sceneCode: '11', free: 'n', ...identity }));
  await server.agree('/velko/userAnswerer/my', rows);
  mine.selectAll(mine.mySubSceneList()[0]);
  const upload = () => void mine.uploadImg(document.createElement('input'));
  const states = () => mine.held.rows().map(({ state }) => state);
  return { mine, pick, upload, states, ...server };
}

describe('proof pictures', () => {
  it.each([
    {
      identities: [fresh('A,B'), fresh('B,C')],
      saved: [
        { ids: '1', url: 'A,B,D' },
        { ids: '2', url: 'B,C,D' },
      ],
    },
    { identities: [certified('A,B'), fresh('B,C,E,F')], saved: [{ ids: '2', url: 'B,C,E,F,D' }] },
  ])('shows the common ones, and adds an upload to each uncertified identity (%#)', async ({ identities, saved }) => {
    const { mine, upload, agree } = await setUp(...identities);
    expect(mine.picList()).toEqual(['B']);
    upload();
    expect(await agree(CERT)).toEqual(saved);
    expect(mine.picList()).toEqual(['B', 'D']);
  });

  it.each([
    ['最多只能上传5张证明图片', [fresh('A,B,C,E,F'), fresh('')]],
    ['已认证的项目不能修改证明资料', [certified('A')]],
  ])('says %s before anything is uploaded', async (message, identities) => {
    const { upload, pick, utils } = await setUp(...identities);
    upload();
    expect(utils.showAlert).toHaveBeenCalledWith('提示', message);
    expect(pick).not.toHaveBeenCalled();
  });

  it('takes back a picture that the server does not store', async () => {
    const { mine, upload, refuse } = await setUp(fresh(''));
    upload();
    await refuse(CERT);
    expect([mine.picList(), mine.canReq()]).toEqual([[], false]);
  });

  it('leaves a picture to another try after silence, until the server has answered, and stores it once', async () => {
    const { pick, upload, agree, reply } = await setUp(fresh('A'));
    upload();
    await agree(CERT);
    const [, tryAgain] = pick.mock.lastCall!;
    for (const [answer, isOver] of [
      [silence(), false],
      [{ code: 500, msg: '不行' }, true],
    ] as const) {
      const outcome = tryAgain({ url: 'D' });
      expect(await reply(CERT, answer)).toEqual([{ ids: '1', url: 'A,D' }]);
      expect(await outcome).toBe(isOver);
    }
  });

  it('brings back a picture whose removal is refused, also while the next removal waits', async () => {
    const { mine, agree, refuse } = await setUp(fresh('A,B'));
    void mine.removePic('A');
    void mine.removePic('B');
    await refuse(CERT);
    expect(await agree(CERT)).toEqual([{ ids: '1', url: 'A' }]);
    void mine.removePic('A');
    expect(await agree(CERT)).toEqual([{ ids: '1', url: '' }]);
  });
});

describe('a tap on a label of the catalogue', () => {
  const DELETE = '/velko/userAnswerer/delete';
  const place = { sceneCode: '11', sceneName: '初中', labelCode: '101', labelName: '数学' };

  it.each([
    { state: '0', questions: 0, isGone: true },
    { state: '2', questions: 1, isGone: false },
  ] as const)('gives back one in state $state after $questions questions', async ({ state, questions, isGone }) => {
    const { mine, take, utils } = await setUp({ ...place, state });
    const confirm = vi.fn(async () => false);
    Object.assign(utils, { confirm });
    void mine.toggleLabel({ id: '101', name: '数学' } as LabelInfo, { ...place, state: '0' });
    expect([(await take(DELETE)).length > 0, confirm.mock.calls.length]).toEqual([isGone, questions]);
  });
});

describe('the application', () => {
  it('takes the uncertified identities with proof, and puts them in review only when the server agrees', async () => {
    const { mine, states, agree, refuse } = await setUp(fresh('A'), fresh(''), certified('A'), {
      state: '-1',
      certUrl: 'B',
    });
    mine.auditMind.set('字'.repeat(300));
    void mine.reqAudit();
    await refuse(AUDIT);
    expect(states()).toEqual(['0', '0', '2', '-1']);
    void mine.reqAudit();
    void mine.reqAudit();
    expect(await agree(AUDIT)).toEqual([{ ids: '1,4', auditMind: mine.auditMind(), free: 'n' }]);
    expect(states()).toEqual(['1', '0', '2', '1']);
  });

  it('is not sent with an introduction of 301 characters', async () => {
    const { mine, states, take, utils } = await setUp(fresh('A'));
    mine.auditMind.set('字'.repeat(301));
    await mine.reqAudit();
    expect(utils.showAlert).toHaveBeenCalledWith('提示', '自我介绍请控制在300字内');
    expect([await take(AUDIT), states()]).toEqual([[], ['0']]);
  });
});

it('thanks for charity only when it is switched on, and keeps the heart when the server refuses', async () => {
  const { mine, agree, refuse, utils } = await setUp(fresh(''));
  void mine.agreeFree();
  await agree(FREE);
  void mine.agreeFree();
  await refuse(FREE, '不行');
  expect(mine.isFree()).toBe(true);
  void mine.agreeFree();
  expect(await agree(FREE)).toEqual([{ free: 'n' }]);
  expect(utils.showToast.mock.calls.flat()).toEqual(['感谢您提供免费公益答疑', '不行']);
});

it('shows the introduction of a tapped label, until the user has typed one', async () => {
  const { mine } = await setUp({ auditMind: '旧的' }, {});
  const [first, second] = mine.held.rows();
  mine.selectMyLabel(first);
  expect(mine.auditMind()).toBe('旧的');
  mine.selectMyLabel(second);
  expect(mine.auditMind()).toBe('');

  mine.auditMind.set('刚写的');
  for (const identity of [first, second]) mine.selectMyLabel(identity);
  expect(mine.auditMind()).toBe('刚写的');
});
