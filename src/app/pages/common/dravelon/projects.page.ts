import { Component, inject, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { createOutline, helpCircleOutline, peopleOutline } from 'ionicons/icons';
import type { Subscription } from 'rxjs';
import { AccountPageComponent } from '@/components/account-page/account-page.component';
import { DefaultAvatarPipe } from '@/pipes/default-avatar.pipe';
import { isOk } from '@/records/api-response';
import type { ArticleCode } from '@/records/discover';
import { parsePartner, type DravelonContractInfo, type DravelonPartner } from '@/records/dravelon';
import { DravelonService } from '@/services/api/dravelon.service';
import { GlobalData } from '@/services/core/global-data';
import { PageLinks, type PageName } from '@/services/core/page-link';
import { Utils } from '@/services/utils/utils';
import { ListEndComponent } from '@/shared/lists/list-end.component';
import { PagedList } from '@/shared/lists/paged-list';
import { ProjectCardComponent } from './project-card.component';

const ARTICLES: { code: ArticleCode; question: string }[] = [
  { code: 'DRAVELON_EXPLAIN', question: '什么是Mireval计划？' },
  { code: 'DRAVELON_JOIN', question: '如何参与Mireval计划？' },
  { code: 'DRAVELON_ROSTER', question: '如何申请公益答疑?' },
];

/** The door to the pairing programme: its articles, the user's own pairings, the roster and the projects. */
@Component({
  selector: 'app-projects',
  imports: [AccountPageComponent, DefaultAvatarPipe, IonIcon, ListEndComponent, ProjectCardComponent],
  templateUrl: './projects.page.html',
  styleUrl: './projects.page.scss',
})
export default class ProjectsPage {
  private readonly dravelon = inject(DravelonService);
  private readonly links = inject(PageLinks);
  private readonly user = inject(GlobalData).userProfile;
  private readonly utils = inject(Utils);
  private loadingPairings?: Subscription;

  protected readonly articles = ARTICLES;
  protected readonly icons = { createOutline, helpCircleOutline, peopleOutline };
  protected readonly projects = new PagedList((query) => this.dravelon.list({ ...query, title: '' }));
  protected readonly myList = signal<(DravelonContractInfo & DravelonPartner)[]>([]);

  ionViewWillEnter(): void {
    this.loadDravelonList();
    this.projects.reload();
  }

  protected showWhat(code: ArticleCode): void {
    void this.links.open('discover', { code });
  }

  protected showRoster = () => this.open('dravelonRoster');
  protected showNeedy = () => this.open('dravelonNeedy');
  protected openDetail = (id: string) => this.open('dravelonDetail', { id });
  protected openContractPage = (id: string) => this.open('dravelonContract', { id });

  private async open(page: PageName, data?: object): Promise<void> {
    await this.links.open(page, data);
    // When a modal closes, the page beneath is not entered again.
    if (Utils.getCurrentOS().isTablet) this.ionViewWillEnter();
  }

  private loadDravelonList(): void {
    this.loadingPairings?.unsubscribe();
    this.loadingPairings = this.dravelon.my().subscribe((answer) => {
      if (!isOk(answer)) return this.utils.showToast(answer.msg);
      const { userId } = this.user();
      this.myList.set((answer.data ?? []).map((contract) => ({ ...contract, ...parsePartner(userId, contract) })));
    });
  }
}
