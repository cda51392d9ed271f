import { Component, computed, inject, input, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import {
  addCircleOutline,
  checkmarkCircle,
  closeOutline,
  documentTextOutline,
  downloadOutline,
  searchOutline,
  trashOutline,
  videocamOutline,
} from 'ionicons/icons';
import { firstValueFrom, map } from 'rxjs';
import { PageHeaderComponent } from '@/components/page-header/page-header.component';
import { DatetimeFormatPipe } from '@/pipes/datetime-format.pipe';
import { isOk, type Page, type PageQuery } from '@/records/api-response';
import type { CloudFile } from '@/records/cloud-disk';
import { CloudDiskService, RETIRED } from '@/services/api/cloud-disk.service';
import type { Answer } from '@/services/core/http.service';
import { Utils } from '@/services/utils/utils';
import { ListEndComponent } from '@/shared/lists/list-end.component';
import { PagedList } from '@/shared/lists/paged-list';
import { onScreen } from '@/shared/screen/on-screen';
import { PageExit } from '@/shared/screen/page-exit';

const AUDIO = 'mp3,m4a,wma,mid,ogg';
const SUFFIXES = { pdf: 'pdf', image: 'jpeg,png,jpg,bmp', audio: AUDIO, video: `mp4,wav,${AUDIO}` };

/** Lists the user's files on the cloud disk and hands back one of them, or several. */
@Component({
  selector: 'app-cloud-disk',
  imports: [DatetimeFormatPipe, IonContent, IonIcon, ListEndComponent, PageHeaderComponent],
  templateUrl: './cloud-disk.page.html',
  styles: `
    section {
      padding: var(--velko-space-3) var(--velko-gutter);
      white-space: pre-line;
    }
  `,
})
export default class CloudDiskPage {
  private readonly disk = inject(CloudDiskService);
  private readonly utils = inject(Utils);
  protected readonly exit = new PageExit<{ file: CloudFile } | { fileList: CloudFile[] }>();
  protected readonly icons = {
    addCircleOutline,
    checkmarkCircle,
    closeOutline,
    documentTextOutline,
    downloadOutline,
    searchOutline,
    trashOutline,
    videocamOutline,
  };
  protected readonly emptyText =
    '哎呀，您还没有任何文件记录...\n您可将其它APP文件点击“其它应用打开”,选择Zefo答疑上传云盘。';

  readonly data = input<{ model?: 'multi'; type?: keyof typeof SUFFIXES }>({});

  private readonly name = signal('');
  protected readonly isMulti = computed(() => this.data().model === 'multi');
  protected readonly list = new PagedList<CloudFile & { checked?: boolean }>((query) => this.loadPage(query), {
    pageSize: 6,
  });

  constructor() {
    onScreen({ shown: () => this.list.reset() });
  }

  protected loadMyFilePage(name: string): void {
    this.name.set(name);
    this.list.reset();
  }

  protected onCheckFile({ id, checked }: { id: string; checked?: boolean }): void {
    this.list.change((file) => file.id === id, { checked: !checked });
  }

  protected async deleteConfirm({ id }: CloudFile): Promise<void> {
    if (!(await this.utils.confirm('操作确认', '您确认删除吗?'))) return;
    const answer = await firstValueFrom(this.disk.deleteFile({ id }));
    if (answer === RETIRED) return;
    if (isOk(answer)) this.list.remove((file) => file.id === id);
    else this.utils.showToast(answer.msg);
  }

  protected onClose(): Promise<void> {
    return this.exit.leave(this.isMulti() ? { fileList: this.list.rows().filter((file) => file.checked) } : undefined);
  }

  private loadPage({ pageNum, pageSize, total = 0 }: PageQuery): Answer<Page<CloudFile>> {
    const { type } = this.data();
    const query = {
      name: this.name(),
      suffix: type ? SUFFIXES[type] : '',
      currentPage: pageNum,
      pageSize,
      totalCount: total,
    };
    return this.disk.loadFilePage(query).pipe(
      map((answer) => {
        if (answer === RETIRED) return { code: 200, rows: [], total: 0 };
        return isOk(answer) ? { code: 200, rows: answer.result.list, total: answer.result.query.totalCount } : answer;
      }),
    );
  }
}
