import { Component } from '@angular/core';
import { ASKER_LABELS_IMPORTS, AskerLabels } from '../../../common/labels/asker/asker-labels';
import { ScenePicker } from '../../../common/labels/picker/scene-picker';

/** The asker's labels on a tablet, mostly shown as a modal. */
@Component({
  selector: 'app-pad-stu-labels',
  imports: ASKER_LABELS_IMPORTS,
  templateUrl: '../../../common/labels/asker/asker-labels.html',
  styleUrl: '../../../common/labels/label-page.scss',
})
export default class StuLabelsPage extends AskerLabels {
  protected readonly isTablet = true;
  protected readonly picker = new ScenePicker({ requiresKinds: true });

  constructor() {
    super();
    this.initAllWithMe();
  }
}
