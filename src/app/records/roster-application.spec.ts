import { expect, it } from 'vitest';
import { BLANK, faultOf, type Draft } from './roster-application';

const COMPLETE: Draft = {
  ...BLANK,
  contactName: '王桂花',
  contactTel: '13912345678',
  address: '青山村',
  netType: 'NONE',
};

it.each<[Partial<Draft>, string | undefined]>([
  [BLANK, '请填写正确的联系人姓名'],
  [{ contactName: ' ' }, '请填写正确的联系人姓名'],
  [{ address: '', contactTel: '' }, '请填写正确的联系地址'],
  [{ address: '村'.repeat(101) }, '联系地址最长100中文,请检查'],
  [{ contactTel: '1391234567', netType: '' }, '请填写正确的联系人手机'],
  [{ netType: '' }, '请确认真实网络环境类型'],
  [{ address: '村'.repeat(100) }, undefined],
])('an application with %j: %s', (changes, fault) => {
  expect(faultOf({ ...COMPLETE, ...changes })).toBe(fault);
});
