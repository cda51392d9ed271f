/*
 * Checks that identities are grouped by scene code, with 7 and "7" as one code and undefined, null
 * and empty as another.
 */
import { describe, expect, it } from 'vitest';
import { groupByScene, type LabelPlace } from './labels';

describe('groupByScene', () => {
  it.each([
    [['A', 'B', 'A'], '0,2 1'],
    [[7, '7'], '0,1'],
    [[undefined, 'A', null, ''], '0,2,3 1'],
  ])('groups rows of the scenes %j as %s', (codes, groups) => {
    // The label code is the row's index, so "0,2 1" reads as rows 0 and 2 together, then row 1.
    const rows = codes.map((sceneCode, index) => ({ sceneCode, labelCode: String(index) }) as LabelPlace);
    const found = groupByScene(rows).map(({ labelList }) => labelList.map(({ labelCode }) => labelCode).join());
    expect(found.join(' ')).toBe(groups);
  });
});
