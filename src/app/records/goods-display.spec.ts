/*
 * Checks the parsers that add display fields to a goods row, and the reading of an appraisal's
 * content. The inputs include malformed JSON and values of the wrong type, which have to end in
 * empty lists, nulls or plain text instead of an error.
 */
import { describe, expect, it } from 'vitest';
import type { GoodsInfo } from './goods';
import { parseAppraiseJson, parseDocs, parseJsonProc, showPrice } from './goods-display';

const DOC = { url: 'u', name: '讲义.pdf', size: 1 };

describe('parseJsonProc', () => {
  it.each<[Partial<GoodsInfo>, object]>([
    [{ logo: 'a,b,c' }, { logoArr: ['a', 'b', 'c'], defaultLogo: 'a' }],
    [{ logo: '' }, { logoArr: [], defaultLogo: undefined, docsArr: [], stateName: '待审核' }],
    [{ state: '1' }, { stateName: '已审核' }],
    [{ state: '-1' }, { stateName: '已退回' }],
    [
      { priceOne: 5, priceTime: 2 },
      { pricekinds: 'time', price: 2, priceTips: '按分钟计时' },
    ],
    [{ priceOne: 5 }, { price: undefined }],
  ])('shows %j as %j, also a second time, and leaves the row alone', (row, fields) => {
    // Freezing makes a write to the row's own fields throw, so a parser that changed its input
    // would fail here.
    const shown = parseJsonProc(Object.freeze(row) as GoodsInfo);
    expect(shown).toMatchObject({ ...row, ...fields });
    // A second pass must change nothing: the raw fields survive in the copy, and the shown ones
    // are derived from them again.
    expect(parseJsonProc(shown)).toEqual(shown);
  });
});

describe('parseDocs', () => {
  it.each([
    [JSON.stringify([DOC, null, 5]), [DOC]],
    [JSON.stringify(DOC), []],
    ['null', []],
    ['[{', []],
  ])('reads %s as %j', (docs, list) => expect(parseDocs({ docs }).docsArr).toEqual(list));
});

describe('showPrice', () => {
  it.each([
    ['once', 5, '单次'],
    ['fixed', 30, '一口价'],
  ] as const)('switches to "%s"', (kind, price, priceTips) => {
    // Starts from the minute price of 2. Switching works because the copy keeps all the price
    // fields, so "once" can still find its 5.
    const shown = showPrice({ priceOne: 5, priceTime: 2, priceFixed: 30 }, 'time');
    expect(showPrice(shown, kind)).toMatchObject({ pricekinds: kind, price, priceTips });
  });
});

describe('parseAppraiseJson', () => {
  it.each(['讲得很好', '666', 'null', 'true', '"好"', '[1]', '{好}', ''])('takes %j as plain text', (content) => {
    expect(parseAppraiseJson({ content })).toEqual({ picArr: [], videoUrl: null, txt: content });
  });

  // Once the content is a JSON object, a member of the wrong type or a missing one becomes an
  // empty list or null; the raw content is not used as text.
  it.each([
    ['{"picArr":["a"],"videoUrl":"v","txt":"好"}', { picArr: ['a'], videoUrl: 'v', txt: '好' }],
    ['{"picArr":7,"videoUrl":{}}', { picArr: [], videoUrl: null, txt: null }],
  ])('reads %s as %j', (content, parsed) => expect(parseAppraiseJson({ content })).toEqual(parsed));
});
