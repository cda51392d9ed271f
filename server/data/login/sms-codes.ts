import { randomInt } from 'node:crypto';
import { Expiring } from '../../frame/expiring';
import { Limit } from '../../frame/limit';
import { refuse } from '../../frame/operation';
import { afterCommit } from '../../frame/store';
import { HOUR, MINUTE, timeText } from '../../frame/time';

const MAX_WRONG_TRIES = 5;

/** The code that each number may use now. A new one replaces it. */
export const smsCodes = new Expiring<{ mobile: string; code: string; time: string; wrongTries: number }>(5 * MINUTE);

/** Counted for each number across sends, or every new code would bring fresh tries. */
const wrongCodes = new Limit(10, HOUR, '验证码错误次数过多');
const sends = new Limit(10, 10 * MINUTE, '验证码发送过于频繁');

/** There is no SMS gateway: the terminal and the developer inbox stand for the phone. */
export function sendSmsCode(mobile: string): void {
  sends.check(mobile);
  sends.count(mobile);
  const code = String(randomInt(1000, 10_000));
  smsCodes.set(mobile, { mobile, code, time: timeText(), wrongTries: 0 });
  console.log(`SMS to ${mobile}: 【Zefo答疑】您的验证码是 ${code}，5分钟内有效。`);
}

/** Refuses unless the code is that number's. It is used up only if the whole operation succeeds. */
export function useSmsCode(mobile: string, code: string): void {
  wrongCodes.check(mobile);
  const sent = smsCodes.get(mobile) ?? refuse('验证码已失效，请重新获取');
  if (code.trim() === sent.code) {
    return afterCommit(() => {
      smsCodes.delete(mobile);
      clearSmsCounts(mobile);
    });
  }
  wrongCodes.count(mobile);
  if (++sent.wrongTries >= MAX_WRONG_TRIES) smsCodes.delete(mobile);
  refuse('验证码不正确');
}

/** For one number, or for all. */
export function clearSmsCounts(mobile?: string): void {
  [wrongCodes, sends].forEach((limit) => limit.clear(mobile));
}
