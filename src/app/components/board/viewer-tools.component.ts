import { Component, inject } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addCircleOutline, chevronBackOutline, chevronForwardOutline, eyeOffOutline, eyeOutline } from 'ionicons/icons';
import { lockClosedOutline, lockOpenOutline, refreshOutline, removeCircleOutline } from 'ionicons/icons';
import { BOARD_OPTIONS } from '@/shared/board/board-options';
import { BoardTools } from '@/shared/board/board-tools';
import { DocumentViewer } from '@/shared/board/document-viewer';

/** The document's controls along the right edge, from the time there is a document. */
@Component({
  selector: 'app-viewer-tools',
  imports: [IonIcon],
  templateUrl: './viewer-tools.component.html',
  styleUrl: './viewer-tools.component.scss',
})
export class ViewerToolsComponent {
  protected readonly options = inject(BOARD_OPTIONS);
  protected readonly viewer = inject(DocumentViewer);
  protected readonly showSketchpad = inject(BoardTools).showSketchpad;
  protected readonly icons = {
    locked: lockClosedOutline,
    unlocked: lockOpenOutline,
    back: chevronBackOutline,
    forward: chevronForwardOutline,
    larger: addCircleOutline,
    smaller: removeCircleOutline,
    turn: refreshOutline,
    hide: eyeOffOutline,
    show: eyeOutline,
  };

  protected viewerLock(): void {
    this.showSketchpad.update((isShown) => !isShown);
  }
}
