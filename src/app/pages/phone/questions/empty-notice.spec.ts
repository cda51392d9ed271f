import { expect, it } from 'vitest';
import type { AnswererState } from '@/records/answerer';
import { emptyNotice } from './empty-notice';

it.each<[chosen: AnswererState[], others: AnswererState[], hasBoundUsers: boolean, line: string | undefined]>([
  [[], [], false, '您未提交审核'],
  [['0'], ['0'], false, '您未提交审核'],
  [['0'], ['1'], false, '您未提交审核'],
  [['0'], ['2'], true, '您未提交审核'],
  [['0', '2'], [], false, undefined],
  [['-1', '1'], [], false, '申请正在审核中'],
  [['-1'], ['1'], false, '抱歉，您的申请被退回'],
  [['2'], ['-1'], false, undefined],
  [['1'], [], true, '待认证审核'],
  [[], [], true, undefined],
  [['0'], ['-1'], true, undefined],
])('with a label in %j, others in %j and bound users %s, an empty list says %s', (chosen, others, isBound, line) => {
  const identities = [
    ...chosen.map((state) => ({ labelName: '英语', state })),
    ...others.map((state) => ({ labelName: '数学', state })),
  ];
  expect(emptyNotice(identities, chosen.length ? '英语' : undefined, isBound).line).toBe(line);
});
