import { TestBed } from '@angular/core/testing';
import { of } from 'rxjs';
import { describe, expect, it, vi } from 'vitest';
import { PageLinks } from '@/services/core/page-link';
import { NativeService } from '@/services/native/native.service';
import { withScriptedServer } from '../../../testing/scripted-server';
import { DEFAULT_SETTINGS, readSettings } from './ask-cfg';
import { Asking, type AskingOptions } from './asking';
import { DISPATCH_MANNERS } from './dispatch-manner';
import { silence } from '../../../testing/app-test-bed';

const label = (labelCode: string, labelName: string, free = 'N') => ({ labelCode, labelName, sceneCode: '1', free });
const [MATHS, ENGLISH, CHARITY] = [label('11', '数学'), label('12', '英语'), label('13', '数学', 'Y')];
const MEMBERS = [
  { id: 'a', memId: '5', answererNum: 3, answererNum2: 1 },
  { id: 'b', memId: '5', answererNum: 2 },
];
const PRICES = [
  { id: 11, pricePiece: '{"L1":2,"L2":12}', priceTime: '{"L1":1}' },
  { id: 12, pricePiece: '{"L1":3}', priceTime: '{"L1":1.5}' },
];

async function open(options: Partial<AskingOptions> = {}, stored: Record<string, string> = {}) {
  const go = vi.fn();
  const modal = vi.fn();
  const app = withScriptedServer(() => {
    Object.entries(stored).forEach(([key, value]) => localStorage.setItem(key, value));
    return new Asking({ manner: DISPATCH_MANNERS.sheet, ...options });
  }, [{ provide: PageLinks, useValue: { go, modal, prepare: () => undefined, address: String } }]);
  const permissions = vi.spyOn(TestBed.inject(NativeService), 'requestPermissions').mockReturnValue(of({ code: 200 }));
  void app.subject.load();
  await app.agree('/velko/userAsker/my', [MATHS, ENGLISH, CHARITY]);
  const { labels, preferences } = app.subject;
  return {
    ...app,
    go,
    modal,
    permissions,
    labels,
    preferences,
    /** Lets the next question go: the server knows of none that is still searching. */
    passGuard: () => app.refuse('/velko/questions/asker'),
    shown: () => (TestBed.tick(), preferences.askCfg().priceDesc),
    prices: async () => {
      TestBed.tick();
      const wanted = (await app.take('/velko/channel/seekPrice')).filter(({ cancelled }) => !cancelled);
      wanted.forEach((request) => request.flush({ code: 200, data: PRICES }));
    },
    memberships: async () => {
      await app.agree('/velko/member/my', MEMBERS);
      await app.agree('/velko/membership/getMembershipLabels', [{ memId: '5', labelId: 12 }]);
    },
  };
}

describe('the preferences', () => {
  it.each([
    ['{broken', {}],
    ['[1]', {}],
    ['{"kinds":7,"level":9,"channel":{},"pic":null}', {}],
    ['{"level":3,"batch":"1","channel":"C","pic":"common"}', { level: '3', batch: '1', channel: 'C', pic: 'common' }],
    ['{"kinds":"1","batch":"1","pic":"common"}', { kinds: '1' }],
  ])('read %s', (text, settings) => expect(readSettings(text)).toEqual({ ...DEFAULT_SETTINGS, ...settings }));

  it('keep a task per question and with a picture', async () => {
    const { preferences } = await open({}, { currentAskCfg_11: '{"batch":"1","pic":"common"}' });
    preferences.setAskCfgKinds('1');
    preferences.setAskCfgBatch('1');
    preferences.setAskCfgPic('common');
    expect(preferences.askCfg()).toMatchObject({ kinds: '1', batch: '0', pic: 'camera' });
  });

  it('pass on to a label that has none, without the channel', async () => {
    const app = await open({}, { currentLabelCode: 'gone', currentAskCfg_11: '{"level":2,"channel":"C"}' });
    expect(app.preferences.askCfg()).toMatchObject({ level: '2', channel: 'C' });
    app.labels.selectLabel(CHARITY);
    expect(app.shown()).toBe('公益免费');
    expect(JSON.parse(localStorage['currentAskCfg_13'])).toMatchObject({ level: '2', channel: '', price: '0' });
  });
});

