import { DestroyRef, computed, effect, inject, signal, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Subject } from 'rxjs';
import type { PageQuery } from '@/records/api-response';
import { SOLVE_CODE, type SolveMessage } from '@/records/push-messages';
import { isRunningLesson, type ListedQuestion, type QuestionInfo } from '@/records/question';
import { QuestionsService } from '@/services/api/questions.service';
import { GlobalData } from '@/services/core/global-data';
import { PageLinks } from '@/services/core/page-link';
import { LiveRooms } from '@/services/push/live-rooms';
import { PushService } from '@/services/push/push.service';
import { PagedList } from '@/shared/lists/paged-list';
import { Reading } from '@/shared/reading';

/** The part that the user plays in a list's questions. */
export type Side = 'asker' | 'answerer';

export interface QuestionListOptions {
  pageSize?: number;
  /** The states that are listed, joined by commas; empty for all. */
  state?: string;
  orderByColumn?: string;
  /** False for a list that shows no unread marks and leaves pushes to the others. */
  isLive?: boolean;
}

export interface QuestionFilter {
  labelCode?: string;
  labelName?: string;
  /** The other party. */
  partnerId?: string;
}

const SIDES = {
  asker: { other: 'answerer', source: 'loadAskerPage', initiator: '0' },
  answerer: { other: 'asker', source: 'loadAnswererPage', initiator: '1' },
} as const;
const DEFAULTS = {
  pageSize: 10,
  state: '0,1,2,3,4,-1,-2',
  orderByColumn: 'create_time',
  isLive: true,
};
const UNREAD_PAGE = { pageNum: 1, pageSize: 100, total: 0 };

/** The other party of a question. All is empty while nobody has taken it. */
export function partnerOf(question: QuestionInfo, side: Side): { id: string; name: string; avatar: string } {
  const { other } = SIDES[side];
  return { id: question[`${other}Id`], name: question[`${other}Name`], avatar: question[`${other}Avatar`] };
}

/** The questions that the user has asked or answered, with their unread marks and the way back into each. */
export class QuestionList extends PagedList<ListedQuestion> {
  private readonly globalData = inject(GlobalData);
  private readonly links = inject(PageLinks);
  private readonly questions = inject(QuestionsService);
  private readonly rooms = inject(LiveRooms);

  private readonly shownFilter = signal<QuestionFilter | undefined>(undefined);
  private readonly isLive: boolean;
  private readonly queue = new Reading(
    () => this.questions.mineQueue({ ...UNREAD_PAGE, [`${this.side}Id`]: this.globalData.getUserProfile().userId }),
    { isQuiet: true },
  );
  private readonly unreadIds = computed(() => {
    const unread = this.queue.value()?.rows.filter((row) => row[`${this.side}Flag`] === '0');
    return new Set(unread?.map(({ questionId }) => questionId));
  });
  private readonly pageLoads = new Subject<void>();

  /** Missing while no label is chosen. */
  readonly filter = this.shownFilter.asReadonly();
  /** How many of the rows had unread messages when they were loaded. */
  readonly unreadCount = computed(() => this.rows().filter(({ answererFlag }) => answererFlag === '0').length);
  /** Emits once a page stands in `rows`. */
  readonly loaded = this.pageLoads.asObservable();

  constructor(
    readonly side: Side,
    options: QuestionListOptions = {},
  ) {
    const { state, isLive, ...paging } = { ...DEFAULTS, ...options };
    super((query) => this.loadQuestionPage({ ...query, state }), { ...paging, onPage: () => this.afterPage() });
    this.isLive = isLive;
    this.listen();
    if (isLive) this.followLine();
    inject(DestroyRef).onDestroy(() => this.globalData.removeEventListener('EVNET_SOLVE', this.onPushMessage));
  }

  /** Starts at the first page, or under the filter in use reloads. */
  show(filter: QuestionFilter): void {
    const shown = this.filter();
    const isSame =
      shown && (['labelCode', 'labelName', 'partnerId'] as const).every((key) => shown[key] === filter[key]);
    this.shownFilter.set(filter);
    if (isSame) this.reload();
    else this.reset();
  }

  override reload(): void {
    if (this.filter()) super.reload();
  }

  /** For a user who has no label any more. */
  override clear(): void {
    this.shownFilter.set(undefined);
    super.clear();
  }

  /** Shows a question that was just asked until the next load, whatever the filter says. */
  putFirst(question: ListedQuestion): void {
    this.append(question, { atTop: true });
  }

  /** Takes the pushes, which another list may have had meanwhile. Only answerers are told that a question is closed. */
  listen(): void {
    if (this.side === 'answerer' && this.isLive) this.globalData.addEventListener('EVNET_SOLVE', this.onPushMessage);
  }

  isUnread({ id }: QuestionInfo): boolean {
    return this.unreadIds().has(id);
  }

  async open(question: QuestionInfo): Promise<void> {
    await (isRunningLesson(question) ? this.rejoinRoom(question) : this.links.go('chat', { questionId: question.id }));
  }

  rejoinRoom({ id, channelCode }: QuestionInfo): Promise<void> {
    return this.rooms.enterQuestion({ tid: id, channelCode }, SIDES[this.side].initiator);
  }

  /** Makes up for what the user was sent while the line was down: on screen at once, under another page once it is seen. */
  private followLine(): void {
    const isBehind = signal(false);
    inject(PushService)
      .lineOpened.pipe(takeUntilDestroyed())
      .subscribe(() => isBehind.set(true));
    effect(() => {
      // On a slow line an answer that is on its way must not be given up for another.
      if (!isBehind() || this.state() === 'loading' || this.state() === 'reloading') return;
      isBehind.set(false);
      untracked(() => this.reload());
    });
  }

  private loadQuestionPage(query: PageQuery & { state: string }) {
    const { other, source } = SIDES[this.side];
    const { partnerId, ...label } = this.filter() ?? {};
    return this.questions[source]({ ...query, ...label, [`${other}Id`]: partnerId });
  }

  private afterPage(): void {
    this.loadUnread();
    this.pageLoads.next();
  }

  private loadUnread(): void {
    if (this.isLive && this.rows().length) void this.queue.reload();
  }

  private readonly onPushMessage = ({ code }: SolveMessage): void => {
    if (code === SOLVE_CODE.closed) this.reload();
  };
}
