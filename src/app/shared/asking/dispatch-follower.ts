import { Injectable, computed, effect, inject, signal, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Subject, Subscription, firstValueFrom, timer } from 'rxjs';
import { isOk, isSilent, type ApiResponse, type Data } from '@/records/api-response';
import { SOLVE_CODE, type SolveMessage } from '@/records/push-messages';
import { isLive, isRunningLesson, type NewQuestion, type QuestionInfo } from '@/records/question';
import { QuestionsService } from '@/services/api/questions.service';
import { Engagement } from '@/services/core/engagement';
import { GlobalData } from '@/services/core/global-data';
import type { Answer } from '@/services/core/http.service';
import { insist } from '@/services/core/insist';
import { PageLinks } from '@/services/core/page-link';
import { StateService } from '@/services/core/state.service';
import { LiveRooms } from '@/services/push/live-rooms';
import { PushService } from '@/services/push/push.service';
import { SolvePushes } from '@/services/push/solve-pushes';
import { Utils } from '@/services/utils/utils';
import { LastSteps } from '../last-steps';
import { OneAtATime } from '../one-at-a-time';
import type { Wish, WishOptions } from '../wish';
import type { DispatchManner } from './dispatch-manner';
import { DispatchPhases, type SearchClock } from './dispatch-phases';
import { forgetSearch, keepSearch, keptSearch, type Search } from './kept-search';

/** A search is among the user's newest questions. */
const NEWEST_OPEN = { state: '0', pageNum: 1, pageSize: 20, orderByColumn: 'create_time', isAsc: 'desc' } as const;
/** The server looks for a teacher for so long. */
const SEARCH_MS = 15 * 60_000;
/** Lets the teachers' apps take the cancelled offer away before the new one rings. */
const RE_ASK_MS = 1500;
const UNKNOWN_TEXT = '无法确认是否有提问正在派单，请检查网络后重试';

/** "replaced" is a cancel that makes way for a new question; "over" is an end that the server came to by itself. */
type Outcome = 'taken' | 'published' | 'cancelled' | 'replaced' | 'over';

export interface Ending {
  id: string;
  outcome: Outcome;
}

const isSearching = (question: QuestionInfo) => question.state === '0' && isLive(question);

/** Posts the user's one live question and follows it to its end, whichever screens come and go meanwhile. */
@Injectable({ providedIn: 'root' })
export class DispatchFollower {
  private readonly globalData = inject(GlobalData);
  private readonly engagement = inject(Engagement);
  private readonly links = inject(PageLinks);
  private readonly questions = inject(QuestionsService);
  private readonly rooms = inject(LiveRooms);
  private readonly state = inject(StateService);
  private readonly steps = inject(LastSteps);
  private readonly utils = inject(Utils);

  private readonly userId = computed(() => this.globalData.userProfile().userId);
  /** Without a running clock it may be over: the server refused to end it, or another device began it. */
  private readonly search = signal<Search | undefined>(undefined);
  private readonly hasFoundNobody = signal(false);
  private readonly asking = new OneAtATime();
  private readonly leaving = new OneAtATime();
  private readonly endings = new Subject<Ending>();
  /** While a question is on its way: the pushes that have overtaken its id. */
  private earlyPushes?: SolveMessage[];
  private lastAskedId?: string;
  /** Takes the alert that asks about the search away. */
  private alert?: AbortController;
  private freeUser?: () => void;
  /** Tries to end the search again after a silent line. */
  private leavingLater = Subscription.EMPTY;
  private resumeLeaving?: () => void;

  readonly phases = new DispatchPhases({
    publish: () => void this.publishQueue(),
    cancel: () => void this.cancelQuestion(),
    goOnUnseen: () => this.utils.showToast('9分钟内持续派单中,请留意'),
  });
  readonly questionId = computed(() => this.search()?.id);
  readonly headline = computed(() => {
    const manner = this.search()?.manner;
    return (this.hasFoundNobody() && manner?.nobodyHeadline) || manner?.headline;
  });
  /** While true, no question is taken. */
  readonly busy = computed(() => this.asking.busy() || this.leaving.busy());
  readonly ended = this.endings.asObservable();
  /** Settles once a search that a reload or a logout has interrupted runs again, or is known to be over. */
  resumed: Promise<void>;

