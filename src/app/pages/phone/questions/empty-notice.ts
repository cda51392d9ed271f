import type { UserAnswerer } from '@/records/answerer';

export interface EmptyNotice {
  line?: string;
  /** A second line, which leads to the answerer's labels. */
  wayOut?: string;
}

type Identity = Pick<UserAnswerer, 'labelName' | 'state'>;

/** Why an answerer's list is empty. Who answers only for their family needs no qualification and is not pressed for one. */
export function emptyNotice(
  identities: readonly Identity[],
  name: string | undefined,
  hasBoundUsers: boolean,
): EmptyNotice {
  const states = identities.filter(({ labelName }) => labelName === name).map(({ state }) => state);
  const isInReview = states.includes('1');
  if (hasBoundUsers && identities.every(({ state }) => state !== '2')) return isInReview ? { line: '待认证审核' } : {};
  if (states.every((state) => state === '0')) return { line: '您未提交审核', wayOut: '快去提交吧' };
  if (isInReview) return { line: '申请正在审核中', wayOut: '将在3个工作日内完成' };
  return states.includes('-1') ? { line: '抱歉，您的申请被退回', wayOut: '请更新审核资料' } : {};
}
