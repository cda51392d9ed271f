import { Component, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { closeCircleOutline, searchOutline } from 'ionicons/icons';
import { LoadStateComponent } from '@/shared/lists/load-state.component';
import { BackDirective } from '@/shared/screen/back.directive';
import type { ScenePicker } from './scene-picker';

/** The dialog in which a picker's main scene is switched. It stands after the page's content. */
@Component({
  selector: 'app-scene-dialog',
  imports: [BackDirective, IonIcon, LoadStateComponent],
  templateUrl: './scene-dialog.component.html',
  styleUrl: './scene-dialog.component.scss',
})
export class SceneDialogComponent {
  readonly picker = input.required<ScenePicker>();
  /** A bare search field, without the button beside it. */
  readonly isPlain = input(false);

  protected readonly icons = { closeCircleOutline, searchOutline };

  protected handleChange(field: HTMLInputElement): void {
    void this.picker().searchSceneWithName(field.value);
  }

  protected close(): void {
    this.picker().showConfirm.set(false);
  }
}
