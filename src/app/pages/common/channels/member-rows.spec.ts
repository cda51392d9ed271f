/*
 * Pins down how label rows become one entry for each person and channel, and how these entries
 * merge with channel records into cards. The two builders fill in only what the tests look at, and
 * the casts cover the rest.
 */
import { describe, expect, it } from 'vitest';
import type { ChannelInfo, ChannelMemberInfo } from '@/records/channel';
import { channelCards, foldRows } from './member-rows';

/**
 * Channel 57 and user u are preset, so rows fall into one group unless `more` says otherwise.
 */
const row = (labelName: string, state: string, more = {}) =>
  ({ channelCode: '57', channelName: '几何班', userId: 'u', labelName, state, ...more }) as ChannelMemberInfo;

const channel = (id: string, labelNames: string) =>
  ({
    id,
    name: `频道${id}`,
    labelNames,
    askerCount: 3,
    askerQuota: 10,
    answererCount: 1,
    answererQuota: 2,
  }) as ChannelInfo;

// Each expected entry lists names, open count and state. States 1, 2, 1 leave two of three rows
// open, so the entry is approved ("2"); states -1 and 1 leave both open, which gives "1".
describe('foldRows', () => {
  it.each([
    [
      'counts what is not approved',
      [row('数学', '1'), row('物理', '2'), row('化学', '1')],
      [['数学,物理,化学', 2, '2']],
    ],
    ['keeps a rejected label beside a live one', [row('数学', '-1'), row('物理', '1')], [['数学,物理', 2, '1']]],
    ['drops somebody without a live row', [row('数学', '-1'), row('物理', '-1')], []],
    ['leaves out a name within a longer one', [row('高等数学', '2'), row('数学', '2')], [['高等数学', 0, '2']]],
    [
      'keeps people apart',
      [row('数学', '2'), row('物理', '1', { userId: 'other' }), row('化学', '2')],
      [
        ['数学,化学', 0, '2'],
        ['物理', 1, '1'],
      ],
    ],
  ])('%s', (_, rows, expected) => {
    expect(foldRows(rows).map(({ labelNames, todoCount, state }) => [labelNames, todoCount, state])).toEqual(expected);
  });

  // The first row has no description, so the text has to come from the second.
  it('takes the first description that there is', () => {
    expect(foldRows([row('数学', '2'), row('物理', '1', { auditMind: '十年教龄' })])[0].auditMind).toBe('十年教龄');
  });
});

describe('channelCards', () => {
  // Channel 8 comes first among the rows, yet the own channel 57 leads the cards. Channel 8 has no
  // record here and falls back on the name in its row.
  it('puts own channels first and merges a membership into its own channel', () => {
    const rows = [row('化学', '2', { channelCode: '8' }), row('物理', '1')];
    expect(channelCards('tea', [channel('57', '数学')], rows, [])).toMatchObject([
      { channelCode: '57', labelNames: '数学,物理', todoCount: 1 },
      { channelCode: '8', name: '几何班', places: '' },
    ]);
  });

  // The same membership read in both roles: an asker sees all labels of the channel and the asker
  // places, an answerer only the approved label and the answerer places.
  it.each([
    ['stu', '数学,物理', '3 / 10'],
    ['tea', '数学', '1 / 2'],
  ] as const)('shows the role "%s" its labels and places', (role, labelNames, places) => {
    const cards = channelCards(role, [], [row('数学', '2')], [channel('57', '数学,物理')]);
    expect(cards).toMatchObject([{ name: '频道57', labelNames, places }]);
  });
});
