import { randomBytes, scryptSync, timingSafeEqual } from 'node:crypto';
import { Attempts } from '../../frame/attempts';
import { refuse } from '../../frame/operation';
import { Kind, type Stored } from '../../frame/store';

const MIN_LENGTH = 6;

/** Kept under the user's id but apart from the account, so that no answer made of an account can carry it. */
interface Password extends Stored {
  salt: string;
  hash: string;
}

const passwords = new Kind<Password>('password', { owners: ['id'] });
const wrongPasswords = new Attempts('密码错误次数过多');

const hashOf = (password: string, salt: string) => scryptSync(password, salt, 32);

export function setPassword(userId: string, password: string, repeated: string): void {
  if (password.length < MIN_LENGTH) refuse(`请至少输入${MIN_LENGTH}位的密码`);
  if (password !== repeated) refuse('两次密码输入不一致');
  const salt = randomBytes(16).toString('hex');
  passwords.remove(userId);
  passwords.add({ id: userId, salt, hash: hashOf(password, salt).toString('hex') });
}

export function checkPassword(userId: string, password: string, address: string): void {
  wrongPasswords.check(userId, address);
  const { salt, hash } = passwords.get(userId) ?? refuse('您还没有设置密码，请先用短信验证码重置密码');
  if (timingSafeEqual(hashOf(password, salt), Buffer.from(hash, 'hex'))) return wrongPasswords.succeed(userId, address);
  wrongPasswords.count(userId, address);
  refuse('原密码不正确');
}
