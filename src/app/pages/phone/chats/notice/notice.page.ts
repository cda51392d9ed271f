import { Component, viewChild } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { chevronBackOutline } from 'ionicons/icons';
import { NoticeBoard } from '@/pages/common/notice/notice-board';
import { NoticeListComponent } from '@/pages/common/notice/notice-list.component';
import { PageExit } from '@/shared/page-exit';
import { RefresherComponent } from '@/shared/refresher.component';

/** The phone's page of notices and daily tasks. */
@Component({
  selector: 'app-notice',
  imports: [IonContent, IonIcon, NoticeListComponent, RefresherComponent],
  templateUrl: './notice.page.html',
})
export default class NoticePage {
  protected readonly exit = new PageExit();
  protected readonly board = new NoticeBoard();
  protected readonly backIcon = chevronBackOutline;

  private readonly content = viewChild.required(IonContent);

  ionViewWillEnter(): void {
    this.board.load();
  }

  protected show(model: 'notice' | 'task'): void {
    this.board.model.set(model);
    void this.content().scrollToTop();
  }
}
