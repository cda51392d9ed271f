import { describe, expect, it } from 'vitest';
import { isOwnCopy, replaceSomeChar, restoreSomeChar } from './sketchpad';

describe('whiteboard commands', () => {
  it('skips the own copy of what has been done already, and of nothing else', () => {
    const codes = ['101', '102', '110', 202, '205', '206', '207', '209', '310', '315', '900'];
    expect(codes.filter((code) => isOwnCopy({ code, userId: 'me' }, 'me'))).toEqual(['110', 202, '209', '315']);
    expect(codes.filter((code) => isOwnCopy({ code, userId: 'other' }, 'me'))).toEqual([]);
    expect(codes.filter((code) => isOwnCopy({ code }, undefined))).toEqual([]);
  });

  it.each([
    ['a\nb', 'a<br/>b', 'a\nb'],
    ['a\r\nb', 'a<br/><br/>b', 'a\n\nb'],
    [undefined, '', ''],
  ])('sends %j as %j and shows it as %j', (typed, sent, shown) => {
    expect([replaceSomeChar(typed), restoreSomeChar(sent)]).toEqual([sent, shown]);
  });
});
