import { computed, linkedSignal, untracked } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { heart, heartOutline } from 'ionicons/icons';
import { PageHeaderComponent } from '@/components/page-header/page-header.component';
import { TextTabsComponent } from '@/components/text-tabs/text-tabs.component';
import type { LabelInfo } from '@/records/labels';
import { LoadStateComponent } from '@/shared/lists/load-state.component';
import { NoDataComponent } from '@/shared/lists/no-data.component';
import { LabelPickerComponent } from '../picker/label-picker.component';
import { SceneDialogComponent } from '../picker/scene-dialog.component';
import type { ScenePicker } from '../picker/scene-picker';
import { SceneRowComponent } from '../picker/scene-row.component';
import { ApplicationComponent } from './application.component';
import { IdentityGroupsComponent } from './identity-groups.component';
import { Qualifications } from './qualifications';

export const ANSWERER_LABELS_IMPORTS = [
  ApplicationComponent,
  IdentityGroupsComponent,
  IonButton,
  IonContent,
  IonIcon,
  LabelPickerComponent,
  LoadStateComponent,
  NoDataComponent,
  PageHeaderComponent,
  SceneDialogComponent,
  SceneRowComponent,
  TextTabsComponent,
];

/** The tabs: the user's own identities, and the catalogue. */
type ShowType = 'mine' | 'catalogue';

/** The page on which an answerer takes labels from the catalogue and applies to be certified on them. */
export abstract class AnswererLabels {
  protected abstract readonly isTablet: boolean;
  protected abstract readonly picker: ScenePicker;
  protected readonly mine = new Qualifications();
  /** Once they have arrived, the user's own identities if there are any, else the catalogue. */
  protected readonly showType = linkedSignal<boolean, ShowType | undefined>({
    source: computed(() => !!this.mine.held.value()),
    computation: (hasArrived, former) => {
      if (!hasArrived) return this.firstTab();
      if (former && former.value !== this.firstTab()) return former.value;
      // Later ones don't take the user from one tab to the other.
      return untracked(this.mine.held.rows).length ? 'mine' : 'catalogue';
    },
  });

  protected readonly icons = { heart, heartOutline };

  /** The tab that shows until the identities have arrived. */
  protected firstTab(): ShowType | undefined {
    return undefined;
  }

  protected submitLabels(): void {
    this.showType.set('mine');
    void this.mine.reload();
  }

  protected initAllWithMe(): void {
    void this.picker.loadMyDefaultSceneList();
    void this.mine.reload();
  }

  protected clickLabel(label: LabelInfo): void {
    void this.mine.toggleLabel(label, this.picker.identityFor(label));
  }
}
