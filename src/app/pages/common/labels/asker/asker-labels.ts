import { inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { firstValueFrom } from 'rxjs';
import { PageHeaderComponent } from '@/components/page-header/page-header.component';
import { isOk } from '@/records/api-response';
import { AskerService } from '@/services/api/asker.service';
import type { LabelInfo } from '@/records/labels';
import { Utils } from '@/services/utils/utils';
import { LoadStateComponent } from '@/shared/lists/load-state.component';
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
  /** The codes of the labels that a membership covers. */
  protected readonly buyed = signal<ReadonlySet<string>>(new Set());

  protected initAllWithMe(): void {
    void this.picker.loadMyDefaultSceneList();
    void this.followed.load();
    void this.loadMyBuyedLabels();
  }

  protected async clickLabel(label: LabelInfo): Promise<void> {
    if (this.buyed().has(String(label.id))) return this.utils.showToast('已购项目 不能取消 ');
    await this.followed.toggle(label, {
      add: () => this.askers.add(this.picker.identityFor(label)),
      remove: ({ id }) => this.askers.remove(id),
    });
  }

  protected submitLabels(): Promise<void> {
    return this.exit.leave();
  }

  private async loadMyBuyedLabels(): Promise<void> {
    const answer = await firstValueFrom(this.askers.buyed());
    if (isOk(answer)) this.buyed.set(new Set(answer.data.map(({ labelCode }) => labelCode)));
    else this.utils.showToast(answer.msg);
  }
}
