import { Component, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { LabelStripComponent } from '@/components/label-strip/label-strip.component';
import { PageHeaderComponent } from '@/components/page-header/page-header.component';
import { DefaultAvatarPipe } from '@/pipes/default-avatar.pipe';
import { DefaultPicPipe } from '@/pipes/default-pic.pipe';
import { RelativeTimePipe } from '@/pipes/relative-time.pipe';
import { firstPicture, getModeName } from '@/records/question';
import { AnswererService } from '@/services/api/answerer.service';
import { getCurrentOS } from '@/services/core/device';
import { PageLinks } from '@/services/core/page-link';
import { Utils } from '@/services/utils/utils';
import { RefresherComponent } from '@/shared/lists/refresher.component';
import { onScreen } from '@/shared/screen/on-screen';
import { PageExit } from '@/shared/screen/page-exit';
import { TaskList } from './task-list';
import { TaskListEndComponent } from './task-list-end.component';

/** The task hall: the open tasks under an answerer's labels. */
@Component({
  selector: 'app-task-pool',
  imports: [
    DefaultAvatarPipe,
    DefaultPicPipe,
    IonContent,
    LabelStripComponent,
    PageHeaderComponent,
    RefresherComponent,
    RelativeTimePipe,
    TaskListEndComponent,
  ],
  templateUrl: './task-pool.page.html',
  styleUrl: './task-pool.page.scss',
})
export default class TaskPoolPage {
  private readonly links = inject(PageLinks);
  private readonly exit = new PageExit();
  protected readonly utils = inject(Utils);

  protected readonly list = new TaskList({
    my: inject(AnswererService).my,
    source: 'loadQueuePage',
    onUncertified: () => this.utils.showToast('请先完成标签审核后再接单'),
    onConfirmed: () => this.exit.isModal && this.exit.leave(),
  });
  protected readonly modeName = getModeName;
  protected readonly firstPicture = firstPicture;

  constructor() {
    onScreen(() => this.list.loadLabelList());
  }

  protected openLabels(): void {
    void this.links.open(getCurrentOS().isTablet ? 'padTeaLabels' : 'teaLabels');
  }
}
