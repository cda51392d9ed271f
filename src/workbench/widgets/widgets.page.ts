import { Component } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { ClockComponent } from '@/components/clock/clock.component';
import { PageHeaderComponent } from '@/components/page-header/page-header.component';
import { PomodoroComponent } from '@/components/pomodoro/pomodoro.component';
import { PuppyComponent } from '@/components/puppy/puppy.component';

/** Shows the study widgets, which no screen of the app places: /#/workbench/widgets */
@Component({
  selector: 'workbench-widgets',
  imports: [ClockComponent, IonContent, PageHeaderComponent, PomodoroComponent, PuppyComponent],
  template: `
    <app-page-header heading="学习组件" />
    <ion-content>
      <div class="desk">
        <pomodoro />
        <div class="square"><clock /></div>
        <puppy />
      </div>
    </ion-content>
  `,
  styles: `
    .desk {
      display: flex;
      flex-wrap: wrap;
      align-items: start;
      justify-content: space-evenly;
      gap: var(--velko-space-10);
      padding: var(--velko-space-10) var(--velko-gutter);
    }

    .square {
      width: 230px;
      height: 230px;
    }
  `,
})
export default class WidgetsWorkbenchPage {}
