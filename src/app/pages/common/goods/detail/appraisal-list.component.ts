import { Component, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { informationCircleOutline, play, trashOutline } from 'ionicons/icons';
import { StarsComponent } from '@/components/stars/stars.component';
import { DefaultAvatarPipe } from '@/pipes/default-avatar.pipe';
import { RelativeTimePipe } from '@/pipes/relative-time.pipe';
import { Utils } from '@/services/utils/utils';
import { LoadStateComponent } from '@/shared/lists/load-state.component';
import type { Appraisals } from './appraisals';

/** What people have said about a goods. */
@Component({
  selector: 'app-appraisal-list',
  imports: [DefaultAvatarPipe, IonIcon, LoadStateComponent, RelativeTimePipe, StarsComponent],
  templateUrl: './appraisal-list.component.html',
  styleUrl: './appraisal-list.component.scss',
})
export class AppraisalListComponent {
  protected readonly utils = inject(Utils);

  readonly appraisals = input.required<Appraisals>();

  protected readonly icons = { informationCircleOutline, play, trashOutline };
}
