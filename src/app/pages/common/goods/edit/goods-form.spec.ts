import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { withScriptedServer } from '../../../../../testing/scripted-server';
import type { GoodsInfo } from '@/records/goods';
import { GlobalData } from '@/services/core/global-data';
import { OWN_CHOICES } from '@/services/core/own-choices';
import { GoodsForm } from './goods-form';
import { LabelList } from './label-list';
import { silence } from '../../../../../testing/app-test-bed';

const SAVE = '/velko/goods/save';
const HELD = [{ labelCode: 'maths' }, { labelCode: 'physics' }];
const STORED = { id: '7', title: '最值', content: '<p>三步</p>', logo: 'a.jpg', labelCode: 'english' } as GoodsInfo;
const NEW = { ...STORED, id: undefined as never };

function setUp(stored?: GoodsInfo, givenLabel?: string, workingLabel = '') {
  const { subject: form, ...server } = withScriptedServer(() => {
    GlobalData.setStorageItem(OWN_CHOICES.labelCode, workingLabel);
    return new GoodsForm(new LabelList(givenLabel), stored);
  });
  return { ...server, form };
}

describe('GoodsForm', () => {
  it.each([
    ["keeps a stored goods' label", STORED, 'maths', 'physics', HELD, 'english'],
    ["gives a new goods its host's label", undefined, 'art', 'physics', HELD, 'art'],
    ['else the one that the user works under', undefined, undefined, 'physics', HELD, 'physics'],
    ['else the first qualification', undefined, undefined, 'art', HELD, 'maths'],
    ['else none', undefined, undefined, '', [], undefined],
  ])('%s', async (_, stored, given, remembered, held, labelCode) => {
    const { form, agree } = setUp(stored, given, remembered);
    void form.labels.reload();
    await agree('/velko/userAnswerer/my', held);
    expect(form.label()?.labelCode).toBe(labelCode);
  });

  it.each<[Partial<GoodsInfo>, string]>([
    [{ title: ' ' }, '请输入商品标题'],
    [{ priceOne: '5元' as never }, '收费只能填写数字'],
    [{ labelCode: '' }, '未指明场景标签'],
    [{ kinds: 'P' }, '请至少添加一个销售价格'],
  ])('refuses to publish %o', async (fields, message) => {
    const { form, utils } = setUp({ ...STORED, ...fields });
    expect(await form.publish(() => false)).toBe(false);
    expect(utils.showAlert).toHaveBeenCalledExactlyOnceWith('提示', message);
  });

  it('makes one goods of saves side by side, and changes that one afterwards', async () => {
    const { form, agree } = setUp(NEW);
    void form.savedId();
    void form.publish(() => false);
    expect(await agree(SAVE, '9')).toHaveLength(1);
    form.prices.priceTime.set('1.5');
    void form.publish(() => false);
    expect(await agree(SAVE, '9')).toMatchObject([{ id: '9', kinds: 'S', priceTime: 1.5, priceOne: null }]);
  });

  it('sends a new goods that had no answer as the very same again', async () => {
    const { form, reply } = setUp(NEW);
    void form.publish(() => false);
    const lost = await reply(SAVE, silence('超时'));
    const published = form.publish(() => false);
    expect(await reply(SAVE, { code: 200, data: '9' })).toEqual(lost);
    expect([await published, form.id()]).toEqual([true, '9']);
  });

  it.each([
    ['makes what was written since a change of it', { code: 200, data: '9' }, { id: '9', title: '最大值' }],
    ['is free to send it anew once that was refused', { code: 500, msg: '不行' }, { id: undefined, title: '最大值' }],
  ])('asks for a new goods that had no answer in its own words, and %s', async (_, answer, next) => {
    const { form, reply, agree } = setUp(NEW);
    void form.publish(() => false);
    const lost = await reply(SAVE, silence('超时'));
    vi.setSystemTime(Date.now() + 10 * 60_000);
    onTestFinished(() => void vi.useRealTimers());
    form.title.set('最大值');
    const published = form.publish(() => false);
    expect(await reply(SAVE, answer)).toEqual(lost);
    expect(await agree(SAVE, '9')).toMatchObject([next]);
    expect([await published, form.id()]).toEqual([true, '9']);
  });

  it('sends a stored goods whole, with its changes, and a cleared price as empty', async () => {
    const stored = { ...STORED, kinds: 'P', resume: '三步看懂', goodjob: 7, priceOne: 5, priceTime: 2 } as GoodsInfo;
    const { form, agree } = setUp(stored);
    form.title.set('新的标题');
    form.prices.priceOne.set('');
    void form.publish(() => true);
    expect(await agree(SAVE, '7')).toEqual([expect.objectContaining({ ...stored, title: '新的标题', priceOne: null })]);
  });

  it('says why a new goods could not be saved for its staff', async () => {
    const { form, refuse, utils } = setUp(NEW);
    const id = form.savedId();
    await refuse(SAVE, '价格不能为负数');
    expect([await id, utils.showToast.mock.calls]).toEqual([undefined, [['请先保存：价格不能为负数']]]);
  });

  it('waits for a running upload, and saves what it has brought', async () => {
    const { form, take, agree } = setUp(STORED);
    let arrive!: (isWhole: boolean) => void;
    vi.spyOn(form.media, 'settled').mockReturnValue(new Promise((resolve) => (arrive = resolve)));
    void form.publish(() => false);
    expect(await take(SAVE)).toEqual([]);
    form.media.video.set('late.mp4');
    arrive(true);
    expect(await agree(SAVE, '7')).toMatchObject([{ videoUrl: 'late.mp4' }]);
  });
});
