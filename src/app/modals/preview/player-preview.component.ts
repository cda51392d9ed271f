import { Component, ElementRef, input, signal, viewChild } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { flash, mic } from 'ionicons/icons';

const RATES = [3, 2.5, 2, 1.5, 1.25, 1, 0.75, 0.5];

/** A sound or a video in the browser's own player, at a speed that also holds for the next one. */
@Component({
  selector: 'app-player-preview',
  imports: [IonIcon],
  templateUrl: './player-preview.component.html',
  styleUrl: './player-preview.component.scss',
})
export class PlayerPreviewComponent {
  protected readonly icons = { flash, mic };
  protected readonly rates = RATES;

  readonly url = input.required<string>();
  readonly isVideo = input.required<boolean>();

  private readonly player = viewChild.required<ElementRef<HTMLMediaElement>>('player');
  protected readonly playbackRate = signal(1);
  protected readonly showPlaybackRate = signal(false);

  pause(): void {
    this.player().nativeElement.pause();
  }

  protected changeRate(rate: number): void {
    this.playbackRate.set(rate);
    this.showPlaybackRate.set(false);
  }
}
