import { Component, inject, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { callOutline, closeCircle, closeCircleOutline, playCircleOutline, searchOutline } from 'ionicons/icons';
import { firstValueFrom } from 'rxjs';
import { environment } from '@env/environment';
import { AccountPageComponent } from '@/components/account-page/account-page.component';
import { isOk } from '@/records/api-response';
import type { QaInfo } from '@/records/dict';
import { DictService } from '@/services/api/dict.service';
import { GlobalData } from '@/services/core/global-data';
import { Utils } from '@/services/utils/utils';
import { BackDirective } from '@/shared/screen/back.directive';
import { GuideVideo } from '@/shared/guide-video';
import { ListEndComponent } from '@/shared/lists/list-end.component';
import { OneAtATime } from '@/shared/one-at-a-time';
import { PagedList } from '@/shared/lists/paged-list';
import { RichTextDirective } from '@/shared/rich-text.directive';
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
  private serviceMobNo: string = environment.serviceTel;

  protected readonly entries = new PagedList<QaInfo>(
    (query) => this.dict.listQaLink({ ...query, state: '1', scope: this.user().userType, ...this.search }),
    { orderByColumn: 'sort_sn', isAsc: 'asc' },
  );
  protected readonly typed = signal('');
  protected readonly openEntry = signal<QaInfo | null>(null);
  protected readonly guideUrl = signal<string | null>(null);

  protected readonly isTablet = Utils.getCurrentOS().isTablet;
  protected readonly icons = { callOutline, closeCircle, closeCircleOutline, playCircleOutline, searchOutline };

  constructor() {
    this.entries.reset();
    void this.loadServiceTelNo();
  }

  /** One character would match too much to be worth a search. */
  protected onSearch(typed: string): void {
    this.typed.set(typed);
    const title = typed.trim();
    if (title.length === 1) return;
    this.search = title ? { title } : {};
    this.entries.reset();
  }

  protected showDetail({ id }: QaInfo): Promise<void> {
    return this.opening.run(async () => {
      const answer = await firstValueFrom(this.dict.getQaInfo(id));
      if (isOk(answer)) this.openEntry.set(answer.data);
      else this.utils.showToast(answer.msg);
    });
  }

  protected openGuide(): Promise<void> {
    return this.opening.run(async () => this.guideUrl.set(await this.guide.find()));
  }

  protected async callHelpConfirm(): Promise<void> {
    await this.opening.run(() => this.utils.confirm('客服电话', this.serviceMobNo, '知道了', '7x24小时'));
  }

  private async loadServiceTelNo(): Promise<void> {
    const answer = await firstValueFrom(this.dict.getSettingInfo('SERVICE_TEL_NUMBER'));
    if (isOk(answer) && answer.data?.contents) this.serviceMobNo = answer.data.contents;
  }
}
