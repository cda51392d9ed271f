/*
 * Gathers the programme's articles, the user's own pairings and the list of projects, and opens
 * the pages behind them. Pairings come from a reading and projects from a paged list; both are
 * refreshed together when the page comes on screen. Navigation goes through the page links, with
 * an id or an article code as the data for the page that opens.
 */
import { Component, computed, inject } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { createOutline, helpCircleOutline, peopleOutline } from 'ionicons/icons';
import { AccountPageComponent } from '@/components/account-page/account-page.component';
import { DefaultAvatarPipe } from '@/pipes/default-avatar.pipe';
import type { ArticleCode } from '@/records/discover';
import { parsePartner } from '@/records/dravelon';
import { DravelonService } from '@/services/api/dravelon.service';
import { GlobalData } from '@/services/core/global-data';
import { PageLinks } from '@/services/core/page-link';
import { ListEndComponent } from '@/shared/lists/list-end.component';
import { LoadStateComponent } from '@/shared/lists/load-state.component';
import { PagedList } from '@/shared/lists/paged-list';
import { Reading } from '@/shared/reading';
import { onScreen } from '@/shared/screen/on-screen';
import { ProjectCardComponent } from './project-card.component';

/**
 * The codes are what the article page is opened with; the questions are just the labels shown
 * here.
 */
const ARTICLES: { code: ArticleCode; question: string }[] = [
  { code: 'DRAVELON_EXPLAIN', question: '什么是Mireval计划？' },
  { code: 'DRAVELON_JOIN', question: '如何参与Mireval计划？' },
  { code: 'DRAVELON_ROSTER', question: '如何申请公益答疑?' },
];

/** The door to the pairing programme: its articles, the user's own pairings, the roster and the projects. */
@Component({
  selector: 'app-projects',
  imports: [
    AccountPageComponent,
    DefaultAvatarPipe,
    IonIcon,
    ListEndComponent,
    LoadStateComponent,
    ProjectCardComponent,
  ],
  templateUrl: './projects.page.html',
  styleUrl: './projects.page.scss',
})
export default class ProjectsPage {
  private readonly dravelon = inject(DravelonService);
  private readonly links = inject(PageLinks);
  private readonly user = inject(GlobalData).userProfile;

  protected readonly articles = ARTICLES;
  protected readonly icons = { createOutline, helpCircleOutline, peopleOutline };
  /**
   * `title` comes after the spread, so it would replace a title in the query.
   */
  protected readonly projects = new PagedList((query) => this.dravelon.list({ ...query, title: '' }));
  protected readonly pairings = new Reading(() => this.dravelon.my());
  /**
   * Adds to each contract what `parsePartner` finds for this user; where both have a field of the
   * same name, the partner's wins. Before the pairings have come, the list is empty. Since `user`
   * is read inside, a change of profile works it out anew.
   */
  protected readonly myList = computed(() => {
    const { userId } = this.user();
    return (this.pairings.value() ?? []).map((contract) => ({ ...contract, ...parsePartner(userId, contract) }));
  });

  constructor() {
    onScreen(() => {
      void this.pairings.reload();
      this.projects.reload();
    });
  }

  /**
   * The code arrives as `data().code` in the article page, which loads by it.
   */
  protected showWhat(code: ArticleCode): void {
    void this.links.open('discover', { code });
  }

  /**
   * Arrow functions held in fields keep their `this`, even when handed on as plain callbacks.
   */
  protected showRoster = () => this.links.open('dravelonRoster');
  protected showNeedy = () => this.links.open('dravelonNeedy');
  protected openDetail = (id: string) => this.links.open('dravelonDetail', { id });
  protected openContractPage = (id: string) => this.links.open('dravelonContract', { id });
}
