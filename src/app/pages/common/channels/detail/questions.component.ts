import { Component, inject, input } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { formatSeconds } from '@/basics/dates';
import { StarsComponent } from '@/components/stars/stars.component';
import { DefaultAvatarPipe } from '@/pipes/default-avatar.pipe';
import { RelativeTimePipe } from '@/pipes/relative-time.pipe';
import { isOk } from '@/records/api-response';
import { firstPicture, getQuestionStateName, type ChannelQuestion } from '@/records/question';
import { AnswererService } from '@/services/api/answerer.service';
import { PageLinks } from '@/services/core/page-link';
import { LiveRooms } from '@/services/push/live-rooms';
import { Utils } from '@/services/utils/utils';
import { ListEndComponent } from '@/shared/lists/list-end.component';
import type { PagedList } from '@/shared/lists/paged-list';
import { OneAtATime } from '@/shared/one-at-a-time';

/** A channel's tab of the questions that were asked in it. */
@Component({
  selector: 'app-channel-questions',
  imports: [DefaultAvatarPipe, ListEndComponent, RelativeTimePipe, StarsComponent],
  templateUrl: './questions.component.html',
  styleUrl: './rows.scss',
})
export class QuestionsComponent {
  private readonly answerers = inject(AnswererService);
  private readonly links = inject(PageLinks);
  private readonly rooms = inject(LiveRooms);
  protected readonly utils = inject(Utils);
  private readonly opening = new OneAtATime();

  readonly list = input.required<PagedList<ChannelQuestion>>();

  protected readonly firstPicture = firstPicture;
  protected readonly formatSeconds = formatSeconds;
  protected readonly getQuestionStateName = getQuestionStateName;

  protected goChat({ id }: ChannelQuestion): void {
    void this.links.go('chat', { questionId: id });
  }

  protected async showTeaDetail({ answererId: userId, labelCode }: ChannelQuestion): Promise<void> {
    const answer = await this.opening.run(() => firstValueFrom(this.answerers.loadInfo({ userId, labelCode })));
    // A lesson that has begun meanwhile would end.
    if (!answer || this.rooms.mustStay()) return;
    if (isOk(answer)) await this.links.open('teaProfile', { userId, answererId: answer.data?.id });
    else this.utils.showToast(answer.msg);
  }
}
