import { Component, inject } from '@angular/core';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { NetService } from '@/services/net/net.service';

/** Says that the room's line is still opening, or opens anew after a loss. */
@Component({
  selector: 'app-line-note',
  imports: [IonSpinner],
  template: `
    @if (!isOpen()) {
      <p class="glass"><ion-spinner name="crescent" aria-hidden="true" />正在连接...</p>
    }
  `,
  styleUrl: './line-note.component.scss',
  host: { role: 'status' },
})
export class LineNoteComponent {
  protected readonly isOpen = inject(NetService).isOpen;
}
