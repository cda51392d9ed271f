import { randomInt, randomUUID } from 'node:crypto';
import type { CaptchaImage } from '@/records/user';
import { drawCaptcha } from './captcha-picture';
import { CODE_LIFETIME, areSendsSuspect } from './sms-codes';
import { Attempts } from '../../frame/attempts';
import { Expiring } from '../../frame/expiring';
import { refuse } from '../../frame/operation';
import { MINUTE } from '../../frame/time';

/** Registration and a new password show one picture for good, so it waits for a form to be filled in. */
const LIFETIME = 30 * MINUTE;
const MAX_MESSAGES = 8;

/** Counted across pictures, or every new one would bring fresh guesses. */
const wrongSums = new Attempts('算式错误次数过多');

interface Captcha {
  uuid: string;
  answer: string;
  messages: number;
  lastMessage: number;
}

export const captchas = new Expiring<Captcha>(LIFETIME);

export function newCaptcha(): CaptchaImage {
  // No result comes up more often than once in eighty pictures.
  const [left, right, uuid] = [randomInt(10, 90), randomInt(1, 10), randomUUID()];
  captchas.set(uuid, { uuid, answer: String(left + right), messages: 0, lastMessage: 0 });
  return { uuid, img: drawCaptcha(`${left}+${right}=?`).toString('base64') };
}

/** Refuses unless the sum is right. It is good for some messages, but for a suspect only for one at a time. */
export function checkCaptcha(uuid: string, answer: string, mobile: string, address: string): void {
  wrongSums.check(mobile, address);
  const captcha = captchas.get(uuid) ?? refuse('算式已失效，请重新获取');
  if (answer.trim() !== captcha.answer) {
    wrongSums.count(mobile, address);
    refuse('算式结果不正确');
  }
  wrongSums.succeed(mobile, address);
  if (areSendsSuspect(mobile, address) && Date.now() < captcha.lastMessage + CODE_LIFETIME)
    refuse('请等上一条验证码失效后再获取');
  const messages = captcha.messages + 1;
  if (messages === MAX_MESSAGES) captchas.delete(uuid);
  // Kept anew, for the form needs another code if this one expires.
  else captchas.set(uuid, { ...captcha, messages, lastMessage: Date.now() });
}
