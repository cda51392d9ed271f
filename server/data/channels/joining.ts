import { refuse } from '../../frame/operation';
import { timeText } from '../../frame/time';
import { answererOf } from '../identities';
import { placeOf } from '../labels';
import { inform } from '../notices';
import { isBlacklisted } from '../rosters';
import { faceOf } from '../users';
import { SENDER, labelsOf, requireChannel, requireOwned, type Channel } from './channels';
import { giveUp, headcount, isApproved, isRefused, members, rowsOf, type Member } from './members';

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
  if (isBlacklisted(channel.userId, seat.userId)) refuse('双方在黑名单中，不能加入');
  if (seat.role === 'answerer') requireQualified(seat, labelCodes);
  const rows = [...rowsOf(seat), ...rowsOf({ ...seat, isGivenUp: true })];
  const due = [...new Set(labelCodes)]
    .map((labelCode) => ({ labelCode, former: rows.find((row) => row.labelCode === labelCode) }))
    .filter(({ former }) => !former || former.state === '-1');
  if (!due.length) return;
  requirePlace(channel, seat);
  const isAudited = channel.verifyFlag[seat.role === 'answerer' ? 0 : 1] === '1';
  if (isAudited && !proof.pictures.length) refuse('请先上传图片资料');
  if (isAudited && !proof.auditMind) refuse('请填写申请描述');
  const state = isAudited || rows.some(isRefused) ? '1' : '2';
  for (const { labelCode, former } of due) {
    const again = former && { id: former.id, wasRefused: true };
    members.add({ ...again, ...seat, labelCode, ...proof, state, createTime: timeText() });
  }
  if (state === '2') return;
  const list = seat.role === 'asker' ? '学生' : '老师';
  const title = `${faceOf(seat.userId).name}申请加入频道“${channel.name}”`;
  inform(channel.userId, SENDER, title, `请在频道详情的“${list}”中审核。`);
}

/** The owner passes or rejects rows, in whatever state they are. */
export function audit(ownerId: string, seat: Seat, verdicts: Verdict[], remark: string): void {
  const channel = requireOwned(seat.channelCode, ownerId);
  if (!verdicts.length) refuse('请至少选择一个标签');
  if (verdicts.some(({ state }) => state === '2')) requirePlace(channel, seat);
  const changed = verdicts.filter(({ labelCode, state }) => {
    const row = rowsOf({ ...seat, labelCode }).at(0) ?? refuse('申请不存在');
    members.update(row.id, { state, remark, wasRefused: false });
    return row.state !== state || (row.remark ?? '') !== remark;
  });
  for (const state of ['2', '-1'] as const) {
    const decided = changed.filter((verdict) => verdict.state === state);
    if (decided.length) tellVerdict(channel, seat, decided, remark);
  }
}

/** Whoever leaves takes their rows along; those of somebody whom the owner removes stay, as "-1". */
export function vacate(callerId: string, seat: Seat): void {
  const isLeaving = callerId === seat.userId;
  if (!isLeaving) requireOwned(seat.channelCode, callerId);
  const rows = rowsOf(seat);
  if (!rows.length) refuse('不是该频道的成员');
  if (isLeaving) return rows.forEach(giveUp);
  for (const { id } of rows) members.update(id, { state: '-1' });
  if (rows.every(({ state }) => state === '-1')) return;
  const channel = requireChannel(seat.channelCode);
  informMember(channel, seat, `您已被移出频道“${channel.name}”`, '您可以重新申请，由频道主审核。');
}

/** An answerer takes back one label. */
export function withdraw(userId: string, id: string): void {
  giveUp(rowsOf({ id, userId, role: 'answerer' }).at(0) ?? refuse('申请不存在'));
}

/** The channel's name and the remarks are its owner's words, which a black list keeps from the member. */
function informMember({ userId: ownerId }: Channel, { userId }: Seat, title: string, text: string): void {
  if (!isBlacklisted(ownerId, userId)) inform(userId, SENDER, title, text);
}

function tellVerdict(channel: Channel, seat: Seat, verdicts: Verdict[], remark: string): void {
  const isPassed = verdicts[0].state === '2';
  const labelNames = seat.role === 'answerer' ? verdicts.map(({ labelCode }) => placeOf(labelCode).labelName) : [];
  const title = `频道“${channel.name}”的${labelNames.join('、')}申请${isPassed ? '已通过' : '未通过'}`;
  const next = isPassed ? welcome(seat) : wayBack(seat);
  informMember(channel, seat, title, [remark, next].filter(Boolean).join('\n'));
}

/** What a new member can do. Who asks is offered the channel only under its labels, and may not follow them yet. */
function welcome({ channelCode, role }: Seat): string {
  if (role === 'answerer') return '可以承接该频道的提问了。';
  return `提问时先选标签（${labelsOf(channelCode).map(fullNameOf).join('、')}），再选该频道。`;
}

/** Whoever is in with another label, or waits for it, is offered no application, but stays before the owner's eyes. */
function wayBack(seat: Seat): string {
  return rowsOf(seat).every(({ state }) => state === '-1') ? '您可以重新申请。' : '频道主可以重新审核。';
}

/** With its scene, since several have labels of the same name. */
function fullNameOf(labelCode: string): string {
  const { sceneName, labelName } = placeOf(labelCode);
  return sceneName + labelName;
}

function requireQualified({ channelCode, userId }: Seat, labelCodes: string[]): void {
  if (!labelCodes.length) refuse('请至少选择一个标签申请');
  for (const labelCode of labelCodes) {
    if (!labelsOf(channelCode).includes(labelCode)) refuse('该频道没有这个标签');
    if (answererOf(userId, labelCode)?.state !== '2') refuse(`您尚未通过“${fullNameOf(labelCode)}”的认证`);
  }
}

/** Somebody who has a place already needs no second one for a further label. */
function requirePlace({ id, askerQuota, answererQuota }: Channel, seat: Seat): void {
  const quota = seat.role === 'asker' ? askerQuota : answererQuota;
  if (!isApproved(seat) && headcount(id, seat.role) >= quota) refuse('频道人数已满');
}