it.each([
  ['stays while she has it', [MATHS, ENGLISH], '11'],
  ['gives way to the first when it is gone', [CHARITY, ENGLISH], '13'],
])('the chosen label %s, whatever another screen has chosen since', async (_, identities, code) => {
  const { subject, labels, agree } = await open();
  localStorage.setItem('currentLabelCode', '12');
  void subject.load();
  await agree('/velko/userAsker/my', identities);
  expect(labels.labelCode()).toBe(code);
});

describe('the quote', () => {
  it('is never the stored one, nor that of the label before', async () => {
    const app = await open({}, { currentAskCfg_11: '{"price":9,"priceDesc":"9元/每题"}' });
    expect(app.shown()).toBe('');
    await app.prices();
    expect(app.shown()).toBe('2元/每题');

    app.labels.selectLabel(ENGLISH);
    expect([app.preferences.askCfg().priceDesc, app.shown()]).toEqual(['', '']);
    app.labels.selectLabel(MATHS);
    await app.prices();
    expect(app.shown()).toBe('2元/每题');
  });

  it.each(['', '7'])('is made from fresh prices at each opening, in the channel "%s"', async (channel) => {
    const app = await open({}, { currentAskCfg_11: JSON.stringify({ channel }) });
    const quoteOf = async (L1: number) => {
      TestBed.tick();
      const row = { id: 11, labelCode: '11', pricePiece: JSON.stringify({ L1 }) };
      await app.agree('/velko/channel/seekPrice', [row]);
      return app.shown();
    };
    expect(await quoteOf(6)).toBe('6元/每题');
    void app.subject.load();
    await app.agree('/velko/userAsker/my', [{ ...MATHS }]);
    expect(await quoteOf(7)).toBe('7元/每题');
  });

  it('follows the memberships when they arrive, for single questions in the default channel', async () => {
    const app = await open({}, { currentLabelCode: '12' });
    await app.prices();
    expect(app.shown()).toBe('3元/每题');
    await app.memberships();
    expect(app.shown()).toBe('包月');
    app.preferences.setAskCfgBatch('1');
    expect(app.shown()).toBe('1.5元/每分钟');
    app.preferences.setAskCfgBatch('0');
    app.preferences.setAskCfgChannel('C');
    expect(app.shown()).toBe('');
  });
});

describe('a stored channel', () => {
  const openInChannel = () => open({}, { currentAskCfg_11: '{"channel":"7"}' });
  type App = Awaited<ReturnType<typeof open>>;
  const answerPrice = (app: App, L1: number) => {
    TestBed.tick();
    return app.agree('/velko/channel/seekPrice', [{ labelCode: '11', pricePiece: JSON.stringify({ L1 }) }]);
  };

  it.each([
    ['stays while it is among the chips', { code: 200, rows: [{ channelCode: '7' }] }, '7'],
    ['gives way to the default channel when it is not', { code: 200, rows: [{ channelCode: '8' }] }, ''],
    ['stays when the chips could not be loaded', { code: 500, msg: '不行' }, '7'],
  ])('%s', async (_, answer, channel) => {
    const app = await openInChannel();
    (await app.take('/velko/channelAsker/search'))[0].flush(answer);
    await app.prices();
    expect(app.preferences.askCfg().channel).toBe(channel);
  });

  const answerPayer = async (app: App, answer: object) => {
    await app.reply('/velko/channelAsker/search', { code: 200, rows: [{ channelCode: '7' }] });
    await app.reply('/velko/channel/searchWithIds', answer);
    return app.subject.payerNote();
  };
  const paidBy = (payType: string) => ({ code: 200, data: [{ id: '7', payType }] });
  const CHANNEL_PAYS = '由频道余额支付，不扣您的钱';

  it.each([
    ['that pays', paidBy('1'), CHANNEL_PAYS, true, 0],
    ['whose askers pay', paidBy('0'), '', false, 6],
    ['that can’t be read', { code: 500, msg: '不行' }, '', true, 6],
  ])(
    '%s decides what somebody with only a free try reads, may do and agrees to',
    async (_, payer, note, may, price) => {
      const app = await openInChannel();
      await answerPrice(app, 6);
      await app.agree('/velko/finance/loadUserBalance', { usable: 0, tryCount: 1 });
      expect([await answerPayer(app, payer), await app.subject.mayAsk()]).toEqual([note, may]);
      expect(app.go).toHaveBeenCalledTimes(may ? 0 : 1);
      void app.subject.ask({ imgUrl: 'pic' });
      await app.passGuard();
      expect(await app.refuse('/velko/questions/ask')).toMatchObject([{ agreedPrice: price }]);
    },
  );

  it('says at each opening who pays by now', async () => {
    const app = await openInChannel();
    expect(await answerPayer(app, paidBy('1'))).toBe(CHANNEL_PAYS);
    void app.subject.load();
    await app.agree('/velko/userAsker/my', [MATHS]);
    expect(await answerPayer(app, paidBy('0'))).toBe('');
  });
});

