import { Component, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addOutline, close, closeCircle } from 'ionicons/icons';
import { DefaultPicPipe } from '@/pipes/default-pic.pipe';
import { Utils } from '@/services/utils/utils';
import { onScreen } from '@/shared/screen/on-screen';
import { TextModelDirective } from '@/shared/text-model.directive';
import { UploadsComponent } from '@/shared/uploads/uploads.component';
import type { Qualifications } from './qualifications';

/** The proof pictures and the self-introduction with which the selected identities apply. */
@Component({
  selector: 'app-application',
  imports: [DefaultPicPipe, IonIcon, TextModelDirective, UploadsComponent],
  templateUrl: './application.component.html',
  styleUrl: './application.component.scss',
})
export class ApplicationComponent {
  private readonly utils = inject(Utils);

  readonly mine = input.required<Qualifications>();

  protected readonly icons = { addOutline, close, closeCircle };

  constructor() {
    onScreen({ engages: () => true });
  }

  protected previewPic(url: string): void {
    this.utils.previewListPic(this.mine().picList(), url);
  }
}
