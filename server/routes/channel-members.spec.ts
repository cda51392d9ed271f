import { describe, expect, it } from 'vitest';
import { openAccount } from '../data/accounts';
import { PROOF, contest, edit, evening, geometry, infoOf, member, priceCfg } from '../data/channels/testing';
import { searchMembers } from '../data/channels/testing';
import { bar, chen, he, otherPupil, poor, pupil, su, uncertified } from '../data/questions/testing';
import { newsOf } from '../push/testing';
import { LABELS } from '../seeds/catalogue';
import { useSeededServer } from '../testing';

useSeededServer();

const [maths, physics, english] = [LABELS.maths.labelCode, LABELS.physics.labelCode, LABELS.english.labelCode];
const OK = '操作成功';
const FULL = '频道人数已满';
const inGeometry = { channelCode: geometry };

const statesOf = async (userId: string, side: 'Asker' | 'Answerer', channelCode: string = geometry) =>
  (await searchMembers(userId, side, { channelCode, userId })).rows.map(({ state }) => state);
const setQuotas = (quotas: object) => edit(geometry, priceCfg([maths, physics]), quotas);

describe('an application', () => {
  it.each<[string, 'Asker' | 'Answerer', object, string, string[]]>([
    [poor, 'Asker', { ...inGeometry, ...PROOF }, OK, ['1']],
    [poor, 'Asker', { ...inGeometry, auditMind: '想' }, '请先上传图片资料', []],
    [poor, 'Asker', { ...inGeometry, ...PROOF, auditMind: ' ' }, '请填写申请描述', []],
    [poor, 'Asker', { ...inGeometry, ...PROOF, certUrl: 'javascript:1' }, '文件地址不正确', []],
    [pupil, 'Asker', { channelCode: evening }, OK, ['2']],
    [pupil, 'Asker', { ...inGeometry, ...PROOF }, OK, ['2']],
    [chen, 'Asker', { ...inGeometry, ...PROOF }, '频道主无需申请加入', []],
    [chen, 'Answerer', { channelCode: evening, labelCode: maths }, '请先上传图片资料', []],
    [chen, 'Answerer', { channelCode: contest, labelCode: [maths, physics, maths].join(), ...PROOF }, OK, ['1', '1']],
    [su, 'Answerer', { channelCode: contest, labelCode: english, ...PROOF }, '该频道没有这个标签', []],
    [
      su,
      'Answerer',
      { channelCode: contest, labelCode: `${maths},${physics}`, ...PROOF },
      '您尚未通过“初中物理”的认证',
      [],
    ],
    [su, 'Answerer', { channelCode: contest, ...PROOF }, '请至少选择一个标签申请', []],
  ])('of %s as %s with %j: %s', async (userId, side, body, msg, states) => {
    expect((await member(userId, side, 'apply', body)).msg).toBe(msg);
    expect(await statesOf(userId, side, Reflect.get(body, 'channelCode'))).toEqual(states);
  });

  it('reopens the row of somebody who was removed, and a repeated one changes nothing', async () => {
    const own = async () => (await searchMembers(pupil, 'Asker')).rows;
    await member(chen, 'Asker', 'delete', { ...inGeometry, userId: pupil });
    const [removed] = await own();
    await member(pupil, 'Asker', 'apply', { ...inGeometry, ...PROOF });
    await member(pupil, 'Asker', 'apply', { ...inGeometry, ...PROOF, auditMind: '再试' });
    expect([removed.state, await own()]).toMatchObject(['-1', [{ id: removed.id, state: '1', ...PROOF }]]);
    await member(chen, 'Asker', 'audit', { ...inGeometry, userId: pupil, state: '2', auditMind: '欢迎' });
    expect(await own()).toMatchObject([{ state: '2', ...PROOF }]);
  });
});

describe.each([
  ['Asker', poor],
  ['Answerer', he],
] as const)('an %s of a channel that anybody may join', (side, userId) => {
  const inEvening = { channelCode: evening };
  const steps = {
    apply: () => member(userId, side, 'apply', { ...inEvening, labelCode: maths }),
    leave: () => member(userId, side, 'delete', inEvening),
    withdraw: async () => {
      const [{ id }] = (await searchMembers(userId, side, inEvening)).rows.filter((row) => row.userId === userId);
      return member(userId, side, 'delete', { ...inEvening, id });
    },
    remove: () => member(su, side, 'delete', { ...inEvening, userId }),
    pass: () => member(su, side, 'audit', { ...inEvening, userId, state: '2', labelCode: `${maths}_Y` }),
    relabel: async () => {
      await edit(evening, priceCfg([physics]));
      return edit(evening, priceCfg([maths]));
    },
  };

  it.each<[string, string[]]>([
    ['leave apply', ['2']],
    ['remove apply', ['1']],
    ['remove apply leave', []],
    ['remove apply leave apply', ['1']],
    ['remove apply withdraw apply', ['1']],
    ['remove relabel apply', ['1']],
    ['remove apply pass leave apply', ['2']],
  ])('is there after "%s" in the states %j', async (names, states) => {
    await edit(evening, priceCfg([maths]), { verifyFlag: '00' });
    for (const name of names.split(' ')) expect((await steps[name as keyof typeof steps]()).msg, name).toBe(OK);
    expect(await statesOf(userId, side, evening)).toEqual(states);
  });
});

