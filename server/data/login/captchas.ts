import { randomInt, randomUUID } from 'node:crypto';
import type { CaptchaImage } from '@/records/user';
import { drawCaptcha } from './captcha-picture';
import { Expiring } from '../../frame/expiring';
import { refuse } from '../../frame/operation';
import { MINUTE } from '../../frame/time';

/** Registration and password reset show one picture per visit, so it outlives a slip and some sent messages. */
const MAX_WRONG_SUMS = 2;
const MAX_USES = 8;

export const captchas = new Expiring<{ uuid: string; answer: string; wrongSums: number; uses: number }>(5 * MINUTE);

export function newCaptcha(): CaptchaImage {
  // No result comes up more often than once in eighty pictures.
  const [left, right, uuid] = [randomInt(10, 90), randomInt(1, 10), randomUUID()];
  captchas.set(uuid, { uuid, answer: String(left + right), wrongSums: 0, uses: 0 });
  return { uuid, img: drawCaptcha(`${left}+${right}=?`).toString('base64') };
}

export function checkCaptcha(uuid: string, answer: string, maxUses = MAX_USES): void {
  const captcha = captchas.get(uuid) ?? refuse('算式已失效，请重新获取');
  const isRight = answer.trim() === captcha.answer;
  captcha[isRight ? 'uses' : 'wrongSums']++;
  if (captcha.wrongSums >= MAX_WRONG_SUMS || captcha.uses >= maxUses) captchas.delete(uuid);
  if (!isRight) refuse('算式结果不正确');
}
