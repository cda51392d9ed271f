import { describe, expect, it } from 'vitest';
import type { RegistrationForm } from '@/records/user';
import { codeRequestFault, submitFault, toSpreadCode } from './registration';

const NAME = '请输入正确的姓名[大于或等二两个中文]';
const NUMBER = '请输入正确的手机号';
const FORM: RegistrationForm = {
  nickName: '李雷',
  userName: '13912345678',
  smsCode: '1234',
  passwd: 'secret',
  passwd2: 'secret',
  referralCode: '',
  code: '',
};

describe('the registration form', () => {
  it.each<[Partial<RegistrationForm>, string | false, string | false]>([
    [{}, false, false],
    [{ userName: 'abcdefghijk' }, false, false],
    [{ nickName: '李' }, NAME, NAME],
    [{ userName: '139123456789' }, NUMBER, NUMBER],
    [{ nickName: '', userName: '1391234567' }, NAME, NUMBER],
    [{ smsCode: '12345', passwd2: '' }, false, '请输入短信验证码'],
    [{ passwd: 'abcde', passwd2: 'edcba', userName: '' }, NUMBER, '两次密码输入不一致'],
    [{ passwd: '', passwd2: '' }, false, '请至少输入6位的密码'],
  ])('with %j: the code request finds %j, submitting %j', (changes, atRequest, atSubmit) => {
    const form = { ...FORM, ...changes };
    expect([codeRequestFault(form), submitFault(form)]).toEqual([atRequest, atSubmit]);
  });

  it('puts a "P" only before a bare referral code', () => {
    expect(['12345', 'g77', 'P12345', '7G'].map(toSpreadCode)).toEqual(['P12345', 'g77', 'P12345', 'P7G']);
  });
});
