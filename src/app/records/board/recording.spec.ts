import { describe, expect, it } from 'vitest';
import { lengthInTicks, readTimeline, stamped } from './recording';

const at = (timeSeconds: unknown, code = '206') => ({ code, timeSeconds });

describe('a recording', () => {
  it('keeps a command without its addressing and its empty members, and apart from the board', () => {
    const stroke = { code: '201', roomId: null, touid: '', userId: 'u1', cornersize: undefined, svg: { left: 1 } };
    const kept = stamped(stroke, 7);
    stroke.svg.left = 99;
    expect(kept).toStrictEqual({ code: '201', svg: { left: 1 }, timeSeconds: 7 });
  });

  it('puts what is made before the start one second in', () => {
    expect([0, 1].map((tick) => stamped({ code: '206' }, tick).timeSeconds)).toEqual([2, 1]);
  });

  it.each([
    ['the present form', { cmdList: [at(1)], screen: { w: 1, h: 2 } }, [at(1)]],
    ['the bare list of older replies', [at(1)], [at(1)]],
    ['by tick, then as made', [at(2, 'b'), at(1, 'a'), at(2, 'c')], [at(1, 'a'), at(2, 'b'), at(2, 'c')]],
    ['a sender away', [{ ...at(1), userId: 'u1' }], [at(1)]],
    ['past entries without a tick', { cmdList: [null, 5, at('x'), at(-1), at(0.5), at(3)] }, [at(3)]],
    ['an object without a list as empty', { cmdList: 'none' }, []],
  ])('reads %s', (_, content, timeline) => {
    expect(readTimeline(JSON.stringify(content))).toEqual(timeline);
  });

  it.each([undefined, '', '{"cmdList":[', 'null', '7'])('has no commands in the content %j', (content) => {
    expect(readTimeline(content)).toEqual([]);
  });

  it('is as long as its question says, else as its commands', () => {
    const timeline = readTimeline(JSON.stringify([at(2), at(9)]));
    expect([lengthInTicks(11, timeline), lengthInTicks(0, timeline), lengthInTicks(null, [])]).toEqual([22, 9, 0]);
  });
});
