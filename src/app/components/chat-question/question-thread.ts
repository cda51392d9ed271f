import { computed, inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { isOk } from '@/records/api-response';
import { getQuestionStateName, type QuestionInfo } from '@/records/question';
import { QuestionsService } from '@/services/api/questions.service';
import { GlobalData } from '@/services/core/global-data';
import { Chat } from '@/shared/chat/chat';
import { webAddress } from '@/shared/chat/chat-message';
import type { ChatOptions } from '@/shared/chat/chat-options';
import { Reading } from '@/shared/reading';
import { isAnswered, offersOf, roleIn } from './question-offers';

/** One question with its explanation and its chat, as the user sees them. */
export class QuestionThread {
  private readonly profile = inject(GlobalData).userProfile;
  private readonly questions = inject(QuestionsService);
  private readonly openedAt = Date.now();
  private readonly record = new Reading(() => this.questions.loadQuestionInfo(this.id), {
    isQuiet: true,
    onValue: () => void this.markRead(),
  });
  private readonly reply = new Reading(() => this.questions.loadQuestionReplyWithQuestionId(this.id), {
    isQuiet: true,
  });

  readonly chat: Chat<{ byme: '0' | '1' }>;
  readonly questionInfo = computed(() => {
    const question = this.record.value();
    return question && { ...question, imgUrl: webAddress(question.imgUrl), voiceUrl: webAddress(question.voiceUrl) };
  });
  readonly replyPicture = computed(() => webAddress(this.reply.value()?.imgUrl));
  readonly role = computed(() => roleIn(this.record.value(), this.profile().userId));
  readonly offers = computed(() => {
    const question = this.record.value();
    return question && offersOf(question, this.role(), this.openedAt);
  });
  readonly showComplaint = computed(() => {
    const question = this.record.value();
    return this.chat.hasOthersMessages() || (!!question && isAnswered(question));
  });
  /** The answerer for the asker, and the asker for everybody else. */
  readonly partner = computed(() => {
    const question = this.record.value();
    if (!question) return undefined;
    const side = this.role() === 'asker' ? 'answerer' : 'asker';
    const id = question[`${side}Id`];
    const nobody = question.state === '0' ? '待接单' : getQuestionStateName(question);
    return { id, name: id ? question[`${side}Name`] : nobody, avatar: this.avatarOf(side) };
  });

  constructor(
    readonly id: string,
    others: Pick<ChatOptions<object>, 'switchTo' | 'hearOtherNotice'> = {},
    private readonly onRead?: (question: QuestionInfo) => unknown,
  ) {
    this.chat = new Chat({
      about: 'question',
      relationId: id,
      loadLog: (query) => this.questions.loadQuestionChatPage({ ...query, relationId: id }),
      store: this.questions.pushQuestionChat,
      withdraw: this.questions.deleteQuestionChat,
      subject: [this.record, this.reply],
      extraFields: () => ({ byme: this.role() === 'asker' ? '1' : '0' }),
      notice: () => ({
        to: this.record.value()?.answererId && this.partner()?.id,
        push: { type: 'chat', questionId: id, ...(this.role() === 'reader' && { byGuest: '1' }) },
      }),
      ...others,
    });
  }

  avatarOf(side: 'asker' | 'answerer'): string {
    return webAddress(this.record.value()?.[`${side}Avatar`] || (this.role() === side && this.profile().avatar));
  }

  /** Shows at once what the server has just agreed to, and asks it for the rest. */
  change(changes: Partial<QuestionInfo>): void {
    this.record.value.update((question) => question && { ...question, ...changes });
    void this.chat.reload(true);
  }

  private async markRead(): Promise<void> {
    const [question, role] = [this.record.value(), this.role()];
    if (!question || role === 'reader') return;
    const kinds = role === 'asker' ? 'ASKER' : 'ANSWERER';
    if (isOk(await firstValueFrom(this.questions.setReadQuestionChat({ questionId: this.id, kinds }))))
      this.onRead?.(question);
  }
}
