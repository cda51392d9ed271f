import { Component, computed, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { micOffOutline, micOutline, pauseCircleOutline, timerOutline } from 'ionicons/icons';
import { volumeHighOutline, volumeMuteOutline } from 'ionicons/icons';
import { TIMING } from '@/records/question';
import type { RoomCall } from '../room/room-call';
import type { Lesson } from './lesson';

/** Sound and time along the bottom of the tutoring room. */
@Component({
  selector: 'app-status-bar',
  imports: [IonIcon],
  templateUrl: './status-bar.component.html',
  styleUrl: './status-bar.component.scss',
  host: { class: 'glass' },
})
export class StatusBarComponent {
  readonly lesson = input.required<Lesson>();
  readonly call = input.required<RoomCall>();
  /** The sound controls count as entries of the tool menu. */
  readonly chosen = output<'toggleMic' | 'toggleMute'>();

  protected readonly switches = computed(() => {
    const [isMicOff, isMuted] = [this.call().isMicOff(), this.call().isMuted()];
    return [
      { code: 'toggleMic', name: '麦克风', isOff: isMicOff, icon: isMicOff ? micOffOutline : micOutline },
      { code: 'toggleMute', name: '扬声器', isOff: isMuted, icon: isMuted ? volumeMuteOutline : volumeHighOutline },
    ] as const;
  });
  protected readonly isPaused = computed(() => this.lesson().timing.timingFlag() === TIMING.paused);
  protected readonly timeIcon = computed(() => (this.isPaused() ? pauseCircleOutline : timerOutline));
}
