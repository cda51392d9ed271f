import type { RegistrationForm } from '@/records/user';

const nameFault = (name: string) => name.length < 2 && '请输入正确的姓名[大于或等二两个中文]';
const numberFault = (mobile: string) => mobile.length !== 11 && '请输入正确的手机号';

/** The first thing to put right before an SMS code is asked for, if any. */
export function codeRequestFault({ nickName, userName }: RegistrationForm): string | false {
  return nameFault(nickName) || numberFault(userName);
}

/** The first thing to put right before the form is sent, if any. */
export function submitFault({ smsCode, passwd, passwd2, userName, nickName }: RegistrationForm): string | false {
  return (
    (smsCode.length !== 4 && '请输入短信验证码') ||
    (passwd !== passwd2 && '两次密码输入不一致') ||
    numberFault(userName) ||
    nameFault(nickName) ||
    (passwd.length < 6 && '请至少输入6位的密码')
  );
}

/** A referral code as the server's check wants it: a bare one gets a "P" before it. */
export function toSpreadCode(referralCode: string): string {
  return /^[PG]/i.test(referralCode) ? referralCode : `P${referralCode}`;
}
