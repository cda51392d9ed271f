import { describe, expect, it } from 'vitest';
import { complaintKinds, parseVar } from './complaint';

describe('a complaint by route', () => {
  it.each([
    ['true', 'BPCO'],
    ['false', 'EPCO'],
    [undefined, 'EPCO'],
  ])('with isStu=%s offers the kinds %s', (isStu, kinds) => {
    const choices = complaintKinds(parseVar({ isStu }).isStu);
    expect(choices.map(({ value }) => value).join('')).toBe(kinds);
  });

  it('takes only the known parameters that are not empty', () => {
    const query = { relationType: '', relationId: '7', toId: '', kinds: 'O', reload: 'true' };
    expect(parseVar(query)).toEqual({
      questionId: '',
      kinds: 'P',
      relationType: 'A',
      relationId: '7',
      isStu: false,
      toId: null,
      toName: null,
    });
  });
});