  constructor() {
    inject(SolvePushes).follow((message) => this.onPushMessage(message));
    inject(PushService)
      .lineOpened.pipe(takeUntilDestroyed())
      .subscribe(() => this.catchUp());
    this.resumed = this.resume();
    let followedUser = this.userId();
    effect(() => {
      if (followedUser === this.userId()) return;
      followedUser = this.userId();
      this.earlyPushes = undefined;
      untracked(() => {
        this.drop();
        this.resumed = this.resume();
      });
    });
    effect(() => {
      const [search, clock] = [this.search(), this.phases.clock()];
      if (search && clock) keepSearch(untracked(this.userId), { ...search, ...clock });
    });
  }

  /**
   * Asks live, and toasts a refusal. Answers nothing if the question never left, since an earlier one stays. `wish` is
   * that of the screen on which it was asked.
   */
  askPost(
    question: NewQuestion,
    manner: DispatchManner,
    wish: Wish<Data<string>>,
  ): Promise<ApiResponse<Data<string>> | undefined> {
    // The asker says neither who is online nor how she looks, and what it costs may be read only at the second try.
    const { cfg, askerAvatar, money, agreedPrice, ...words } = question;
    // Then the search that runs is that of the silent try, and need not make way.
    const isRepeated = !this.search() && wish.isUnanswered(words);
    const post = () => {
      const findDone = this.finderFor(question, wish);
      return firstValueFrom(wish.post(this.questions.ask, question, { words, findDone }));
    };
    const ask = async () => {
      const early = (this.earlyPushes = []);
      let answer = await post();
      // The silent try has worked, but nothing has come of it: she asks once more.
      if (isRepeated && isOk(answer) && (await this.isOver(answer.data))) answer = await post();
      this.earlyPushes = undefined;
      if (isOk(answer)) this.follow(answer.data, manner, question, early);
      else this.utils.showToast(answer.msg);
      return answer;
    };
    // A search of another device that is unknown now would pass for this question at the next try.
    return isRepeated ? this.whenFree(ask) : this.afterMakingWay(manner, ask, { mustKnow: true });
  }

  /**
   * Runs `ask` once no search runs any more, which may need the user's word. Two paid searches never run at once. With
   * `mustKnow` it doesn't run while nobody can tell whether another device searches.
   */
  afterMakingWay<T>(manner: DispatchManner, ask: () => Promise<T>, { mustKnow = false } = {}): Promise<T | undefined> {
    return this.whenFree(async () => {
      const userId = this.userId();
      return (await this.makeWay(manner, mustKnow)) && userId === this.userId() ? ask() : undefined;
    });
  }

  /** Answers whether the server has cancelled it. */
  async cancelQuestion(outcome: 'cancelled' | 'replaced' = 'cancelled'): Promise<boolean> {
    const search = await this.leave((id) => this.questions.cancel({ id }), outcome);
    if (search?.manner.cancelledToast) this.utils.showToast(search.manner.cancelledToast);
    return !!search;
  }

  async cancelConfirm(): Promise<boolean> {
    return (await this.confirm('是否中止派单?')) && this.cancelQuestion();
  }

  /** For a screen that has cancelled a question by itself. Any question but the followed one changes nothing. */
  noteCancelled(questionId: string): void {
    if (questionId === this.questionId()) this.finish('cancelled');
  }

  private async whenFree<T>(ask: () => Promise<T>): Promise<T | undefined> {
    return this.leaving.busy() ? undefined : this.asking.run(ask);
  }

