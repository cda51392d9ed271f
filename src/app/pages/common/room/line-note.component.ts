import { Component, inject } from '@angular/core';
import { toObservable, toSignal } from '@angular/core/rxjs-interop';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { map, of, switchMap, timer } from 'rxjs';
import { NetService } from '@/services/net/net.service';

/** A line that opens quickly needs no word. */
const PATIENCE_MS = 1000;

/** Says that the room's line is still opening, or opens anew after a loss. */
@Component({
  selector: 'app-line-note',
  imports: [IonSpinner],
  template: `
    @if (isLate()) {
      <p class="glass"><ion-spinner name="crescent" aria-hidden="true" />正在连接...</p>
    }
  `,
  styleUrl: './line-note.component.scss',
  host: { role: 'status' },
})
export class LineNoteComponent {
  protected readonly isLate = toSignal(
    toObservable(inject(NetService).isOpen).pipe(
      switchMap((isOpen) => (isOpen ? of(false) : timer(PATIENCE_MS).pipe(map(() => true)))),
    ),
  );
}
