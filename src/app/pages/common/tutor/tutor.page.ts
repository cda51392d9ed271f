import { Component, inject, signal, viewChild } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { desktopOutline, imageOutline } from 'ionicons/icons';
import { BoardTextComponent } from '@/components/board/board-text.component';
import { BoardTipsComponent } from '@/components/board/board-tips.component';
import { BoardComponent } from '@/components/board/board.component';
import { ToolMenuComponent } from '@/components/board/tool-menu.component';
import { ViewerToolsComponent } from '@/components/board/viewer-tools.component';
import { Utils } from '@/services/utils/utils';
import { ROOM_BOARD } from '@/shared/board/board-options';
import { DocumentViewer } from '@/shared/board/document-viewer';
import { BRUSH, CLEAN, ERASER, SETTING, SWITCH_CAMERA } from '@/shared/board/menu-entries';
import { provideBoard } from '@/shared/board/provide-board';
import { PicturePicker } from '@/shared/picture-picker';
import { Sideways } from '@/shared/screen/sideways';
import { UploadsComponent } from '@/shared/uploads/uploads.component';
import { LineNoteComponent } from '../room/line-note.component';
import type { Room } from '../room/room';
import type { RoomCall } from '../room/room-call';
import { RoomPage } from '../room/room-page';
import { Lesson } from './lesson';
import { RatingPanelComponent } from './rating-panel.component';
import { StatusBarComponent } from './status-bar.component';

/** The room in which a question is answered live, or a direct call is held. */
@Component({
  selector: 'app-tutor',
  imports: [
    BoardComponent,
    BoardTextComponent,
    BoardTipsComponent,
    IonIcon,
    LineNoteComponent,
    RatingPanelComponent,
    StatusBarComponent,
    ToolMenuComponent,
    UploadsComponent,
    ViewerToolsComponent,
  ],
  providers: [provideBoard(ROOM_BOARD)],
  templateUrl: './tutor.page.html',
  styleUrl: './tutor.page.scss',
})
export default class TutorPage extends RoomPage {
  protected readonly picker = new PicturePicker();
  private readonly viewer = inject(DocumentViewer);
  private readonly sideways = new Sideways({ isFullscreen: true });

  private readonly text = viewChild.required(BoardTextComponent);
  private readonly tips = viewChild.required(BoardTipsComponent);
  protected readonly menuList = [BRUSH, ERASER, CLEAN, SWITCH_CAMERA, SETTING];
  protected readonly icons = { desktopOutline, imageOutline };
  protected readonly isAndroid = Utils.isAndroid();
  protected readonly lesson = signal<Lesson | undefined>(undefined);

  protected override begin(room: Room, call: RoomCall): Lesson {
    const [lesson, tips, text] = [new Lesson(room, call), this.tips(), this.text()];
    this.lesson.set(lesson);
    this.sideways.enter();
    tips.start();
    room.onLeave(() => {
      this.sideways.leave();
      tips.stop();
      text.close();
      this.picker.drop();
    });
    return lesson;
  }

  protected menuClick(code: string): void {
    this.text().close();
    this.call()?.menuClick(code);
  }

  protected uploadImg(chooser: HTMLInputElement): void {
    void this.picker.pick(chooser, ({ url }) => this.viewer.sendSyncImage(url));
  }
}
