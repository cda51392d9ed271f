import type { HttpProgressEvent } from '@angular/common/http';
import { inject, signal } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { isOk } from '@/records/api-response';
import type { QuestionReply } from '@/records/question';
import { QuestionsService } from '@/services/api/questions.service';
import { RECORDING_FAILED_TEXT } from '@/services/media/media-records';
import { MediaService } from '@/services/media/media.service';
import { ChatNotices } from '@/services/push/chat-notices';
import { Utils } from '@/services/utils/utils';
import { OneAtATime } from '@/shared/one-at-a-time';

/** Stores a finished explanation and tells the asker. A failure loses nothing, so it can be tried again. */
export class HandIn {
  private readonly media = inject(MediaService);
  private readonly notices = inject(ChatNotices);
  private readonly questions = inject(QuestionsService);
  private readonly utils = inject(Utils);
  private readonly saving = new OneAtATime();
  /** The recording that was tried last, and the voices that it went out with. */
  private tried = { duration: 0, content: '', voices: new Set<string>() };

  readonly busy = this.saving.busy;
  /** How much of the voice and the strokes together has left the device. */
  readonly percent = signal(0);

  /** Takes the voice from the recorder. Answers whether the server has the reply. */
  async save({ duration, ...reply }: Omit<QuestionReply, 'voiceUrl'>, askerId?: string): Promise<boolean> {
    const isSaved = await this.saving.run(async () => {
      const [voice, strokes] = [(await this.media.recordedSound())?.size ?? 0, reply.content.length];
      const noteSent = (size: number) => this.percent.set(Math.floor((100 * size) / (voice + strokes)));
      noteSent(0);
      const { url: voiceUrl } = await firstValueFrom(
        this.media.uploadRecord(({ percent }) => noteSent((voice * percent) / 100)),
      );
      if (!voiceUrl) return this.utils.showToast(RECORDING_FAILED_TEXT);
      if (duration !== this.tried.duration || reply.content !== this.tried.content)
        this.tried = { duration, content: reply.content, voices: new Set() };
      this.tried.voices.add(voiceUrl);
      const onProgress = ({ loaded, total = loaded }: HttpProgressEvent) =>
        noteSent(voice + (strokes * loaded) / total);
      const answer = await firstValueFrom(
        this.questions.completeQueue({ duration, voiceUrl, ...reply }, { onProgress }),
      );
      return isOk(answer) || (await this.isStored(reply.questionId)) || this.utils.showToast(answer.msg);
    });
    if (isSaved && askerId) this.notices.send(askerId, { type: 'chat', questionId: reply.questionId });
    return !!isSaved;
  }

  /** The answer to any try may have been lost, and not every server takes a second explanation. */
  private async isStored(questionId: string): Promise<boolean> {
    const answer = await firstValueFrom(this.questions.loadQuestionReplyWithQuestionId(questionId));
    return isOk(answer) && this.tried.voices.has(answer.data?.voiceUrl ?? '');
  }
}
