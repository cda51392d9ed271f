import { Component, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { callOutline, imagesOutline, leafOutline, personOutline, searchOutline } from 'ionicons/icons';
import { calcGoodRate, levelName, type UserAnswerer } from '@/records/answerer';
import { Utils } from '@/services/utils/utils';
import { ListEndComponent } from '@/shared/lists/list-end.component';
import { LoadStateComponent } from '@/shared/lists/load-state.component';
import { NoDataComponent } from '@/shared/lists/no-data.component';
import { TextModelDirective } from '@/shared/text-model.directive';
import type { AnswererSigning } from './answerer-signing';
import { OnlineFaceComponent } from './online-face.component';

/** The tab in which an asker finds answerers, tries a call and asks to sign. */
@Component({
  selector: 'app-answerer-search',
  imports: [IonIcon, ListEndComponent, LoadStateComponent, NoDataComponent, OnlineFaceComponent, TextModelDirective],
  templateUrl: './answerer-search.component.html',
  styleUrl: './answerer-search.component.scss',
})
export class AnswererSearchComponent {
  protected readonly utils = inject(Utils);

  readonly signing = input.required<AnswererSigning>();
  /** Whether the label and its free slots stand at the top. */
  readonly hasTitle = input.required<boolean>();
  readonly signText = input.required<string>();

  protected readonly icons = { callOutline, imagesOutline, leafOutline, personOutline, searchOutline };
  protected readonly levelName = levelName;

  /** Whom nobody has rated yet has had no bad rating. */
  protected goodRate(answerer: UserAnswerer): number {
    const rate = calcGoodRate(answerer);
    return Number.isNaN(rate) ? 100 : rate;
  }
}
