/*
 * Offers typed calls for two connected things: questions under `/velko/questions`, and the tasks
 * made of them under `/velko/questionsQueue`, with replies and chats beside them. Pages are read
 * with GET and changes go out as POST. The members pass their arguments on and return the answer
 * untouched. They keep no state and enforce no order, so starting, updating and stopping a timing
 * in turn is up to the caller.
 */
import { Injectable, inject } from '@angular/core';
import type { Data, Once, Page, PageQuery } from '@/records/api-response';
import { HttpService, path, type RequestOptions } from '@/services/core/http.service';
import {
  type ChannelQuestion,
  type Evaluation,
  type ListedQuestion,
  type NewQuestion,
  type NewQuestionChatLog,
  type QuestionChatLog,
  type QuestionInfo,
  type QuestionQueueItem,
  type QuestionReply,
  type LessonTime,
  type Timing,
  type TimingFlag,
} from '@/records/question';
import type { Maybe } from '@/basics/values';

/**
 * Which row the id names depends on the call: a question for `loadQuestionInfo`, a row of the
 * queue for `grabQueue`.
 */
type Id = { id: string };
/**
 * For calls outside `/velko/questions` that name the question itself, so that its id can't be
 * passed by mistake where `id` is wanted.
 */
type QuestionId = { questionId: string };
type Tasks = Page<QuestionQueueItem>;
/** `labelCode` and `state` may hold several codes, joined by commas. */
type Query = PageQuery &
  Partial<Record<'askerId' | 'answererId' | 'labelCode' | 'labelName' | 'channelCode' | 'state', string>>;

/** Questions, their queue of tasks, their recorded explanations and their chats. */
@Injectable({ providedIn: 'root' })
export class QuestionsService {
  private readonly http = inject(HttpService);

  /**
   * `applyQueue` takes the same body but posts it to the queue, so the choice of member decides
   * where a new question goes.
   */
  ask = (body: Once<NewQuestion>) => this.http.post<Data<string>>('/velko/questions/ask', body);
  cancel = (body: Id) => this.http.post('/velko/questions/cancel', body);
  grab = (body: Id) => this.http.post('/velko/questions/grab', body);
  reject = (body: Id) => this.http.post('/velko/questions/reject', body);
  /**
   * The id becomes part of the address here, through the `path` tag, instead of going into a query
   * or a body.
   */
  loadQuestionInfo = (id: string) => this.http.get<Data<QuestionInfo>>(path`/velko/questions/${id}`);
  loadAskerPage = (query: Query) => this.http.get<Page<ListedQuestion>>('/velko/questions/asker', query);
  loadAnswererPage = (query: Query) => this.http.get<Page<ListedQuestion>>('/velko/questions/answerer', query);
  loadChannelPage = (query: Query) => this.http.get<Page<ChannelQuestion>>('/velko/questions/channel', query);
  /**
   * Here and in `stopTiming` every field of the answer is optional, so `data` has to be checked
   * before the lesson time is read.
   */
  startTiming = (body: Omit<Timing, 'pauseSeconds'>) =>
    this.http.post<Partial<Data<LessonTime>>>('/velko/questions/startTiming', body);
  stopTiming = (body: Timing) => this.http.post<Partial<Data<LessonTime>>>('/velko/questions/stopTiming', body);
  /**
   * Leaves out `initiator`, which starting and stopping require, but needs `pauseSeconds`, which
   * starting leaves out.
   */
  updateTiming = (body: Omit<Timing, 'initiator'>) => this.http.post('/velko/questions/updateTiming', body);
  pauseTiming = (body: Omit<Timing, 'initiator'> & { timingFlag: TimingFlag }) =>
    this.http.post('/velko/questions/pauseTiming', body);
  complete = (body: Id) => this.http.post('/velko/questions/complete', body);
  evaluate = (body: Once<Evaluation>) => this.http.post('/velko/questions/evaluate', body);
  deleteQuestion = (body: Id) => this.http.post('/velko/questions/delete', body);

  applyQueue = (body: Once<NewQuestion>) => this.http.post<Data<string>>('/velko/questionsQueue/apply', body);
  joinQueue = (body: Id) => this.http.post('/velko/questionsQueue/joinQueue', body);
  /**
   * Wants `questionId`, while `joinQueue` and `grabQueue` beside it want `id`.
   */
  cancelQueue = (body: QuestionId) => this.http.post('/velko/questionsQueue/cancel', body);
  rewardQueue = (body: Once<Id & { reward: number }>) => this.http.post('/velko/questionsQueue/reward', body);
  /** Takes the id of the queue's row, not the question's. */
  grabQueue = (body: Id) => this.http.post('/velko/questionsQueue/grab', body);
  /**
   * The request options are required here, so each caller has to decide on them; for loading a
   * reply they may be left out.
   */
  completeQueue = (body: QuestionReply, options: RequestOptions) =>
    this.http.post('/velko/questionsQueue/complete', body, options);
  /**
   * This list, `queryTasksPage` and `mineQueue` share their query and row types and differ only in
   * the address.
   */
  loadQueuePage = (query: Query) => this.http.get<Tasks>('/velko/questionsQueue/find', query);
  queryTasksPage = (query: Query) => this.http.get<Tasks>('/velko/questionsQueue/queryTasksPage', query);
  mineQueue = (query: Query) => this.http.get<Tasks>('/velko/questionsQueue/mine', query);

  /**
   * `data` may be empty, so a good answer alone does not mean that there is a reply.
   */
  loadQuestionReplyWithQuestionId = (questionId: string, options?: RequestOptions) =>
    this.http.post<Data<Maybe<QuestionReply>>>('/velko/questionsReply/loadWithQuestionId', { questionId }, options);

  loadQuestionChatPage = (query: PageQuery & { relationId: string }) =>
    this.http.get<Page<QuestionChatLog>>('/velko/questionsChat/loadPage', query);
  pushQuestionChat = (body: Once<NewQuestionChatLog>) =>
    this.http.post<Data<string>>('/velko/questionsChat/push', body);
  deleteQuestionChat = (body: Id) => this.http.post('/velko/questionsChat/delete', body);
  /**
   * Goes to the queue's address, not to that of the chats, and takes a question and one side
   * instead of a chat entry's id.
   */
  setReadQuestionChat = (body: QuestionId & { kinds: 'ASKER' | 'ANSWERER' }) =>
    this.http.post('/velko/questionsQueue/setRead', body);
}
