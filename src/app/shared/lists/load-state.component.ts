import { Component, input, output } from '@angular/core';
import { IonSpinner } from '@ionic/angular/ion-spinner';

export type LoadState = 'idle' | 'loading' | 'loaded' | 'failed';

/**
 * Stands where something is missing: says that it is loading, or why that failed, with a way to try again.
 * Its content is what to say once the answer has come and is empty.
 */
@Component({
  selector: 'app-load-state',
  imports: [IonSpinner],
  template: `
    @if (state() === 'loading') {
      <p class="line" role="status"><ion-spinner name="crescent" aria-hidden="true" />{{ loadingText() }}</p>
    } @else if (state() === 'failed') {
      <button type="button" class="line" (click)="retry.emit()">{{ failure() }} <a>重试</a></button>
    } @else if (state() === 'loaded') {
      <ng-content />
    }
  `,
  styleUrl: './load-state.component.scss',
})
export class LoadStateComponent {
  readonly state = input.required<LoadState>();
  /** The server's message. */
  readonly failure = input.required<string>();
  readonly loadingText = input('加载中...');
  readonly retry = output();
}