  /**
   * Finds the search of a try that begins now and has no answer. One that nobody gets any more is called off: the server
   * keeps it only for an app that may still make a task of it.
   */
  private finderFor({ imgUrl }: NewQuestion, wish: Wish<Data<string>>): WishOptions<Data<string>>['findDone'] {
    // By the device's own clock: the server's may be another, or in another zone.
    let since = Date.now();
    return async () => {
      const found = await this.findSearch();
      // What turns up later has begun later.
      if (!found) since = Date.now();
      if (!found || !isOk(found)) return found;
      const { id, imgUrl: picture } = found.data;
      // One with another picture has begun on another device since, and may still find somebody.
      const isOther = !!picture && picture !== imgUrl;
      if (isOther || Date.now() - since <= SEARCH_MS) return { code: 200, data: id };
      const answer = await firstValueFrom(this.questions.cancel({ id }));
      return isOk(answer) ? void wish.end() : answer;
    };
  }

  private async isOver(id: string): Promise<boolean> {
    const answer = await firstValueFrom(this.questions.loadQuestionInfo(id));
    return isOk(answer) && !isSearching(answer.data) && !isRunningLesson(answer.data);
  }

  private follow(id: string, manner: DispatchManner, question: NewQuestion, early: SolveMessage[]): void {
    const { imgUrl, batch, labelCode } = question;
    const canBecomeTask = manner.offersTask && !!imgUrl && batch !== '1';
    this.hasFoundNobody.set(false);
    this.steps.note('asker', labelCode);
    this.globalData.isFlash = true;
    this.run({ id, manner }, { canBecomeTask, start: Date.now() });
    early.forEach((message) => this.onPushMessage(message));
  }

  private run(search: Search, clock: SearchClock): void {
    this.search.set(search);
    this.lastAskedId = search.id;
    this.stop();
    this.freeUser = this.state.holdBusying();
    this.phases.start(clock);
  }

  private stop(): void {
    this.phases.stop();
    this.freeUser?.();
  }

  private async resume(): Promise<void> {
    const kept = keptSearch(this.userId());
    if (!kept) return;
    const { id, manner, ...clock } = kept;
    const search = { id, manner };
    this.search.set(search);
    this.freeUser = this.state.holdBusying();
    await this.lookAfter(search);
    if (search === this.search()) this.run(search, clock);
  }

  /** A push that a dead line has lost may never be repeated. */
  private catchUp(): void {
    const search = this.search();
    if (search && this.phases.clock()) void this.lookAfter(search);
  }

  /** Answers whether the push is this follower's business. */
  private onPushMessage(message: SolveMessage): boolean {
    const id = message.tid;
    this.earlyPushes?.push(message);
    if (id === this.questionId()) {
      if (message.code === SOLVE_CODE.taken) this.finish('taken');
      else if (message.code === SOLVE_CODE.nobody) this.hasFoundNobody.set(true);
      else if (message.code === SOLVE_CODE.cancelled) this.noteCancelled(id);
    }
    return !!this.earlyPushes || id === this.lastAskedId;
  }

  private async makeWay(manner: DispatchManner, mustKnow: boolean): Promise<boolean> {
    const wasLeaving = !this.leavingLater.closed;
    this.leavingLater.unsubscribe();
    const isKnown = !!this.phases.clock() || (await this.recall(manner));
    if (!this.search()) {
      if (isKnown || !mustKnow) return true;
      this.utils.showToast(UNKNOWN_TEXT);
      return false;
    }
    if (manner.searchingToast && this.phases.clock()) {
      this.utils.showToast(manner.searchingToast);
      return false;
    }
    if (!(await this.confirm('是否中止之前派单,重新提问?'))) {
      // Her "no" changes nothing, so what she has ended before still ends.
      if (wasLeaving) this.resumeLeaving?.();
      return false;
    }
    const [isCancelled] = await Promise.all([this.cancelQuestion('replaced'), firstValueFrom(timer(RE_ASK_MS))]);
    return isCancelled;
  }