describe('the news of a channel', () => {
  it('reach its owner with an application, but not with a member who needs none', async () => {
    const apply = (channelCode: string) => () => member(pupil, 'Asker', 'apply', { channelCode, ...PROOF });
    expect((await newsOf(apply(evening), su)).news).toEqual([]);
    expect((await newsOf(apply(contest), he)).news).toEqual([
      '小满申请加入频道“物理竞赛小组”',
      '请在频道详情的“学生”中审核。',
    ]);
  });

  it.each<[string, 'Asker' | 'Answerer', object, string[]]>([
    [
      otherPupil,
      'Asker',
      { state: '2', auditMind: '' },
      ['频道“陈老师几何班”的申请已通过', '提问时先选标签（初中数学、初中物理），再选该频道。'],
    ],
    [
      otherPupil,
      'Asker',
      { state: '-1', auditMind: '分数<60' },
      ['频道“陈老师几何班”的申请未通过', '分数&lt;60<br>您可以重新申请。'],
    ],
    [
      he,
      'Answerer',
      { labelCode: `${maths}_N,${physics}_N`, auditMind: '名额已满' },
      ['频道“陈老师几何班”的数学、物理申请未通过', '名额已满<br>您可以重新申请。'],
    ],
    // His other label is passed, and here it waits.
    [he, 'Answerer', { labelCode: `${physics}_N` }, ['频道“陈老师几何班”的物理申请未通过', '频道主可以重新审核。']],
    [he, 'Answerer', { labelCode: `${maths}_N` }, ['频道“陈老师几何班”的数学申请未通过', '频道主可以重新审核。']],
  ])('reach %s as %s with the verdict %j', async (userId, side, verdict, news) => {
    const decide = () => member(chen, side, 'audit', { ...inGeometry, userId, ...verdict });
    expect((await newsOf(decide, userId)).news).toEqual(news);
  });

  it('reach whom the owner removes', async () => {
    const remove = () => member(chen, 'Asker', 'delete', { ...inGeometry, userId: pupil });
    const { news } = await newsOf(remove, pupil);
    expect(news).toEqual(['您已被移出频道“陈老师几何班”', '您可以重新申请，由频道主审核。']);
  });

  it('reach neither side once a black list stands between them, and let nobody in', async () => {
    bar(otherPupil, chen);
    const decide = () =>
      member(chen, 'Asker', 'audit', { ...inGeometry, userId: otherPupil, state: '-1', auditMind: '别躲了' });
    const apply = () => member(otherPupil, 'Asker', 'apply', { ...inGeometry, ...PROOF });
    expect(await newsOf(decide, otherPupil)).toMatchObject({ codes: [200, 200], news: [] });
    expect(await newsOf(apply, chen)).toMatchObject({ codes: [500, 500], news: [] });
  });
});

describe('the owner', () => {
  it('decides label by label', async () => {
    const decide = async (labelCode: string | null) =>
      (await member(chen, 'Answerer', 'audit', { ...inGeometry, userId: he, labelCode })).msg;
    expect([await decide(null), await decide(`${maths}_N,${english}_N`)]).toEqual(['请至少选择一个标签', '申请不存在']);
    await decide(`${physics}_N`);
    expect(await statesOf(he, 'Answerer')).toEqual(['2', '-1']);
    await decide(`${physics}_Y`);
    expect((await searchMembers(he, 'Answerer', { ...inGeometry, userId: he })).rows).toMatchObject([
      { state: '2', userLevel: '1' },
      { state: '2', userLevel: '2' },
    ]);
    expect((await infoOf(geometry)).answererCount).toBe(2);
  });

  it('alone audits and removes; others take away only their own rows', async () => {
    const { id } = (await searchMembers(he, 'Answerer', { labelCode: physics })).rows[0];
    const refused = [
      await member(otherPupil, 'Asker', 'audit', { ...inGeometry, userId: otherPupil, state: '2' }),
      await member(he, 'Answerer', 'audit', { ...inGeometry, userId: he, labelCode: `${physics}_Y` }),
      await member(su, 'Asker', 'delete', { ...inGeometry, userId: pupil }),
      await member(su, 'Answerer', 'delete', { id }),
      await member(pupil, 'Answerer', 'delete', inGeometry),
    ];
    expect(refused.map(({ code }) => code)).toEqual(Array(5).fill(500));
    await member(he, 'Answerer', 'delete', { id });
    await member(pupil, 'Asker', 'delete', inGeometry);
    await member(chen, 'Answerer', 'delete', { ...inGeometry, userId: su });
    const left = [statesOf(he, 'Answerer'), statesOf(pupil, 'Asker'), statesOf(su, 'Answerer')];
    expect(await Promise.all(left)).toEqual([['2'], [], ['-1']]);
  });
});

