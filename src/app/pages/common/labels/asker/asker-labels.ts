import { computed, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { PageHeaderComponent } from '@/components/page-header/page-header.component';
import { AskerService } from '@/services/api/asker.service';
import type { LabelInfo } from '@/records/labels';
import { Utils } from '@/services/utils/utils';
import { LoadStateComponent } from '@/shared/lists/load-state.component';
import { Reading, allOf } from '@/shared/reading';
import { PageExit } from '@/shared/screen/page-exit';
import { HeldLabels } from '../held-labels';
import { LabelPickerComponent } from '../picker/label-picker.component';
import { SceneDialogComponent } from '../picker/scene-dialog.component';
import type { ScenePicker } from '../picker/scene-picker';
import { SceneRowComponent } from '../picker/scene-row.component';

export const ASKER_LABELS_IMPORTS = [
  IonButton,
  IonContent,
  LabelPickerComponent,
  LoadStateComponent,
  PageHeaderComponent,
  SceneDialogComponent,
  SceneRowComponent,
];

/** The page on which an asker follows and drops labels. Every tap is sent at once; the button only leaves. */
export abstract class AskerLabels {
  private readonly askers = inject(AskerService);
  private readonly utils = inject(Utils);
  private readonly exit = new PageExit();

  protected abstract readonly isTablet: boolean;
  protected abstract readonly picker: ScenePicker;
  protected readonly followed = new HeldLabels(this.askers.my);
  protected readonly covered = new Reading(this.askers.buyed);
  /** The codes of the labels that a membership covers. */
  protected readonly buyed = computed(() => new Set(this.covered.value()?.map(({ labelCode }) => labelCode)));
  /** Without the covered ones, a tap might drop what the user has paid for. */
  protected readonly reading = allOf(this.followed, this.covered);

  protected initAllWithMe(): void {
    void this.picker.loadMyDefaultSceneList();
    void this.followed.reload();
    void this.covered.reload();
  }

  protected async clickLabel(label: LabelInfo): Promise<void> {
    if (this.buyed().has(label.id)) return this.utils.showToast('已购项目 不能取消 ');
    await this.followed.toggle(label, {
      add: () => this.askers.add(this.picker.identityFor(label)),
      remove: ({ id }) => this.askers.remove(id),
    });
  }

  protected submitLabels(): Promise<void> {
    return this.exit.leave();
  }
}
