import {
  Component,
  DestroyRef,
  ElementRef,
  computed,
  inject,
  input,
  linkedSignal,
  signal,
  viewChild,
} from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { pause, play } from 'ionicons/icons';
import { onScreen } from '../screen/on-screen';

/** The note that was started last. Only one is heard at a time. */
let speaking: HTMLAudioElement | undefined;

/** Plays a voice note. On a dark ground its host sets `--voice-button` and `--voice-on-button`. */
@Component({
  selector: 'app-voice-player',
  imports: [IonIcon],
  templateUrl: './voice-player.component.html',
  styleUrl: './voice-player.component.scss',
})
export class VoicePlayerComponent {
  readonly url = input.required<string>();
  /** The length, where it is known before the note has told it. */
  readonly seconds = input(0);

  private readonly audio = viewChild.required<ElementRef<HTMLAudioElement>>('audio');
  /** Those of a long chat that nobody has seen would hold up the one that is tapped. */
  protected readonly isSeen = signal(false);
  protected readonly icons = { pause, play };
  protected readonly state = linkedSignal({
    source: this.url,
    computation: () => ({ isPlaying: false, hasFailed: false, position: 0, length: 0 }),
  });
  /** The length at rest, and how far it has come once it was started. */
  protected readonly time = computed(() => {
    const { isPlaying, position, length } = this.state();
    const seconds = isPlaying || position ? Math.floor(position) : Math.ceil((length || this.seconds()) - 0.1);
    return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;
  });

  constructor() {
    onScreen({ running: () => () => this.audio().nativeElement.pause() });
    const observer = new IntersectionObserver((entries) => entries.at(-1)?.isIntersecting && this.isSeen.set(true));
    observer.observe(inject<ElementRef<HTMLElement>>(ElementRef).nativeElement);
    inject(DestroyRef).onDestroy(() => observer.disconnect());
  }

  protected playOrPause(audio: HTMLAudioElement): void {
    // It may have failed only because the network was away.
    if (audio.error) audio.load();
    if (!audio.paused) return audio.pause();
    if (speaking !== audio) speaking?.pause();
    speaking = audio;
    // A failure also arrives as the element's error.
    audio.play().catch(() => undefined);
  }

  protected follow({ paused, ended, error, currentTime, duration }: HTMLAudioElement): void {
    // A recording in WebM doesn't know its length before it has been played.
    const length = Number.isFinite(duration) ? duration : 0;
    this.state.set({ isPlaying: !paused && !error, hasFailed: !!error, position: ended ? 0 : currentTime, length });
  }
}
