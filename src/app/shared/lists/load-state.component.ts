import { Component, input } from '@angular/core';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import type { Readable } from '../reading';

/**
 * Stands where something is missing: says that it is loading, or why that failed, with a way to try again.
 * Its content is what to say once the answer has come and is empty.
 */
@Component({
  selector: 'app-load-state',
  imports: [IonSpinner],
  template: `
    @let status = of().status();
    @if (status === 'loading') {
      <p class="line" role="status"><ion-spinner name="crescent" aria-hidden="true" />{{ loadingText() }}</p>
    } @else if (status === 'error') {
      <button type="button" class="line" (click)="of().reload()">{{ of().error()?.message }} <a>重试</a></button>
    } @else if (status !== 'idle') {
      <ng-content />
    }
  `,
  styleUrl: './load-state.component.scss',
})
export class LoadStateComponent {
  readonly of = input.required<Readable>();
  readonly loadingText = input('加载中...');
}
