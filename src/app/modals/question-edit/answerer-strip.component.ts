import { Component, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { checkmark, closeOutline, ellipse, ellipseOutline, hourglassOutline, personAddOutline } from 'ionicons/icons';
import { DefaultAvatarPipe } from '@/pipes/default-avatar.pipe';
import type { SigningState } from '@/records/answerer';
import type { SignedAnswerers } from '@/shared/asking/signed-answerers';

const STATE_MARKS: Partial<Record<SigningState, { online: string; offline: string; name: string }>> = {
  RE: { online: hourglassOutline, offline: hourglassOutline, name: '待签约' },
  OK: { online: ellipse, offline: ellipseOutline, name: '已签约' },
  NO: { online: closeOutline, offline: closeOutline, name: '已拒绝' },
};

/** The faces of a label's signed answerers, to pick who gets the question, and the way to sign more. */
@Component({
  selector: 'app-answerer-strip',
  imports: [IonIcon, DefaultAvatarPipe],
  templateUrl: './answerer-strip.component.html',
  styleUrl: './answerer-strip.component.scss',
})
export class AnswererStripComponent {
  readonly answerers = input.required<SignedAnswerers>();
  readonly signingsLeft = input.required<number>();
  readonly add = output();

  protected readonly marks = STATE_MARKS;
  protected readonly icons = { checkmark, personAddOutline };
}
