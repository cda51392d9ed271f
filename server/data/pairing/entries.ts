import type { DravelonCertifierInfo, RosterApplication } from '@/records/dravelon';
import { onDeadline } from '../../frame/deadlines';
import { refuse } from '../../frame/operation';
import { reviewEndFromNow } from '../../frame/settings';
import { Kind, type Stored } from '../../frame/store';
import { timeText } from '../../frame/time';

/** A pupil's application to the public roster, under the pupil's user id. */
export interface Entry extends Stored, RosterApplication {
  /** Awaiting review, approved, rejected. */
  state: '1' | '3' | '-1';
  updateTime: string;
  /** When the running review ends, in milliseconds. */
  reviewEnd?: number;
}

/** What somebody attests about the pupil of an entry. */
export interface Statement extends Stored, DravelonCertifierInfo {
  rosterId: string;
}

export const entries = new Kind<Entry>('dravelonRoster', { owners: ['id'] });
export const statements = new Kind<Statement>('dravelonCertifier', { owners: ['rosterId'] });

// No staff reviews here: any picture counts as proof.
onDeadline(
  entries,
  ({ reviewEnd }) => reviewEnd,
  ({ id, pics }) => entries.update(id, { state: pics ? '3' : '-1', updateTime: timeText(), reviewEnd: undefined }),
);

export function isApproved({ state }: Entry): boolean {
  return state === '3';
}

/** Each submission starts the review anew. */
export function submitEntry(userId: string, application: RosterApplication): void {
  const earlier = entries.get(userId);
  if (earlier && isApproved(earlier)) refuse('申请已审核通过，不能再修改');
  const submitted = { ...application, state: '1', updateTime: timeText(), reviewEnd: reviewEndFromNow() } as const;
  if (earlier) entries.update(userId, submitted);
  else entries.add({ id: userId, ...submitted });
}

/** A pupil's entry, if it is approved or the viewer's own. */
export function entryVisibleTo(viewerId: string, pupilId: string): Readonly<Entry> | undefined {
  const entry = entries.get(pupilId);
  return entry && (entry.id === viewerId || isApproved(entry)) ? entry : undefined;
}
