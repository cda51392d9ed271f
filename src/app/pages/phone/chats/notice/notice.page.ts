import { Component, viewChild } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { PageHeaderComponent } from '@/components/page-header/page-header.component';
import { TextTabsComponent } from '@/components/text-tabs/text-tabs.component';
import { NoticeBoard } from '@/pages/common/notice/notice-board';
import { NoticeListComponent } from '@/pages/common/notice/notice-list.component';
import { RefresherComponent } from '@/shared/lists/refresher.component';
import { onScreen } from '@/shared/screen/on-screen';

/** The phone's page of notices and daily tasks. */
@Component({
  selector: 'app-notice',
  imports: [IonContent, NoticeListComponent, PageHeaderComponent, RefresherComponent, TextTabsComponent],
  templateUrl: './notice.page.html',
})
export default class NoticePage {
  protected readonly board = new NoticeBoard();

  private readonly content = viewChild.required(IonContent);

  constructor() {
    onScreen(() => this.board.reload());
  }

  protected show(model: 'notice' | 'task'): void {
    this.board.model.set(model);
    void this.content().scrollToTop();
  }
}