it('tells namesakes apart and adds up the signings of a plan', async () => {
  const app = await open();
  await app.memberships();
  expect(app.labels.labelList()).toMatchObject([
    { isSameName: true, buyed: false, signingsLeft: 0 },
    { isSameName: false, buyed: true, memId: '5', memberId: 'b', signingsLeft: 4 },
    { isSameName: true, buyed: false },
  ]);
});

describe('asking', () => {
  it.each([
    ['too little', MATHS, { usable: 11.99 }, {}, '余额不足12元,请充值!'],
    ['too little, with a text of its own', MATHS, { usable: 0 }, { depositTips: '请充值' }, '请充值'],
    ['just enough', MATHS, { usable: 12 }, {}, undefined],
    ['a free try', MATHS, { usable: 0, tryCount: 1 }, {}, undefined],
    ['a charity label', CHARITY, { usable: -1 }, {}, undefined],
    ['no wallet yet', MATHS, undefined, {}, undefined],
  ])('tests the money: %s', async (_, chosen, wallet, options, tips) => {
    const app = await open(options, { currentLabelCode: chosen.labelCode, currentAskCfg_11: '{"level":"2"}' });
    await app.prices();
    if (wallet) await app.agree('/velko/finance/loadUserBalance', wallet);
    expect(await app.subject.mayAsk()).toBe(!tips);
    expect(app.go.mock.calls.map(([, query]) => query)).toEqual(tips ? [{ tips }] : []);
  });

  it.each([
    ['by the question', MATHS, 2, '0', '免费提问还剩2次，本次不扣费'],
    ['by the minute', MATHS, 2, '1', ''],
    ['on a charity label', CHARITY, 2, '0', ''],
    ['without any left', MATHS, 0, '0', ''],
  ])('promises a free try only where one pays: %s', async (_, { labelCode }, tryCount, batch, note) => {
    const app = await open({}, { currentLabelCode: labelCode, currentAskCfg_11: JSON.stringify({ batch }) });
    await app.agree('/velko/finance/loadUserBalance', { usable: 0, tryCount });
    expect(app.subject.payerNote()).toBe(note);
  });

  it('stops without camera and microphone', async () => {
    const app = await open();
    app.permissions.mockReturnValue(of({ code: -1 }));
    expect(await app.subject.mayAsk()).toBe(false);
  });

  it('sends a live question with its membership, and without a picture only where that is allowed', async () => {
    const app = await open({ needsNoPicture: true }, { currentLabelCode: '12' });
    await app.memberships();
    const asked = app.subject.ask({ content: ' 怎么做 ' });
    await app.passGuard();
    const [body] = await app.agree('/velko/questions/ask', 7);
    expect(body).toMatchObject({ kinds: '0', memId: 'b', money: '0', cfg: '{}', content: '怎么做', title: '请求答疑' });
    expect(await asked).toMatchObject({ id: '7' });

    app.preferences.setAskCfgKinds('1');
    await app.subject.ask({});
    expect(app.utils.showToast).toHaveBeenCalledExactlyOnceWith('请上传图片后提问');
  });

  it.each([
    ['a live question', {}, '/velko/questions/ask', 2],
    ['a minute', { batch: '1' }, '/velko/questions/ask', 1],
    ['a task', { kinds: '1' }, '/velko/questionsQueue/apply', 2],
  ])('binds the server to the price on the button, of %s', async (_, cfg, path, agreedPrice) => {
    const app = await open({}, { currentAskCfg_11: JSON.stringify(cfg) });
    const bodyAfter = async (quoting: () => unknown) => {
      await quoting();
      void app.subject.ask({ imgUrl: 'pic' });
      await app.passGuard();
      return (await app.refuse(path))[0];
    };
    expect(await bodyAfter(() => undefined)).toMatchObject({ agreedPrice: 0 });
    expect(await bodyAfter(app.prices)).toMatchObject({ agreedPrice });
  });

  it.each([
    ['余额不足', false, [['deposit', { tips: '余额不足1元,请充值!' }]]],
    ['频道余额不足', false, []],
    ['价格已变化，请确认后重新提问', false, []],
    ['该频道没有这个标签的价格', true, []],
  ])('after the refusal "%s" closes the screen with its draft: %s', async (msg, closes, modals) => {
    const close = vi.fn();
    const app = await open({ close }, { currentAskCfg_11: '{"batch":"1"}' });
    await app.prices();
    void app.subject.ask({ imgUrl: 'pic' });
    await app.passGuard();
    await app.reply('/velko/questions/ask', { code: 500, msg });
    expect([close.mock.calls.length, app.modal.mock.calls]).toEqual([Number(closes), modals]);
    if (closes) return;
    await app.agree('/velko/userAsker/my', [{ ...MATHS }]);
    TestBed.tick();
    await app.agree('/velko/channel/seekPrice', [{ id: 11, priceTime: '{"L1":5}' }]);
    expect(app.shown()).toBe('5元/每分钟');
  });

  it.each([
    [false, '1'],
    [true, '-1'],
  ])('addresses a task to one person, whatever kind is set (bound: %s)', async (isBound, kinds) => {
    const app = await open({ needsNoPicture: true });
    const answerer = { id: '9', name: '陈老师', avatar: 'face', isBound };
    await app.subject.ask({ answerer });
    expect(app.utils.showToast).toHaveBeenCalledExactlyOnceWith('请上传图片后提问');
    void app.subject.ask({ answerer, imgUrl: 'pic' });
    await app.passGuard();
    const [body] = await app.agree('/velko/questionsQueue/apply', '7');
    expect(body).toMatchObject({ kinds, answererId: '9', answererName: '陈老师', answererAvatar: 'face' });
    expect(app.go.mock.calls.map(([, query]) => query)).toEqual([{ questionId: '7' }]);
  });

  it.each([
    [{}, '请选择标签提问'],
    [{ noLabelToast: '请选择标签话题' }, '请选择标签话题'],
  ])('needs a label: %j', async (options, toast) => {
    const app = await open(options);
    void app.labels.load();
    await app.agree('/velko/userAsker/my', []);
    await app.subject.ask({ imgUrl: 'pic' });
    expect([app.utils.showToast.mock.calls, await app.take('/velko/questions')]).toEqual([[[toast]], []]);
  });

  it('finds a task whose answer was lost, instead of having it posted twice', async () => {
    const app = await open({}, { currentLabelCode: '11', currentAskCfg_11: '{"kinds":"1"}' });
    void app.subject.ask({ imgUrl: 'pic' });
    await app.passGuard();
    await app.reply('/velko/questionsQueue/apply', silence());
    const rows = ['other', 'pic'].map((imgUrl, index) => ({ id: index + 1, imgUrl }));
    await app.reply('/velko/questions/asker', { code: 200, rows, total: 2 });
    expect([app.go.mock.calls.map(([, query]) => query), app.utils.showToast.mock.calls]).toEqual([
      [{ questionId: '2' }],
      [],
    ]);
  });

  it('posts a photograph once, also when its text has changed since a silent try', async () => {
    const app = await open({}, { currentLabelCode: '11', currentAskCfg_11: '{"kinds":"1"}' });
    void app.subject.ask({ imgUrl: 'pic' });
    await app.passGuard();
    const [silent] = await app.reply('/velko/questionsQueue/apply', silence());
    await app.reply('/velko/questions/asker', silence());

    void app.subject.ask({ imgUrl: 'pic', content: '第二问' });
    await app.passGuard();
    await app.reply('/velko/questions/asker', { code: 200, rows: [], total: 0 });
    const { requestId } = silent as { requestId: string };
    expect(await app.agree('/velko/questionsQueue/apply', '7')).toMatchObject([{ content: '第二问', requestId }]);
  });

  it('leaves the screen open after a refused task', async () => {
    const close = vi.fn();
    const app = await open({ close }, { currentLabelCode: '13', currentAskCfg_13: '{"kinds":"1"}' });
    void app.subject.ask({ imgUrl: 'pic', voiceUrl: 'voice' });
    await app.passGuard();
    const [body] = await app.refuse('/velko/questionsQueue/apply');
    expect(body).toMatchObject({ kinds: '1', charityFlag: '1', sceneCode: '1', imgUrl: 'pic', voiceUrl: 'voice' });
    expect([app.utils.showToast.mock.calls, close.mock.calls, app.go.mock.calls]).toEqual([[['不行']], [], []]);
  });
});
