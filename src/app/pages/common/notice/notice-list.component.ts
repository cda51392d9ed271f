import { Component, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { checkmarkOutline, listOutline, mailOpenOutline, mailUnreadOutline } from 'ionicons/icons';
import { nameOf } from '@/basics/values';
import { ListEndComponent } from '@/shared/lists/list-end.component';
import type { NoticeBoard } from './notice-board';
import { NoticeCardComponent } from './notice-card.component';

const TASK_KIND_NAMES = { course: '课程', game: '游戏', draw: '绘画', tell: '谈话', learn: '学习' };

/** The cards of the list that a board shows: notices or tasks. */
@Component({
  selector: 'app-notice-list',
  imports: [IonIcon, ListEndComponent, NoticeCardComponent],
  templateUrl: './notice-list.component.html',
  styleUrl: './notice-list.component.scss',
})
export class NoticeListComponent {
  readonly board = input.required<NoticeBoard>();

  protected readonly icons = { checkmarkOutline, listOutline, mailOpenOutline, mailUnreadOutline };
  protected readonly kindName = (kinds: string) => nameOf(TASK_KIND_NAMES, kinds, '其它');
}
