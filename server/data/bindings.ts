import type { BindingInfo } from '@/records/user';
import { refuse } from '../frame/operation';
import { Kind, type Stored } from '../frame/store';
import { MINUTE, addMonths, timeOf } from '../frame/time';
import { areSigned } from './signings';
import { faceOf, users } from './users';

const FIXED_MONTHS = 3;
const PEEK_TIME = MINUTE;

/** One user has named another as family, at `createTime`. The partner is never asked. */
export interface Binding extends Stored {
  userId: string;
  partnerId: string;
  /** When each of the partner's unanswered peeks ends, in milliseconds. */
  peekEnds?: number[];
}

export const bindings = new Kind<Binding>('binding', { owners: ['userId', 'partnerId'] });
const bindingsOf = bindings.index(({ userId }) => [userId]);

/** Whether either has bound the other. */
export function areBound(one: string, other: string): boolean {
  return hasBound(one, other) || hasBound(other, one);
}

/** Whether the user has bound this partner, and so trusts them: anybody can bind a stranger's child. */
export function hasBound(userId: string, partnerId: string): boolean {
  return !!bindingOf(userId, partnerId);
}

/** Binds a partner in place of the user's former one. */
export function bind(userId: string, partnerId: string): void {
  if (!partnerId) refuse('请输入账号');
  if (!users.get(partnerId)) refuse('该账号不存在');
  if (partnerId === userId) refuse('不能绑定自己');
  const former = bindings.find((binding) => binding.userId === userId);
  if (former?.partnerId === partnerId) return;
  if (former && isFixed(former)) refuse('绑定成功后，三个月不可修改');
  if (areSigned(userId, partnerId)) refuse('存在签约答疑关系，不可绑定');
  if (former) bindings.remove(former.id);
  bindings.add({ userId, partnerId });
}

/** Only who was bound may ask for a picture. */
export function askForPeek(partnerId: string, userId: string): void {
  const binding = bindingOf(userId, partnerId) ?? refuse('对方没有绑定您的账号');
  bindings.update(binding.id, { peekEnds: [...openPeeks(binding), Date.now() + PEEK_TIME] });
}

export function answerPeek(userId: string, partnerId: string): void {
  const binding = bindingOf(userId, partnerId) ?? refuse('对方不是您的关联账号');
  const [oldest, ...peekEnds] = openPeeks(binding);
  if (!oldest) refuse('对方没有请求查看');
  bindings.update(binding.id, { peekEnds });
}

export function bindingInfo({ id, userId, partnerId }: Binding): BindingInfo {
  const { name: userName, avatar: userAvatar } = faceOf(userId);
  const { name: partnerName, avatar: partnerAvatar } = faceOf(partnerId);
  return { id, kinds: 'P', userId, userName, userAvatar, partnerId, partnerName, partnerAvatar };
}

function bindingOf(userId: string, partnerId: string): Readonly<Binding> | undefined {
  return bindingsOf(userId).find((binding) => binding.partnerId === partnerId);
}

function isFixed({ createTime }: Binding): boolean {
  return Date.now() < addMonths(timeOf(createTime), FIXED_MONTHS);
}

function openPeeks({ peekEnds = [] }: Binding): number[] {
  return peekEnds.filter((end) => end > Date.now());
}
