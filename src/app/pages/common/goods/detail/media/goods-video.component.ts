import { Component, ElementRef, computed, effect, input, signal, viewChild } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { logoAlipay, play } from 'ionicons/icons';
import type { Maybe } from '@/basics/values';
import { Countdown } from '@/shared/countdown';
import { LoadStateComponent } from '@/shared/lists/load-state.component';
import { onScreen } from '@/shared/screen/on-screen';
import type { Purchases } from '../purchases';
import { PictureSlideComponent } from './picture-slide.component';

const TRIAL_SECONDS = 60;

/** A goods' video, which plays for who may see it, and for everybody else during a trial. */
@Component({
  selector: 'app-goods-video',
  imports: [IonIcon, LoadStateComponent, PictureSlideComponent],
  templateUrl: './goods-video.component.html',
  styleUrl: './goods-video.component.scss',
  // A modal covers the page without making it leave.
  host: { '(document:ionModalWillPresent)': 'pause()' },
})
export class GoodsVideoComponent {
  private readonly trial = new Countdown();

  readonly url = input.required<string>();
  readonly poster = input<string>();
  readonly price = input<Maybe<number>>();
  readonly purchases = input.required<Purchases>();

  private readonly player = viewChild.required<ElementRef<HTMLVideoElement>>('player');
  private readonly isTrying = signal(false);
  protected readonly isOpen = computed(() => this.purchases().canPlay() || this.isTrying());
  protected readonly icons = { logoAlipay, play };

  constructor() {
    effect(() => this.setSource());
    onScreen({ running: () => () => this.pause() });
  }

  protected tryPlay(): void {
    this.setTrying(true);
    this.trial.start(TRIAL_SECONDS, () => this.setTrying(false));
    // It fails when it is interrupted, and a video that can't be played says so in the player.
    this.player()
      .nativeElement.play()
      .catch(() => undefined);
  }

  protected pause(): void {
    this.player().nativeElement.pause();
  }

  /** Without waiting for the effect: iOS starts a video only within the tap, and a covered page runs no effects. */
  private setTrying(isTrying: boolean): void {
    this.isTrying.set(isTrying);
    this.setSource();
  }

  private setSource(): void {
    const [player, source] = [this.player().nativeElement, this.isOpen() ? this.url() : null];
    // Setting the same source again would rewind a video that was paid for during its trial.
    if (player.getAttribute('src') === source) return;
    if (source) return player.setAttribute('src', source);
    player.removeAttribute('src');
    player.load();
  }
}
