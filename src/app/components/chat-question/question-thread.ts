import { computed, inject, signal } from '@angular/core';
import type { Maybe } from '@/basics/values';
import { isOk, type Refusal } from '@/records/api-response';
import type { QuestionInfo, QuestionReply } from '@/records/question';
import { QuestionsService } from '@/services/api/questions.service';
import { GlobalData } from '@/services/core/global-data';
import { Chat } from '@/shared/chat/chat';
import { webAddress } from '@/shared/chat/chat-message';
import type { ChatOptions } from '@/shared/chat/chat-options';
import { Rereading } from '@/shared/chat/rereading';
import { isAnswered, offersOf, roleIn } from './question-offers';

/** One question with its explanation and its chat, as the user sees them. */
export class QuestionThread {
  private readonly profile = inject(GlobalData).userProfile;
  private readonly questions = inject(QuestionsService);
  private readonly openedAt = Date.now();
  private readonly readings = { question: new Rereading(), reply: new Rereading() };
  private readonly record = signal<QuestionInfo | undefined>(undefined);
  private readonly replyData = signal<Maybe<QuestionReply>>(undefined);

  readonly chat: Chat<{ byme: '0' | '1' }>;
  readonly questionInfo = this.record.asReadonly();
  readonly replyPicture = computed(() => webAddress(this.replyData()?.imgUrl));
  readonly role = computed(() => roleIn(this.record(), this.profile().userId));
  readonly offers = computed(() => {
    const question = this.record();
    return question && offersOf(question, this.role(), this.openedAt);
  });
  readonly showComplaint = computed(() => {
    const question = this.record();
    return this.chat.hasOthersMessages() || (!!question && isAnswered(question));
  });
  /** The answerer for the asker, and the asker for everybody else. */
  readonly partner = computed(() => {
    const question = this.record();
    if (!question) return undefined;
    const side = this.role() === 'asker' ? 'answerer' : 'asker';
    const id = question[`${side}Id`];
    return { id, name: id ? question[`${side}Name`] : '待接单', avatar: this.avatarOf(side) };
  });

  constructor(
    readonly id: string,
    others: Pick<ChatOptions<object>, 'switchTo' | 'hearOtherNotice'> = {},
  ) {
    this.chat = new Chat({
      relationId: id,
      loadLog: (query) => this.questions.loadQuestionChatPage({ ...query, relationId: id }),
      store: this.questions.pushQuestionChat,
      withdraw: this.questions.deleteQuestionChat,
      loadSubject: async () => (await Promise.all([this.loadQuestionInfo(), this.loadReply()])).find(Boolean),
      extraFields: () => ({ byme: this.role() === 'asker' ? '1' : '0' }),
      notice: () => ({ to: this.record()?.answererId && this.partner()?.id, push: { type: 'chat', questionId: id } }),
      asksPermission: true,
      ...others,
    });
  }

  avatarOf(side: 'asker' | 'answerer'): string {
    return webAddress(this.record()?.[`${side}Avatar`] || (this.role() === side && this.profile().avatar));
  }

  /** Shows at once what the server has just agreed to, and asks it for the rest. */
  change(changes: Partial<QuestionInfo>): void {
    this.readings.question.outdate();
    this.record.update((question) => question && { ...question, ...changes });
    void this.chat.reload(true);
  }

  private async loadQuestionInfo(): Promise<Refusal | undefined> {
    const answer = await this.readings.question.read(this.questions.loadQuestionInfo(this.id));
    if (!answer || !isOk(answer)) return answer;
    const { imgUrl, voiceUrl } = answer.data;
    this.record.set({ ...answer.data, imgUrl: webAddress(imgUrl), voiceUrl: webAddress(voiceUrl) });
    const kinds = this.role() === 'asker' ? 'ASKER' : 'ANSWERER';
    if (this.role() !== 'reader') this.questions.setReadQuestionChat({ questionId: this.id, kinds }).subscribe();
    return undefined;
  }

  private async loadReply(): Promise<Refusal | undefined> {
    const answer = await this.readings.reply.read(this.questions.loadQuestionReplyWithQuestionId(this.id));
    if (!answer || !isOk(answer)) return answer;
    return void this.replyData.set(answer.data);
  }
}
