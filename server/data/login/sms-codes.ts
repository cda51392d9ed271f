import { randomInt } from 'node:crypto';
import { Attempts } from '../../frame/attempts';
import { Expiring } from '../../frame/expiring';
import { refuse } from '../../frame/operation';
import { afterCommit } from '../../frame/store';
import { HOUR, MINUTE, timeText } from '../../frame/time';

export const CODE_LIFETIME = 5 * MINUTE;
const MAX_WRONG_TRIES = 5;

interface SmsCode {
  mobile: string;
  code: string;
  time: string;
  wrongTries: number;
}

/**
 * The code that each number may use now, at the address that asked for it: a stranger can neither guess at the owner's
 * nor replace it.
 */
export const smsCodes = new Expiring<SmsCode>(CODE_LIFETIME);

/** Counted across sends, or every new code would bring fresh tries. */
const wrongCodes = new Attempts('验证码错误次数过多');
const sends = new Attempts('验证码发送过于频繁', {
  each: [10, 10 * MINUTE],
  address: [30, 10 * MINUTE],
  all: [300, HOUR],
});

/** Whether so many messages have gone out that strangers may be behind them. */
export function areSendsSuspect(mobile: string, address: string): boolean {
  return sends.isSuspect(mobile, address);
}

/** There is no SMS gateway: the terminal and the developer inbox stand for the phone. */
export function sendSmsCode(mobile: string, address: string): void {
  sends.check(mobile, address);
  sends.count(mobile, address);
  const code = String(randomInt(1000, 10_000));
  smsCodes.set(keyOf(mobile, address), { mobile, code, time: timeText(), wrongTries: 0 });
  console.log(`SMS to ${mobile}: 【Zefo答疑】您的验证码是 ${code}，5分钟内有效。`);
}

/** Refuses unless the code is that number's. It is used up only if the whole operation succeeds. */
export function useSmsCode(mobile: string, code: string, address: string): void {
  wrongCodes.check(mobile, address);
  const key = keyOf(mobile, address);
  const sent = smsCodes.get(key) ?? refuse('验证码已失效，请重新获取');
  if (code.trim() === sent.code) {
    if (!wrongCodes.accept(mobile, address)) {
      smsCodes.delete(key);
      refuse('近期有人频繁试错验证码，为保护账号，请重新获取并再验证一次');
    }
    return afterCommit(() => {
      smsCodes.delete(key);
      [wrongCodes, sends].forEach((attempts) => attempts.succeed(mobile, address));
    });
  }
  wrongCodes.count(mobile, address);
  if (++sent.wrongTries >= MAX_WRONG_TRIES) smsCodes.delete(key);
  refuse('验证码不正确');
}

const keyOf = (mobile: string, address: string) => `${mobile} ${address}`;
