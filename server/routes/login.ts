import type { Data } from '@/records/api-response';
import type { LoginResult } from '@/records/user';
import { findReferrer, logIn, openAccount } from '../data/accounts';
import { checkCaptcha, newCaptcha } from '../data/login/captchas';
import { setPassword } from '../data/login/passwords';
import { endAllSessions, endSession } from '../data/login/sessions';
import { sendSmsCode, useSmsCode } from '../data/login/sms-codes';
import { loginResult, users } from '../data/users';
import { Attempts } from '../frame/attempts';
import { mobileNumber, sized, text } from '../frame/fields';
import { open, refuse, type Routes } from '../frame/operation';

/** A referral code may be a number, and must not tell which ones have an account. */
const unknownReferrals = new Attempts('推荐码错误次数过多');

/**
 * The ways in and out. Whether a number has an account is told only to somebody who holds its SMS code, or tries it as
 * a referral code.
 */
export const login: Routes = {
  'GET /captchaImage': open(newCaptcha),
  'POST /velko/login/sendSms': open(({ body, address }): void => {
    const mobile = mobileNumber(body['uid']);
    checkCaptcha(text(body['uuid']), text(body['code']), mobile, address);
    sendSmsCode(mobile, address);
  }),
  'POST /velko/login/mobile': open(({ body, address }): Data<LoginResult> => {
    const mobile = provenMobile(body['mobile'], body['code'], address);
    // The code comes from a link and can't be corrected on the login page, so an unknown one must not bar the way.
    if (!users.get(mobile)) openAccount(mobile, { referrerId: findReferrer(text(body['spreadCode']))?.id ?? '' });
    return { data: logIn(mobile) };
  }),
  'POST /velko/login/wechat/app': open((): Data<LoginResult> => refuse('本地服务未接入微信，请使用验证码登录')),
  'POST /velko/login/checkSpreadCode': open(
    ({ body, address }): void => void requireReferrerId(text(body['spreadCode']), address),
  ),
  'POST /velko/login/reg': open(({ body, address }): void => {
    const mobile = provenMobile(body['userName'], body['smsCode'], address);
    if (users.get(mobile)) refuse('该手机号已注册，请直接登录');
    const referralCode = text(body['referralCode']);
    openAccount(mobile, {
      name: sized(body['nickName'], 2, 20, '请输入正确的姓名'),
      referrerId: referralCode && requireReferrerId(referralCode, address),
    });
    setPassword(mobile, text(body['passwd']), text(body['passwd2']));
  }),
  'POST /velko/login/resetPwd': open(({ body, address }): void => {
    const mobile = provenMobile(body['userId'], body['code'], address);
    if (!users.get(mobile)) refuse('该手机号尚未注册');
    setPassword(mobile, text(body['userPwd']), text(body['userPwd2']));
    endAllSessions(mobile);
  }),
  'GET /velko/user/refreshToken': ({ userId }): LoginResult => loginResult(userId),
  'POST /logout': open(({ token }): void => endSession(token)),
};

/** The sent number, once the sent SMS code has shown that the caller holds that phone. */
export function provenMobile(sentMobile: unknown, sentCode: unknown, address: string): string {
  const mobile = mobileNumber(sentMobile);
  useSmsCode(mobile, text(sentCode), address);
  return mobile;
}

function requireReferrerId(code: string, address: string): string {
  unknownReferrals.check('', address);
  // Letters can't be tried out.
  if (/\d{11}$/.test(code) && unknownReferrals.isSuspect('', address)) refuse('暂时不能填写手机号，请填写对方的推荐码');
  const referrer = findReferrer(code);
  if (referrer) return referrer.id;
  unknownReferrals.count('', address);
  return refuse('推荐码不存在');
}
