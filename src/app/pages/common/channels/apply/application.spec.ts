import { expect, it } from 'vitest';
import { obstacleOf, type Application } from './application';

const EMPTY = { needsProof: true, pictures: [], auditMind: '', labelCodes: [] };

it.each<[Partial<Application> & Pick<Application, 'role'>, string | undefined]>([
  [{ role: 'stu' }, '请先上传图片资料'],
  [{ role: 'stu', pictures: ['a'], auditMind: ' ' }, '请填写申请描述'],
  [{ role: 'stu', needsProof: false }, undefined],
  [{ role: 'tea' }, '请填写申请描述'],
  [{ role: 'tea', auditMind: '好' }, '请先上传图片资料'],
  [{ role: 'tea', auditMind: '好', pictures: [...'abcdef'] }, '最多只能上传5张资料图片'],
  [{ role: 'tea', auditMind: '好', pictures: [...'abcde'], labelCodes: ['1'] }, undefined],
  [{ role: 'tea', needsProof: false }, '请至少选择一个标签申请'],
])('%j is held up by %s', (entered, obstacle) => {
  expect(obstacleOf({ ...EMPTY, ...entered })).toBe(obstacle);
});
