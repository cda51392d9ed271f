import type { Signal } from '@angular/core';
import type { People, Person } from '@/pages/common/questions/people';
import type { QuestionList } from '@/pages/common/questions/question-list';
import type { PageName } from '@/services/core/page-link';
import type { Readable } from '@/shared/reading';
import type { QuestionPane } from './question-pane';

/** A workspace shows this many questions, and has no way to more. */
export const LIST_LENGTH = 20;

export interface LabelRow {
  key: string;
  name: string;
  scene: string;
  isChosen: boolean;
  isCharity: boolean;
  /** The level, or how the review stands. */
  standing?: string;
}

export interface ChannelRow {
  id: string;
  channelName: string;
  standing?: string;
}

/** The query of a workspace's address. */
export interface WorkspaceQuery {
  /** A question for the chat pane. It counts only together with `isFlash`. */
  relationId?: string;
}

/** What a role brings to the frame. */
export interface Workspace {
  readonly ownPage: PageName;

  readonly labelRows: Signal<LabelRow[]>;
  readonly labelRead: Readable;
  selectLabel(key: string): void;
  openLabels(): void;

  readonly channelRows: Signal<ChannelRow[]>;
  readonly mayAddChannel: Signal<boolean>;
  openChannels(): void;

  readonly people: People;
  readonly showsPeople: Signal<boolean>;
  selectPerson(person: Person): void;

  readonly list: QuestionList;
  readonly pane: QuestionPane;

  /** What is on screen stays meanwhile. */
  load(): void;
}

const REVIEW_NAMES: Partial<Record<string, string>> = { '0': '审核中', '1': '审核中', '-1': '已退回' };

/** What a label says while it isn't certified. */
export function reviewName({ state }: { state: string }): string | undefined {
  return REVIEW_NAMES[state];
}
