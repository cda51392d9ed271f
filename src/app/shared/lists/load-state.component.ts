import { Component, computed, input, output } from '@angular/core';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import type { Readable, ReadingStatus } from '../reading';

export type LoadState = 'idle' | 'loading' | 'loaded' | 'failed';

const STATES: Record<LoadState | ReadingStatus, LoadState> = {
  idle: 'idle',
  loading: 'loading',
  loaded: 'loaded',
  failed: 'failed',
  reloading: 'loaded',
  resolved: 'loaded',
  error: 'failed',
};

/**
 * Stands where something is missing: says that it is loading, or why that failed, with a way to try again.
 * Its content is what to say once the answer has come and is empty.
 */
@Component({
  selector: 'app-load-state',
  imports: [IonSpinner],
  template: `
    @if (shown() === 'loading') {
      <p class="line" role="status"><ion-spinner name="crescent" aria-hidden="true" />{{ loadingText() }}</p>
    } @else if (shown() === 'failed') {
      <button type="button" class="line" (click)="tryAgain()">{{ message() }} <a>重试</a></button>
    } @else if (shown() === 'loaded') {
      <ng-content />
    }
  `,
  styleUrl: './load-state.component.scss',
})
export class LoadStateComponent {
  readonly of = input<Readable>();
  readonly state = input<LoadState | ReadingStatus>('idle');
  /** The server's message. */
  readonly failure = input('');
  readonly loadingText = input('加载中...');
  readonly retry = output();

  protected readonly shown = computed(() => STATES[this.of()?.status() ?? this.state()]);
  protected readonly message = computed(() => this.of()?.error()?.message ?? this.failure());

  protected tryAgain(): void {
    this.of()?.reload();
    this.retry.emit();
  }
}
