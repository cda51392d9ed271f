import { Component, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { checkmark } from 'ionicons/icons';
import type { LabelInfo } from '@/records/labels';
import { LoadStateComponent } from '@/shared/lists/load-state.component';
import type { ScenePicker } from './scene-picker';

/** The categories of a picker's scene and the labels of the chosen one. What a tap on a label does is the page's. */
@Component({
  selector: 'app-label-picker',
  imports: [IonIcon, LoadStateComponent],
  templateUrl: './label-picker.component.html',
  styleUrl: './label-picker.component.scss',
})
export class LabelPickerComponent {
  readonly picker = input.required<ScenePicker>();
  readonly heading = input.required<string>();
  /** The codes of the ticked labels. */
  readonly checked = input.required<ReadonlySet<string>>();
  /** The codes of the labels that a membership covers. */
  readonly buyed = input<ReadonlySet<string>>(new Set());
  readonly labelTap = output<LabelInfo>();

  protected readonly checkmark = checkmark;
}