describe('quotas', () => {
  it('give the last place to one of several who come at once', async () => {
    await edit(evening, priceCfg([maths]), { askerQuota: 2 });
    const applications = [pupil, otherPupil, uncertified].map((userId) =>
      member(userId, 'Asker', 'apply', { channelCode: evening }),
    );
    expect((await Promise.all(applications)).filter(({ msg }) => msg === FULL)).toHaveLength(2);
    expect((await infoOf(evening)).askerCount).toBe(2);
  });

  it('when lowered keep everybody, stop newcomers, and let a member have a further label', async () => {
    await setQuotas({ askerQuota: 0, answererQuota: 1 });
    const answers = [
      await member(poor, 'Asker', 'apply', { ...inGeometry, ...PROOF }),
      await member(chen, 'Asker', 'audit', { ...inGeometry, userId: otherPupil, state: '2' }),
      await member(chen, 'Asker', 'audit', { ...inGeometry, userId: otherPupil, state: '-1' }),
      await member(chen, 'Answerer', 'audit', { ...inGeometry, userId: he, labelCode: `${physics}_Y` }),
    ];
    expect(answers.map(({ msg }) => msg)).toEqual([FULL, FULL, OK, OK]);
    expect(await infoOf(geometry)).toMatchObject({ askerCount: 1, answererCount: 2 });
  });
});

describe('a member search', () => {
  it.each<[string, 'Asker' | 'Answerer', object, string[]]>([
    [he, 'Answerer', {}, [geometry, evening, geometry]],
    [he, 'Answerer', { pageSize: 1 }, [geometry]],
    [he, 'Answerer', { labelCode: `,${english},${physics}` }, [geometry]],
    [pupil, 'Asker', { state: '2', labelCode: physics }, [geometry]],
    [poor, 'Asker', { labelCode: physics }, []],
    [otherPupil, 'Asker', { state: '2' }, []],
    [otherPupil, 'Asker', { userId: pupil }, []],
  ])('of %s for %s rows with %j finds only the caller’s', async (userId, side, query, channelCodes) =>
    expect((await searchMembers(userId, side, query)).rows.map((row) => row.channelCode)).toEqual(channelCodes),
  );

  it('answers all rows unless a page size is sent', async () => {
    for (let count = 0; count < 25; count++) {
      openAccount(`asker${count}`);
      await member(`asker${count}`, 'Asker', 'apply', { channelCode: evening });
    }
    const search = (query: object) => searchMembers(su, 'Asker', { channelCode: evening, ...query });
    const [all, second] = [await search({}), await search({ pageSize: 20, pageNum: 2 })];
    expect([all.rows.length, second.rows.length, second.total]).toEqual([26, 6, 26]);
  });

  it('shows proof to the owner and the applicant alone', async () => {
    const seen = async (viewer: string, side: 'Asker' | 'Answerer', userId: string) => {
      const [{ certUrl, auditMind }] = (await searchMembers(viewer, side, { ...inGeometry, userId })).rows;
      return [!!certUrl, !!auditMind];
    };
    for (const viewer of [chen, otherPupil]) expect(await seen(viewer, 'Asker', otherPupil)).toEqual([true, true]);
    expect(await seen(su, 'Asker', otherPupil)).toEqual([false, false]);
    expect(await seen(su, 'Answerer', he)).toEqual([false, true]);
  });

  it('tells people apart without their numbers', async () => {
    const idsFor = async (viewer: string) =>
      (await searchMembers(viewer, 'Answerer', inGeometry)).rows.map(({ userId }) => userId);
    const [suAsSeen, ...heAsSeen] = await idsFor(poor);
    expect(heAsSeen).toEqual([heAsSeen[0], heAsSeen[0]]);
    expect(new Set([su, he, suAsSeen, heAsSeen[0]]).size).toBe(4);
    expect(await idsFor(chen)).toEqual([suAsSeen, ...heAsSeen]);
    expect(await idsFor(he)).toEqual([suAsSeen, he, he]);
  });

  it('in a private channel gives outsiders only their own rows', async () => {
    await setQuotas({ visibleType: '0' });
    const totals = [chen, su, pupil, otherPupil, poor].map(
      async (viewer) => (await searchMembers(viewer, 'Asker', inGeometry)).total,
    );
    expect(await Promise.all(totals)).toEqual([2, 2, 2, 1, 0]);
  });
});
