import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { Data, Page } from '@/records/api-response';
import type { DravelonContractInfo as Contract, DravelonRosterInfo as Entry } from '@/records/dravelon';
import type { FinanceOrder } from '@/records/finance';
import { openAccount } from '../data/accounts';
import { answerers, newAnswerer } from '../data/identities';
import { nameFor } from '../data/names';
import { contracts } from '../data/pairing/contracts';
import { entries, statements } from '../data/pairing/entries';
import { bar } from '../data/questions/testing';
import { meetDeadlines } from '../frame/deadlines';
import { settings } from '../frame/settings';
import { SECOND } from '../frame/time';
import { connectDevice } from '../push/testing';
import { signal } from '../rooms/testing';
import { LABELS } from '../seeds/catalogue';
import { GOODS } from '../seeds/goods-table';
import { PAIR, PROJECTS, ROSTER } from '../seeds/pairing/pairing-table';
import { PEOPLE } from '../seeds/people';
import { call, setUsableFen, UPLOADED, smsCodeFor, usableFen, useSeededServer } from '../testing';

useSeededServer();
beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'] });
  openAccount(citizen, { name: '城里娃', kinds: 'STU' });
});

const [child, citizen, stranger] = [PEOPLE.blankPupil.id, '13900001000', PEOPLE.blankTeacher.id];
const CONTACT = { contactName: '王大山', contactTel: '13812345678', address: '云南省大理州云龙县诺邓镇山前村12号' };
const FORM = { ...CONTACT, kinds: '1', netType: '4G', pics: UPLOADED, video: '' };

const data = async <T>(...request: Parameters<typeof call>) => (await call<Data<T>>(...request)).data;
const submit = (changes = {}) => call(child, 'POST /velko/dravelonRoster/apply', { ...FORM, ...changes });
const entry = (userId: string, id: string) => data<Entry>(userId, `GET /velko/dravelonRoster/${id}`);
const roster = async (query: object, userId: string = citizen) =>
  (await call<Page<Entry>>(userId, 'GET /velko/dravelonRoster/list', { pageSize: 50, ...query })).rows;
const apply = (userId: string, body: object) => call(userId, 'POST /velko/dravelonContract/apply', body);
const mine = (userId: string) => data<Contract[]>(userId, 'POST /velko/dravelonContract/my');
const contract = (userId: string, id: string) => data<Contract>(userId, `GET /velko/dravelonContract/${id}`);
const ofProject = async (projectId: string) =>
  (await call<Page<Contract>>(stranger, 'GET /velko/dravelonContract/search', { projectId })).rows;
const write = (userId: string, body: object) => call(userId, 'POST /velko/dravelonContract/updateMate', body);
const order = (userId: string, id: string) =>
  call<Data<FinanceOrder>>(userId, 'POST /velko/dravelonContract/generateOrder', { id });
const pay = (orderId: string) => call(citizen, 'POST /velko/finance/balancePay', { orderId });
const cancel = (userId: string, id: string) => call(userId, 'POST /velko/dravelonContract/cancel', { id });
const logOff = (userId: string) => call(userId, 'POST /velko/user/logoff');

function endReview(): void {
  vi.advanceTimersByTime(settings.reviewSeconds * SECOND);
  meetDeadlines();
}

/** Puts the child on the roster, and answers the id by which others know it. */
async function enlist(changes = {}): Promise<string> {
  await submit(changes);
  endReview();
  return (await roster({ name: PEOPLE.blankPupil.name }))[0].id;
}

/** Answers the id of the citizen's signed contract. */
async function sign(application: object): Promise<string> {
  await apply(citizen, application);
  endReview();
  setUsableFen(citizen, 300_00);
  return (await mine(citizen))[0].id;
}

