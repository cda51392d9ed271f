/*
 * Shows one project in two tabs, its survey report and its pairings. The id from `data` feeds the
 * reading of the project, the pairing request and a paged list of contracts. The two lists of
 * people and the count in the tab title are derived from the rows of that one paged list, so they
 * change together whenever it loads. Coming on screen refreshes both the project and the list.
 */
import { Component, computed, inject, input, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { peopleOutline } from 'ionicons/icons';
import { AccountPageComponent } from '@/components/account-page/account-page.component';
import { TextTabsComponent } from '@/components/text-tabs/text-tabs.component';
import { DefaultAvatarPipe } from '@/pipes/default-avatar.pipe';
import { KeyFilterPipe } from '@/pipes/key-filter.pipe';
import { DravelonService } from '@/services/api/dravelon.service';
import { PageLinks } from '@/services/core/page-link';
import { ListEndComponent } from '@/shared/lists/list-end.component';
import { LoadStateComponent } from '@/shared/lists/load-state.component';
import { NoDataComponent } from '@/shared/lists/no-data.component';
import { PagedList } from '@/shared/lists/paged-list';
import { Reading } from '@/shared/reading';
import { onScreen } from '@/shared/screen/on-screen';
import { PairingRequest } from '../pairing-request';
import { StepsComponent } from '../steps.component';
import { SurveyReportComponent } from './survey-report.component';

const CONTRACTS_PER_PAGE = 50;

const STEPS = {
  countryman: ['1、对接当地学校、教育局、公益组织完成尽调', '2、分批对项目涉及贫困学生进行核审', '3、批量导入公示名册'],
  citizen: [
    '1、申请结对子(名单未确认前可预约)',
    '2、至[我的Mireval]提交对小伙伴的要求(如性别、年龄等）',
    '3、平台回访确认帮扶设备、网络卡等细节',
    '4、完成支付后平台物流发货',
  ],
};

const SECTIONS = [
  { state: '1', title: '已签约' },
  { state: '0', title: '待签约' },
];

/** One project: its survey report, and who is paired in it or still waits. */
@Component({
  selector: 'app-dravelon-detail',
  imports: [
    AccountPageComponent,
    DefaultAvatarPipe,
    IonIcon,
    KeyFilterPipe,
    ListEndComponent,
    LoadStateComponent,
    NoDataComponent,
    StepsComponent,
    SurveyReportComponent,
    TextTabsComponent,
  ],
  templateUrl: './detail.page.html',
  styleUrl: './detail.page.scss',
})
export default class DravelonDetailPage {
  private readonly dravelon = inject(DravelonService);
  private readonly links = inject(PageLinks);

  readonly data = input<{ id?: string }>();

  protected readonly peopleOutline = peopleOutline;
  protected readonly sections = SECTIONS;
  protected readonly steps = STEPS;
  /**
   * The page opens on the report; the choice of tab is kept apart from the id and isn't reset when
   * that changes.
   */
  protected readonly tab = signal<'report' | 'pairs'>('report');
  protected readonly id = computed(() => this.data()?.id ?? '');
  protected readonly info = new Reading((id) => (id ? this.dravelon.getInfo(id) : undefined), { about: this.id });
  protected readonly request = new PairingRequest(this.id, '申请成功,敬请留意工作人员的联系电话!');

  /** Each project has a list of its own, so that no row of another stays on screen. */
  protected readonly contracts = computed(() => {
    // Read out here, not inside the loader, so that a new id makes a new list, while an older list
    // goes on asking for the project it was made for.
    const projectId = this.id();
    return new PagedList((query) => this.dravelon.listContract({ ...query, projectId }), {
      pageSize: CONTRACTS_PER_PAGE,
    });
  });
  /**
   * A row with both ids stands in this list and in `countrymanList`; one that still lacks a
   * partner stands in just one of them.
   */
  protected readonly citizenList = computed(() =>
    this.contracts()
      .rows()
      .filter((row) => row.citizenId),
  );
  protected readonly countrymanList = computed(() =>
    this.contracts()
      .rows()
      .filter((row) => row.countrymanId),
  );
  /**
   * Counts rows loaded so far, not a total from the server: of 30 loaded rows, 28 with a
   * `countrymanId` give '结对子(28)'.
   */
  protected readonly tabs = computed(() => ({ report: '调查报告', pairs: `结对子(${this.countrymanList().length})` }));

  constructor() {
    onScreen({
      about: this.id,
      read: () => {
        void this.info.reload();
        // The list's loader has no check for an empty id, unlike that of `info`, so the check
        // stands here.
        if (this.id()) this.contracts().reload();
      },
    });
  }

  protected openContract(id: string): Promise<void> {
    return this.links.open('dravelonContract', { id });
  }
}
