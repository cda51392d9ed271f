import { computed, inject, signal } from '@angular/core';
import { firstValueFrom, tap } from 'rxjs';
import { isOk, type PageQuery } from '@/records/api-response';
import { parseTaskContent, type DravelonTaskInfo } from '@/records/dravelon';
import { DravelonService } from '@/services/api/dravelon.service';
import { GlobalData } from '@/services/core/global-data';
import { isPersonal, type NoticeInfo } from '@/records/notice';
import { NoticeService } from '@/services/api/notice.service';
import { Utils } from '@/services/utils/utils';
import { Confirm } from '@/shared/confirm';
import { PagedList, mapRows } from '@/shared/lists/paged-list';

const OPEN_FIRST = { orderByColumn: 'state,create_time' };

/** The user's notices and a pupil's daily tasks, with their marks. Phone page and tablet modal each hold one. */
export class NoticeBoard {
  private readonly notices = inject(NoticeService);
  private readonly dravelon = inject(DravelonService);
  private readonly globalData = inject(GlobalData);
  private readonly utils = inject(Utils);
  private readonly confirm = new Confirm();

  /** The list that is shown. */
  readonly model = signal<'notice' | 'task'>('notice');
  readonly noticeList = new PagedList((query: PageQuery) => this.loadNoticeList(query), OPEN_FIRST);
  readonly taskList = new PagedList((query: PageQuery) => this.loadDravelonTask(query), OPEN_FIRST);
  readonly hasTasks = computed(() => this.model() === 'task' || this.taskList.rows().length > 0);

  /** Loads both lists from the start. */
  load(): void {
    for (const list of this.lists()) list.reset({ keepRows: true });
  }

  /** Reads both lists anew, as far as they were read. */
  reload(): void {
    for (const list of this.lists()) list.reload();
  }

  reloadShown(): void {
    (this.model() === 'task' ? this.taskList : this.noticeList).reset({ keepRows: true });
  }

  /** Marks a notice as read at once, and takes that back if the server refuses. */
  async updateState(notice: NoticeInfo): Promise<void> {
    const read: NoticeInfo = { ...notice, state: '1' };
    const show = ({ state }: NoticeInfo) => this.noticeList.change(({ id }) => id === notice.id, { state });
    show(read);
    if (!isPersonal(notice)) return this.notices.setLocalNoticeState(read);

    const answer = await firstValueFrom(this.notices.updateNotice(read));
    show(isOk(answer) ? read : notice);
    if (!isOk(answer)) this.utils.showToast(answer.msg);
  }

  /** Ticks a task off or opens it again, once the user and the server have agreed. */
  async updateTaskStateConfirm(task: DravelonTaskInfo): Promise<void> {
    const state = task.state === '1' ? '0' : '1';
    const message = task.state === '0' ? '您确认任务完成了吗?' : '您确认取消任务完成了吗?';
    const agreed = await this.confirm.run(this.dravelon.updateTask({ ...task, state }), { message, success: null });
    if (agreed) this.taskList.change(({ id }) => id === task.id, { state });
  }

  /** Only pupils have tasks. */
  private lists() {
    const isPupil = this.globalData.getUserProfile().userType === 'STU';
    return isPupil ? [this.noticeList, this.taskList] : [this.noticeList];
  }

  private loadNoticeList(query: PageQuery) {
    const parse = (notice: NoticeInfo) => ({
      ...notice,
      state: this.notices.getLocalNoticeState(notice),
      jsonContent: this.notices.parseNoticeContent(notice),
    });
    return this.notices.loadNoticePage(query).pipe(mapRows(parse));
  }

  private loadDravelonTask(query: PageQuery) {
    return this.dravelon.listTaskPage(query).pipe(
      // Behind the notices a failure would pass for having no tasks.
      tap((answer) => !isOk(answer) && this.model() !== 'task' && this.utils.showToast(answer.msg)),
      mapRows((task) => ({ ...task, jsonContent: parseTaskContent(task) })),
    );
  }
}