describe('the roster', () => {
  it.each([
    [{ contactName: ' ' }, '请填写正确的联系人姓名'],
    [{ address: '' }, '请填写正确的联系地址'],
    [{ address: '村'.repeat(101) }, '联系地址最长100中文,请检查'],
    [{ contactTel: '12345' }, '请填写正确的联系人手机'],
    [{ netType: '' }, '请确认真实网络环境类型'],
    [{ pics: Array(6).fill(UPLOADED).join() }, '最多只能上传5张证明图片'],
    [{ video: 'javascript:alert(1)' }, '文件地址不正确'],
    [{ pics: 'https://example.com/who-looks' }, '文件地址不正确'],
  ])('refuses an application with %o', async (changes, msg) => {
    expect(await submit(changes)).toEqual({ code: 500, msg });
    expect(await entry(child, 'mine')).toBeUndefined();
  });

  it('shows an entry to others only once it is approved, and then keeps it as it is', async () => {
    const listed = () => roster({ name: PEOPLE.blankPupil.name, state: '' });
    await submit({ pics: '', id: citizen, state: '3', signFlag: '2' });
    expect(await entry(child, 'mine')).toMatchObject({ ...CONTACT, id: child, state: '1', signFlag: '0' });
    expect(await listed()).toEqual([]);
    endReview();
    expect([(await entry(child, 'mine')).state, await listed()]).toEqual(['-1', []]);

    await enlist();
    expect((await submit({ address: '别处' })).code).toBe(500);
    expect(await entry(child, child)).toMatchObject({ ...CONTACT, state: '3' });
  });

  it('tells others no more than the masked fields, under a lasting id that is not the number', async () => {
    const id = await enlist();
    const pupil = { id, name: PEOPLE.blankPupil.name, avatar: '', signFlag: '0' };
    expect(id).not.toContain(child);
    expect(await roster({ address: '大理' }, stranger)).toEqual([{ ...pupil, address: '云南省大理州****' }]);
    expect(await entry(citizen, id)).toEqual({
      ...pupil,
      ...{ contactName2: '王**', contactTel2: '138****5678', address2: '云南省大理州****' },
      ...{ kinds: '1', netType: '4G', pics: UPLOADED, video: '', state: '3', updateTime: expect.any(String) },
    });
    expect(await roster({ address: '云龙县' })).toEqual([]);
    expect(await entry(citizen, child)).toBeUndefined();
    expect((await apply(citizen, { countrymanId: child })).code).toBe(500);
    expect((await roster({ address: '大理' }, child))[0].id).toBe(child);
  });

  it('shows at most half of a short address', async () => {
    expect((await entry(citizen, await enlist({ address: '山前村2号' }))).address2).toBe('山前****');
  });

  it('lists the statements about the named entry alone', async () => {
    const about = async (rosterId: string) =>
      (await call<Page<object>>(citizen, 'GET /velko/dravelonCertifier/list', { rosterId })).rows;
    const rows = await roster({});
    const found = await about(rows[0].id);
    expect(found).toHaveLength(3);
    expect(Object.keys(found[0]).sort()).toEqual(['content', 'createTime', 'kinds', 'name', 'pics']);
    for (const id of ['', rows.at(-1)!.id, statements.all()[0].rosterId]) expect(await about(id)).toEqual([]);
  });
});

