import type { AnswererState, UserAnswerer } from '@/records/answerer';

export interface EmptyNotice {
  line?: string;
  /** A second line, which leads to the answerer's labels. */
  wayOut?: string;
}

type Identity = Pick<UserAnswerer, 'labelName' | 'state'>;

/** Why an answerer's list is empty. Somebody who answers for their family needs no qualification and is not pressed for one. */
export function emptyNotice(
  identities: readonly Identity[],
  name: string | undefined,
  hasBoundUsers: boolean,
): EmptyNotice {
  const has = (wanted: AnswererState) =>
    identities.some(({ labelName, state }) => labelName === name && state === wanted);
  if (!hasBoundUsers) {
    // Beside certified labels a new one would seem to be in review, and nobody would ever review it.
    const shown = identities.filter(({ labelName }) => labelName === name);
    if ((shown.length ? shown : identities).every(({ state }) => state === '0'))
      return { line: '您未提交审核', wayOut: '快去提交吧' };
    if (has('1')) return { line: '申请正在审核中', wayOut: '将在3个工作日内完成' };
    if (has('-1')) return { line: '抱歉，您的申请被退回', wayOut: '请更新审核资料' };
  }
  return name && !has('2') ? { line: '待认证审核' } : {};
}