  /** Asks the server whether the search still runs, or else another device's. Answers whether nothing is left in doubt. */
  private async recall(manner: DispatchManner): Promise<boolean> {
    const id = this.questionId();
    if (id) {
      const answer = await firstValueFrom(this.questions.loadQuestionInfo(id));
      if (isOk(answer) ? isSearching(answer.data) : isSilent(answer)) return true;
      this.forget();
    }
    const other = await this.findSearch();
    if (other && isOk(other)) this.search.set({ id: other.data.id, manner });
    return !other || !isSilent(other);
  }

  private async findSearch(): Promise<ApiResponse<Data<QuestionInfo>> | undefined> {
    const answer = await firstValueFrom(this.questions.loadAskerPage(NEWEST_OPEN));
    if (!isOk(answer)) return answer;
    const running = answer.rows.find(isSearching);
    return running && { code: 200, data: running };
  }

  private async publishQueue(): Promise<void> {
    const search = await this.leave((id) => this.questions.joinQueue({ id }), 'published');
    // The sheet that asked for it is still open, and counts for nothing.
    const isEngaged = this.rooms.isInRoom() || this.engagement.isAtScreen();
    if (search && !isEngaged) await this.links.go('chat', { questionId: search.id });
  }

  /** Stops the clock and asks the server to end the search. Answers the search if it agreed. */
  private leave(request: (id: string) => Answer, outcome: Outcome): Promise<Search | undefined> {
    return this.leaving.run(async () => {
      const search = this.search();
      if (!search) return undefined;
      this.stop();
      const answer = await firstValueFrom(request(search.id));
      if (search !== this.search()) return undefined;
      if (isOk(answer)) {
        this.finish(outcome);
        return search;
      }
      this.utils.showToast(answer.msg);
      await this.lookAfter(search);
      if (isSilent(answer) && search === this.search()) this.leaveLater(search, request, outcome);
      return undefined;
    });
  }

  /** A search that she has ended would lead her into a lesson after all. But her sheet stays: she may use it again. */
  private leaveLater(search: Search, request: (id: string) => Answer, outcome: Outcome): void {
    const isDue = () => search === this.search();
    this.resumeLeaving = () => {
      if (!isDue()) return;
      this.leavingLater = insist(() => request(search.id), isDue).subscribe((answer) => {
        if (!isDue()) return;
        if (isOk(answer)) this.finish(outcome === 'published' ? outcome : 'over');
        else void this.lookAfter(search);
      });
    };
    this.resumeLeaving();
  }

  /** The question goes on guarding, unless the server says that its search is over. */
  private async lookAfter(search: Search): Promise<void> {
    const answer = await firstValueFrom(this.questions.loadQuestionInfo(search.id));
    if (search !== this.search() || !isOk(answer) || isSearching(answer.data)) return;
    // Then the push was lost, and a teacher sits in the room alone.
    const isTaken = isRunningLesson(answer.data);
    this.finish(isTaken ? 'taken' : 'over');
    // With another device she may have gone there already, and would lose the room to this one.
    if (isTaken && !answer.data.timing?.isReaderIn && !this.rooms.mustStay())
      await this.rooms.enterQuestion({ tid: search.id, channelCode: answer.data.channelCode }, '0');
  }

  private async confirm(message: string): Promise<boolean> {
    if (this.alert) return false;
    const search = this.search();
    const { signal } = (this.alert = new AbortController());
    const answer = this.utils.confirm('提问正在派单', message, '确认', '取消', signal);
    const isConfirmed = await answer.finally(() => (this.alert = undefined));
    return isConfirmed && search === this.search();
  }

  private finish(outcome: Outcome): void {
    const id = this.questionId();
    this.forget();
    // She has thought better of it, and reads on where she was.
    if (outcome === 'cancelled') this.steps.take('asker');
    this.globalData.isFlash = true;
    // It would go on offering to stop what has ended.
    this.alert?.abort();
    if (id) this.endings.next({ id, outcome });
  }

  private forget(): void {
    forgetSearch(this.userId());
    this.drop();
  }

  private drop(): void {
    this.stop();
    this.search.set(undefined);
  }
}