describe('applying to pair', () => {
  it('gives a pupil to one applicant, never to the pupil, and signs after the review', async () => {
    const countrymanId = await enlist();
    const signFlag = async () => (await entry(stranger, countrymanId)).signFlag;
    expect((await apply(child, { countrymanId })).msg).toBe('不能和自己结对子');
    const answers = await Promise.all([citizen, stranger].map((userId) => apply(userId, { countrymanId })));
    expect(answers.map(({ code }) => code)).toEqual([200, 500]);
    expect(await mine(child)).toMatchObject([{ state: '0', price: 0, projectId: '', citizenName: '城里娃' }]);
    expect(await signFlag()).toBe('1');
    expect(await roster({ address: '大理', signFlag: '0' })).toEqual([]);

    endReview();
    expect(await mine(child)).toMatchObject([{ state: '1', facility: '智能台灯+学习Pad', price: 128, payed: '0' }]);
    expect(await signFlag()).toBe('2');
  });

  it.each<[string, string, () => unknown]>([
    [
      'while another waits for the review',
      '您的上一份结对申请还在核实中',
      async () => {
        const [open] = await roster({ signFlag: '0' });
        expect((await apply(citizen, { countrymanId: open.id })).code).toBe(200);
      },
    ],
    [
      'while the devices for another are unpaid',
      '请先支付上一份结对的设备款，或解除结对',
      async () => sign({ countrymanId: (await roster({ signFlag: '0' }))[0].id }),
    ],
    ['with a black list between the two', '双方在黑名单中，不能结对子', () => bar(child, citizen)],
    ['with who asked for free answering only', '这位同学只申请了公益答疑', () => entries.update(child, { kinds: '2' })],
  ])('is refused %s', async (_, msg, prepare) => {
    const countrymanId = await enlist();
    await prepare();
    expect((await apply(citizen, { countrymanId })).msg).toBe(msg);
  });

  it('gives nobody a second pupil, in a project either, before the devices of the first are paid', async () => {
    const id = await sign({ countrymanId: await enlist() });
    const join = async () => (await apply(citizen, { projectId: PROJECTS.signing.id })).code;
    const unpaid = await join();
    await pay((await order(citizen, id)).data.id);
    expect([unpaid, await join()]).toEqual([500, 200]);
  });

  it('lets the two ring each other once they are signed', async () => {
    const countrymanId = await enlist();
    const ring = async () => (await signal(citizen, countrymanId, 'call')).code;
    const codes = [await ring()];
    await apply(citizen, { countrymanId });
    codes.push(await ring());
    endReview();
    expect([...codes, await ring()]).toEqual([500, 500, 200]);
  });

  it('is the only way for a stranger to ring a pupil of the roster, unless he answers questions himself', async () => {
    const [online, { texts }, goodsId] = [await enlist(), connectDevice(child), GOODS.service.id];
    const { labelCode } = LABELS.maths;
    const ask = () => call(citizen, 'POST /velko/questions/ask', { labelCode, cfg: JSON.stringify({ online }) });
    const added = await call(PEOPLE.teacher.id, 'POST /velko/goods/addStaff', { goodsId, userId: online });
    expect([added.code, (await ask()).code, texts]).toEqual([500, 200, []]);
    answerers.add({ ...newAnswerer(child, labelCode), state: '2', level: 1 });
    await ask();
    expect(texts).toHaveLength(1);
  });

  it('joins the pupil who has waited longest in a project, once', async () => {
    const projectId = PROJECTS.signing.id;
    const waiting = (await ofProject(projectId)).filter(({ citizenId }) => !citizenId);
    await apply(citizen, { projectId });
    expect((await apply(citizen, { projectId })).msg).toBe('您已申请过该项目');
    await apply(stranger, { countrymanId: waiting[2].countrymanId });
    expect([await mine(citizen), await mine(stranger)]).toMatchObject([
      [{ id: waiting[0].id }],
      [{ id: waiting[2].id }],
    ]);
  });

  it('passes over a pupil with a black list between the two', async () => {
    const projectId = PROJECTS.signing.id;
    const [barred, next] = contracts.filter((waiting) => waiting.projectId === projectId && !waiting.citizenId);
    bar(barred.countrymanId, citizen);
    await apply(citizen, { projectId });
    expect(await mine(citizen)).toMatchObject([{ id: next.id }]);
  });

  it('waits unsigned and without an order where no pupil waits', async () => {
    const id = await sign({ projectId: PROJECTS.planned.id });
    expect(await contract(citizen, id)).toMatchObject({ state: '0', countrymanId: '', countrymanName: '' });
    expect((await order(citizen, id)).code).toBe(500);
    await cancel(citizen, id);
    expect(await ofProject(PROJECTS.planned.id)).toEqual([]);
  });

  it('passes over the applicant’s own waiting contract', async () => {
    const pupil = PEOPLE.pupilWithoutMoney.id;
    await cancel(PEOPLE.pupil.id, PAIR.id);
    await apply(pupil, { projectId: PROJECTS.running.id });
    expect(await mine(pupil)).toMatchObject([{ citizenId: '' }, { countrymanId: '' }]);
  });
});

