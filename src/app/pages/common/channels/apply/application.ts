import { MAX_PROOF_PICTURES } from '@/records/answerer';
import type { Role } from '../member-rows';

/** What an applicant has entered. */
export interface Application {
  role: Role;
  needsProof: boolean;
  pictures: readonly string[];
  auditMind: string;
  labelCodes: readonly string[];
}

/** The first thing that keeps an application from being sent, if anything does. */
export function obstacleOf({ role, needsProof, pictures, auditMind, labelCodes }: Application): string | undefined {
  const picture = needsProof && !pictures.length ? '请先上传图片资料' : undefined;
  const text = needsProof && !auditMind.trim() ? '请填写申请描述' : undefined;
  if (role === 'stu') return picture ?? text;
  const excess = pictures.length > MAX_PROOF_PICTURES ? `最多只能上传${MAX_PROOF_PICTURES}张资料图片` : undefined;
  return text ?? picture ?? excess ?? (labelCodes.length ? undefined : '请至少选择一个标签申请');
}
