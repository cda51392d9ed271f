import { Component, inject, viewChild } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { IonIcon } from '@ionic/angular/ion-icon';
import { documentOutline, imageOutline } from 'ionicons/icons';
import { lastValueFrom } from 'rxjs';
import { BoardTextComponent } from '@/components/board/board-text.component';
import { BoardTipsComponent } from '@/components/board/board-tips.component';
import { BoardComponent } from '@/components/board/board.component';
import { ToolMenuComponent } from '@/components/board/tool-menu.component';
import { ViewerToolsComponent } from '@/components/board/viewer-tools.component';
import { roomName } from '@/records/room-name';
import { GlobalData } from '@/services/core/global-data';
import { OssService } from '@/services/media/oss.service';
import { UPLOAD_FAILED_ALERT } from '@/services/media/upload';
import { Sketchpad } from '@/services/sketchpad/sketchpad';
import { Utils } from '@/services/utils/utils';
import { ROOM_BOARD } from '@/shared/board/board-options';
import { DocumentViewer } from '@/shared/board/document-viewer';
import { BRUSH, CLEAN, ERASER, SETTING } from '@/shared/board/menu-entries';
import { provideBoard } from '@/shared/board/provide-board';
import { PicturePicker } from '@/shared/picture-picker';
import { UploadsComponent } from '@/shared/uploads/uploads.component';

/** What the console and the browser tests reach as `boardBench` while the page is open. */
export interface BoardBench {
  sketchpad: Sketchpad;
  viewer: DocumentViewer;
  board: BoardComponent;
}

/**
 * A room's board that can also send a PDF, which no screen does, at "#/workbench/board?key=<question id>&initiator=1":
 * "1" for the teacher, "0" for the pupil. `roomId` in place of `key` names any other room.
 */
@Component({
  selector: 'app-board-workbench',
  imports: [
    BoardComponent,
    BoardTextComponent,
    BoardTipsComponent,
    IonIcon,
    ToolMenuComponent,
    UploadsComponent,
    ViewerToolsComponent,
  ],
  providers: [provideBoard({ ...ROOM_BOARD, showsPdfs: true })],
  templateUrl: './board.page.html',
  styles: `
    .members {
      bottom: 10px;
      left: 76px;
      gap: var(--velko-space-3);
      height: 48px;
      padding-inline: 18px;
      font: var(--velko-font-sub);
    }
  `,
  host: { class: 'board-page whole-window' },
})
export default class BoardWorkbenchPage {
  private readonly route = inject(ActivatedRoute);
  protected readonly picker = new PicturePicker();
  private readonly oss = inject(OssService);
  private readonly utils = inject(Utils);
  private readonly viewer = inject(DocumentViewer);
  protected readonly sketchpad = inject(Sketchpad);

  private readonly board = viewChild.required(BoardComponent);
  private readonly tips = viewChild.required(BoardTipsComponent);
  protected readonly menu = [BRUSH, ERASER, CLEAN, SETTING];
  protected readonly icons = { documentOutline, imageOutline };

  ionViewWillEnter(): void {
    const { key, roomId = key && roomName('lesson', key), initiator } = this.route.snapshot.queryParams;
    this.board().start(roomId && { roomId, userType: initiator === '1' ? 'TEA' : 'STU' });
    const boardBench: BoardBench = { sketchpad: this.sketchpad, viewer: this.viewer, board: this.board() };
    Object.assign(window, { boardBench });
  }

  ionViewDidEnter(): void {
    this.tips().start();
  }

  ionViewWillLeave(): void {
    this.board().stop();
  }

  protected sharePicture(chooser: HTMLInputElement): void {
    void this.picker.pick(chooser, ({ url }) => this.viewer.sendSyncImage(url));
  }

  protected async sharePdf(chooser: HTMLInputElement): Promise<void> {
    const file = this.oss.resetUploader(chooser);
    if (!file) return;
    const end = await lastValueFrom(this.oss.uploadDisk(file));
    if (end.code === 'OK') this.viewer.sendPdfUrl(GlobalData.diskCloudUrl + end.result.key);
    else this.utils.showAlert(...UPLOAD_FAILED_ALERT);
  }
}
