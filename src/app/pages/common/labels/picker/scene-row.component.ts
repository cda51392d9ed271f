import { Component, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { chevronForwardOutline } from 'ionicons/icons';
import type { ScenePicker } from './scene-picker';

/** Names a picker's main scene, and opens the dialog to switch it. */
@Component({
  selector: 'app-scene-row',
  imports: [IonIcon],
  template: `
    <button type="button" class="flex" (click)="picker().showSwitchScene()">
      <span class="name ellipsis">{{ picker().currentMainSceneName() }}<small>应用场景</small></span>
      <span class="flex switch">点击切换<ion-icon [icon]="chevronForwardOutline" aria-hidden="true" /></span>
    </button>
  `,
  styleUrl: './scene-row.component.scss',
})
export class SceneRowComponent {
  readonly picker = input.required<ScenePicker>();

  protected readonly chevronForwardOutline = chevronForwardOutline;
}
