import { randomInt, randomUUID } from 'node:crypto';
import type { CaptchaImage } from '@/records/user';
import { drawCaptcha } from './captcha-picture';
import { Expiring } from '../../frame/expiring';
import { refuse } from '../../frame/operation';
import { MINUTE } from '../../frame/time';

/** Registration and password reset show one picture per visit, so it outlives a slip and a sent message. */
const MAX_TRIES = 8;

export const captchas = new Expiring<{ uuid: string; answer: string; tries: number }>(5 * MINUTE);

export function newCaptcha(): CaptchaImage {
  const [left, right, uuid] = [randomInt(1, 10), randomInt(1, 10), randomUUID()];
  captchas.set(uuid, { uuid, answer: String(left + right), tries: 0 });
  return { uuid, img: drawCaptcha(`${left}+${right}=?`).toString('base64') };
}

export function checkCaptcha(uuid: string, answer: string): void {
  const captcha = captchas.get(uuid) ?? refuse('算式已失效，请重新获取');
  if (++captcha.tries >= MAX_TRIES) captchas.delete(uuid);
  if (answer.trim() !== captcha.answer) refuse('算式结果不正确');
}
