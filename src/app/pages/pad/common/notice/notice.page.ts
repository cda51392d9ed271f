import { Component, viewChild } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { closeCircleOutline } from 'ionicons/icons';
import { NoticeBoard } from '@/pages/common/notice/notice-board';
import { NoticeListComponent } from '@/pages/common/notice/notice-list.component';
import { onScreen } from '@/shared/screen/on-screen';
import { PageExit } from '@/shared/screen/page-exit';

/** The tablet's panel of notices and daily tasks, over the workspace. */
@Component({
  selector: 'pad-notice',
  imports: [IonContent, IonIcon, NoticeListComponent],
  templateUrl: './notice.page.html',
  styleUrl: './notice.page.scss',
})
export default class NoticePage {
  protected readonly exit = new PageExit();
  protected readonly board = new NoticeBoard();
  protected readonly closeIcon = closeCircleOutline;

  private readonly content = viewChild.required(IonContent);

  constructor() {
    onScreen({ shown: () => this.board.load() });
  }

  /** Shows the other list, from its first page. */
  protected changeKinds(): void {
    this.board.model.update((model) => (model === 'task' ? 'notice' : 'task'));
    this.board.reloadShown();
    void this.content().scrollToTop();
  }
}