describe('a contract', () => {
  it('opens the partner’s text, but not the number, with the signing, and to nobody else', async () => {
    await apply(citizen, { countrymanId: await enlist() });
    const [{ id }] = await mine(citizen);
    const forged = { id, citizenContent: 'a<b\n她的话', countrymanContent: '他的话', payed: '1', price: 1 };
    for (const userId of [citizen, child]) await write(userId, forged);
    expect(JSON.stringify(await mine(citizen))).not.toMatch(new RegExp(`${child}|他的话`));
    expect(JSON.stringify(await mine(child))).not.toMatch(new RegExp(`${citizen}|她的话`));

    endReview();
    await write(child, { id, citizenContent: null, countrymanContent: '改过的话' });
    expect((await write(stranger, forged)).code).toBe(500);
    const whole = {
      citizenContent: 'a<b\n她的话',
      countrymanContent: '改过的话',
    };
    for (const userId of [citizen, child]) {
      const ids = { citizenId: nameFor(userId, citizen), countrymanId: nameFor(userId, child) };
      expect(await contract(userId, id)).toMatchObject({ ...whole, ...ids, payed: '0', price: 128 });
    }
  });

  it('shows outsiders the pair and its terms only', async () => {
    const sides = ['citizen', 'countryman'].flatMap((side) =>
      ['Id', 'Name', 'Avatar', 'CityName'].map((f) => side + f),
    );
    const fields = ['id', 'projectId', 'state', 'facility', 'price', 'payed', 'tips', ...sides];
    for (const seen of [await contract(stranger, PAIR.id), ...(await ofProject(PROJECTS.running.id))]) {
      expect(Object.keys(seen).sort()).toEqual(fields.toSorted());
      expect(JSON.stringify(seen)).not.toContain('138000000');
    }
  });

  it.each([
    [0, 500],
    [200, 200],
    [201, 500],
  ])('answers a text of %i characters with %i', async (length, code) => {
    expect((await write(PEOPLE.pupil.id, { id: PAIR.id, citizenContent: '好'.repeat(length) })).code).toBe(code);
  });

  it('is paid and cancelled by the citizen alone', async () => {
    const id = await sign({ countrymanId: await enlist() });
    for (const userId of [child, stranger])
      expect([(await order(userId, id)).code, (await cancel(userId, id)).code]).toEqual([500, 500]);
  });

  it('has one order, and cancelling returns its money once and lets the pupil wait again', async () => {
    const id = await sign({ projectId: PROJECTS.signing.id });
    const { data: first } = await order(citizen, id);
    expect((await order(citizen, id)).data).toEqual({ id: first.id, amount: 128 });
    await pay(first.id);
    expect([usableFen(citizen), (await contract(citizen, id)).payed]).toEqual([172_00, '1']);
    expect((await order(citizen, id)).code).toBe(500);

    expect([(await cancel(citizen, id)).code, (await cancel(citizen, id)).code]).toEqual([200, 500]);
    expect([usableFen(citizen), await mine(citizen)]).toEqual([300_00, []]);
    const [name] = ROSTER[0];
    expect((await ofProject(PROJECTS.signing.id)).at(-1)).toMatchObject({ countrymanName: name, citizenId: '' });
    expect(await roster({ name })).toMatchObject([{ signFlag: '0' }]);
  });

  it('takes no money once it is cancelled, not even after pairing anew', async () => {
    const countrymanId = await enlist();
    const id = await sign({ countrymanId });
    const { data: open } = await order(citizen, id);
    await cancel(citizen, id);
    expect(usableFen(citizen)).toBe(300_00);
    await sign({ countrymanId });
    expect(await pay(open.id)).toEqual({ code: 500, msg: '结对不存在或已解除' });
  });

  it('returns nothing for shipped devices, and leaves no text behind', async () => {
    const before = usableFen(PEOPLE.pupil.id);
    await cancel(PEOPLE.pupil.id, PAIR.id);
    expect(usableFen(PEOPLE.pupil.id)).toBe(before);
    expect(await mine(PEOPLE.pupilWithoutMoney.id)).toMatchObject([{ countrymanContent: '', express: '', payed: '0' }]);
    expect(JSON.stringify(contracts.all())).not.toContain('台灯收到了吗');
  });
});

describe('an account that changes', () => {
  it('a citizen can’t leave money behind, and gets it back when the pupil logs off', async () => {
    const countrymanId = await enlist();
    statements.add({ rosterId: child, name: '村委会', kinds: '1', content: '属实', pics: '' });
    await pay((await order(citizen, await sign({ countrymanId }))).data.id);
    setUsableFen(citizen, 0);
    expect((await logOff(citizen)).msg).toContain('请先解除结对');

    expect((await logOff(child)).code).toBe(200);
    expect([usableFen(citizen), await mine(citizen)]).toEqual([128_00, []]);
    expect(await entry(citizen, countrymanId)).toBeUndefined();
    expect(statements.find(({ content }) => content === '属实')).toBeUndefined();
  });

  it('the pupil waits in the project again when the citizen logs off', async () => {
    const before = await ofProject(PROJECTS.signing.id);
    await apply(child, { projectId: PROJECTS.signing.id });
    expect((await logOff(child)).code).toBe(200);
    const after = await ofProject(PROJECTS.signing.id);
    expect([after.length, after.at(-1)?.citizenId]).toEqual([before.length, '']);
  });

  it('entry and pair follow a new mobile number', async () => {
    const [countrymanId, mobile] = [await enlist(), '13900009999'];
    await sign({ countrymanId });
    await call(child, 'POST /velko/user/bindingMobile', { mobile, code: smsCodeFor(mobile) });
    expect((await entry(stranger, countrymanId)).signFlag).toBe('2');
    expect(await mine(mobile)).toMatchObject([{ citizenId: nameFor(mobile, citizen), countrymanId: mobile }]);
  });
});

it('takes no message between two of whom one has blocked the other', async () => {
  const { citizenId, countrymanId } = contracts.get(PAIR.id)!;
  bar(countrymanId, citizenId);
  expect((await write(citizenId, { id: PAIR.id, citizenContent: '你好' })).code).toBe(500);
});
