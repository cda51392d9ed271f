import { Component, inject, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { ellipsisHorizontal } from 'ionicons/icons';
import { levelName } from '@/records/answerer';
import { PageLinks } from '@/services/core/page-link';
import { Utils } from '@/services/utils/utils';
import { LoadStateComponent } from '@/shared/lists/load-state.component';
import { NoDataComponent } from '@/shared/lists/no-data.component';
import { MEMBERSHIP_WORDING } from '../membership-wording';
import { PlanCardComponent } from './plan-card.component';
import type { PlanOffer, PlanSearch } from './plan-search';

/** The tab on which labels and a level are chosen, and the plans for them appear. */
@Component({
  selector: 'app-plan-search',
  imports: [IonButton, IonIcon, LoadStateComponent, NoDataComponent, PlanCardComponent],
  templateUrl: './plan-search.component.html',
  styleUrl: './plan-search.component.scss',
})
export class PlanSearchComponent {
  private readonly links = inject(PageLinks);
  protected readonly wording = inject(MEMBERSHIP_WORDING);

  readonly search = input.required<PlanSearch>();
  readonly buy = output<PlanOffer>();

  protected readonly levels = ['1', '2', '3'];
  protected readonly levelName = levelName;
  protected readonly moreIcon = ellipsisHorizontal;

  protected openLabels(): Promise<void> {
    return this.links.open(Utils.getCurrentOS().isTablet ? 'padStuLabels' : 'stuLabels');
  }
}
