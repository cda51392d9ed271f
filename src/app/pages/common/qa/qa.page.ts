import { Component, inject, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { callOutline, closeCircle, closeCircleOutline, playCircleOutline, searchOutline } from 'ionicons/icons';
import { environment } from '@env/environment';
import { nextSearch } from '@/basics/texts';
import { AccountPageComponent } from '@/components/account-page/account-page.component';
import type { QaInfo } from '@/records/dict';
import { DictService } from '@/services/api/dict.service';
import { GlobalData } from '@/services/core/global-data';
import { Utils } from '@/services/utils/utils';
import { BackDirective } from '@/shared/screen/back.directive';
import { GuideVideo } from '@/shared/guide-video';
import { ListEndComponent } from '@/shared/lists/list-end.component';
import { OneAtATime } from '@/shared/one-at-a-time';
import { PagedList } from '@/shared/lists/paged-list';
import { Reading } from '@/shared/reading';
import { RichTextDirective } from '@/shared/rich-text.directive';
import { onScreen } from '@/shared/screen/on-screen';
import { TextModelDirective } from '@/shared/text-model.directive';

/** The help entries for the user's role, the beginner's video and the service number. */
@Component({
  selector: 'app-qa',
  imports: [AccountPageComponent, BackDirective, IonIcon, ListEndComponent, RichTextDirective, TextModelDirective],
  templateUrl: './qa.page.html',
  styleUrl: './qa.page.scss',
})
export default class QaPage {
  private readonly dict = inject(DictService);
  private readonly user = inject(GlobalData).userProfile;
  private readonly utils = inject(Utils);
  private readonly guide = new GuideVideo();
  private readonly opening = new OneAtATime();

  /** The search that was run, which further pages carry whatever has been typed since. */
  private search: { title?: string } = {};
  private readonly serviceTel = new Reading(() => this.dict.getSettingInfo('SERVICE_TEL_NUMBER'), { isQuiet: true });

  protected readonly entries = new PagedList<QaInfo>(
    (query) => this.dict.listQaLink({ ...query, state: '1', scope: this.user().userType, ...this.search }),
    { orderByColumn: 'sort_sn', isAsc: 'asc' },
  );
  protected readonly typed = signal('');
  private readonly chosenId = signal<string | undefined>(undefined);
  protected readonly openEntry = new Reading((id) => (id ? this.dict.getQaInfo(id) : undefined), {
    about: this.chosenId,
  });
  protected readonly guideUrl = signal<string | null>(null);

  protected readonly isTablet = Utils.getCurrentOS().isTablet;
  protected readonly icons = { callOutline, closeCircle, closeCircleOutline, playCircleOutline, searchOutline };

  constructor() {
    onScreen({
      shown: () => {
        this.entries.reload();
        void this.serviceTel.reload();
      },
    });
  }

  protected onSearch(typed: string): void {
    this.typed.set(typed);
    const title = nextSearch(typed.trim(), this.search.title ?? '');
    if (title === undefined) return;
    this.search = title ? { title } : {};
    this.entries.reset();
  }

  protected showDetail({ id }: QaInfo): void {
    this.chosenId.set(id);
    void this.openEntry.reload();
  }

  protected closeDetail(): void {
    this.chosenId.set(undefined);
  }

  protected openGuide(): Promise<void> {
    return this.opening.run(async () => this.guideUrl.set(await this.guide.find()));
  }

  protected async callHelpConfirm(): Promise<void> {
    const number = this.serviceTel.value()?.contents || environment.serviceTel;
    await this.opening.run(() => this.utils.confirm('客服电话', number, '知道了', '7x24小时'));
  }
}
