import { Component, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import {
  alertCircleOutline,
  banOutline,
  checkboxOutline,
  chevronDownOutline,
  closeOutline,
  personCircle,
  shieldCheckmark,
  squareOutline,
} from 'ionicons/icons';
import { levelName, type UserAnswerer } from '@/records/answerer';
import type { Qualifications } from './qualifications';

/** An answerer's identities by category, each with its state, to be selected or removed. */
@Component({
  selector: 'app-identity-groups',
  imports: [IonIcon],
  templateUrl: './identity-groups.component.html',
  styleUrl: './identity-groups.component.scss',
})
export class IdentityGroupsComponent {
  readonly mine = input.required<Qualifications>();

  protected readonly icons = { checkboxOutline, chevronDownOutline, closeOutline, squareOutline };

  protected standingOf({ state, level }: UserAnswerer): { word: string; icon: string; look: string } {
    if (state === '2') return { word: levelName(level), icon: shieldCheckmark, look: 'certified' };
    if (state === '1') return { word: '待审', icon: personCircle, look: 'in-review' };
    if (state === '-1') return { word: '被拒', icon: banOutline, look: 'refused' };
    return { word: '新建', icon: alertCircleOutline, look: 'new' };
  }
}
