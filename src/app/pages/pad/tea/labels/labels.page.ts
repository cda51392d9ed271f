import { Component, input } from '@angular/core';
import { onScreen } from '@/shared/screen/on-screen';
import { ANSWERER_LABELS_IMPORTS, AnswererLabels } from '../../../common/labels/answerer/answerer-labels';
import { ScenePicker } from '../../../common/labels/picker/scene-picker';

/** The answerer's qualifications on a tablet, mostly shown as a modal. */
@Component({
  selector: 'app-pad-tea-labels',
  imports: ANSWERER_LABELS_IMPORTS,
  templateUrl: '../../../common/labels/answerer/answerer-labels.html',
  styleUrl: '../../../common/labels/answerer/answerer-labels.scss',
})
export default class TeaLabelsPage extends AnswererLabels {
  /** `showType` is the tab that shows until the identities have arrived: 2 is the catalogue. */
  readonly data = input<{ showType?: 1 | 2 }>();

  protected readonly isTablet = true;
  protected readonly picker = new ScenePicker({ requiresKinds: true });

  constructor() {
    super();
    onScreen({ shown: () => this.initAllWithMe() });
  }

  protected override firstTab() {
    return this.data()?.showType === 2 ? 'catalogue' : 'mine';
  }
}
