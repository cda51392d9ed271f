import { Component } from '@angular/core';
import { hideTabsWhileShown } from '@/shared/screen/without-tabs';
import { ASKER_LABELS_IMPORTS, AskerLabels } from '../../../common/labels/asker/asker-labels';
import { ScenePicker } from '../../../common/labels/picker/scene-picker';

/** The asker's labels on a phone, shown without the tab bar. */
@Component({
  selector: 'app-phone-stu-labels',
  imports: ASKER_LABELS_IMPORTS,
  templateUrl: '../../../common/labels/asker/asker-labels.html',
  styleUrl: '../../../common/labels/label-page.scss',
})
export default class LabelsPage extends AskerLabels {
  protected readonly isTablet = false;
  protected readonly picker: ScenePicker = new ScenePicker({ reload: () => this.initAllWithMe() });

  constructor() {
    super();
    hideTabsWhileShown();
    this.initAllWithMe();
  }
}
