import { refuse } from '../../frame/operation';
import { timeText } from '../../frame/time';
import { tellNews } from '../../push/news';
import { answererOf } from '../identities';
import { faceOf } from '../users';
import { labelsOf, requireChannel, requireOwned, type Channel } from './channels';
import { headcount, isApproved, members, rowsOf, type Member } from './members';

/** One person in one role of a channel. */
export type Seat = Pick<Member, 'channelCode' | 'userId' | 'role'>;
export type Proof = Pick<Member, 'auditMind' | 'pictures'>;
export type Verdict = Pick<Member, 'labelCode' | 'state'>;

/** An asker's one row has no label. */
export const NO_LABEL = '';

/** Opens a row for each label that has none or a rejected one. All other rows stay as they are. */
export function apply(seat: Seat, labelCodes: string[], proof: Proof): void {
  const channel = requireChannel(seat.channelCode);
  if (channel.userId === seat.userId) refuse('频道主无需申请加入');
  if (seat.role === 'answerer') requireQualified(seat, labelCodes);
  const due = labelCodes.filter((labelCode) => rowsOf({ ...seat, labelCode }).every(({ state }) => state === '-1'));
  if (!due.length) return;
  requirePlace(channel, seat);
  const needsProof = isAudited(channel, seat.role);
  if (needsProof && !proof.pictures.length) refuse('请先上传图片资料');
  if (needsProof && !proof.auditMind) refuse('请填写申请描述');
  const rows = [...new Set(due)].map((labelCode) => {
    const id = rowsOf({ ...seat, labelCode }).at(0)?.id;
    // Whom the owner has rejected or removed comes back only with his consent.
    const state = needsProof || id ? '1' : '2';
    return members.add({ id, ...seat, labelCode, ...proof, state, createTime: timeText() });
  });
  if (rows.some(({ state }) => state === '1'))
    tellNews(
      channel.userId,
      '频道',
      `${faceOf(seat.userId).name}申请加入频道“${channel.name}”`,
      '请在频道详情中审核。',
    );
}

/** The owner passes or rejects rows, in whatever state they are. */
export function audit(ownerId: string, seat: Seat, verdicts: Verdict[], remark: string): void {
  const channel = requireOwned(seat.channelCode, ownerId);
  if (!verdicts.length) refuse('请至少选择一个标签');
  if (verdicts.some(({ state }) => state === '2')) requirePlace(channel, seat);
  for (const { labelCode, state } of verdicts) {
    const { id } = rowsOf({ ...seat, labelCode }).at(0) ?? refuse('申请不存在');
    members.update(id, { state, remark });
  }
  const outcome = verdicts.some(({ state }) => state === '2') ? '已通过' : '未通过';
  tellNews(seat.userId, '频道', `频道“${channel.name}”的申请${outcome}`, remark);
}

/** Whoever leaves takes their rows along; those of somebody whom the owner removes stay, as "-1". */
export function vacate(callerId: string, seat: Seat): void {
  const isLeaving = callerId === seat.userId;
  if (!isLeaving) requireOwned(seat.channelCode, callerId);
  const rows = rowsOf(seat);
  if (!rows.length) refuse('不是该频道的成员');
  for (const row of rows) {
    if (isLeaving) giveUp(row);
    else members.update(row.id, { state: '-1' });
  }
}

/** An answerer takes back one label. */
export function withdraw(userId: string, id: string): void {
  giveUp(rowsOf({ id, userId, role: 'answerer' }).at(0) ?? refuse('申请不存在'));
}

/** Where nobody audits, only whom the owner has removed has a row that isn't approved. Without it they would walk back in. */
function giveUp({ id, state, channelCode, role }: Readonly<Member>): void {
  if (state === '2' || isAudited(requireChannel(channelCode), role)) members.remove(id);
  else members.update(id, { state: '-1' });
}

function isAudited({ verifyFlag }: Channel, role: Member['role']): boolean {
  return verifyFlag[role === 'answerer' ? 0 : 1] === '1';
}

function requireQualified({ channelCode, userId }: Seat, labelCodes: string[]): void {
  if (!labelCodes.length) refuse('请至少选择一个标签申请');
  for (const labelCode of labelCodes) {
    if (!labelsOf(channelCode).includes(labelCode)) refuse('该频道没有这个标签');
    if (answererOf(userId, labelCode)?.state !== '2') refuse('您尚未通过该标签的认证');
  }
}

/** Somebody who has a place already needs no second one for a further label. */
function requirePlace({ id, askerQuota, answererQuota }: Channel, seat: Seat): void {
  const quota = seat.role === 'asker' ? askerQuota : answererQuota;
  if (!isApproved(seat) && headcount(id, seat.role) >= quota) refuse('频道人数已满');
}
