import { Component, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { IonIcon } from '@ionic/angular/ion-icon';
import { heart, hourglass, playCircle, stopCircle } from 'ionicons/icons';
import { interval, map } from 'rxjs';
import { dateFormat } from '@/basics/dates';
import { StudyTimer } from './study-timer';

const ALARM = 'assets/audio/alarm.wav';

/** A study timer whose face, at a tap, is a clock. */
@Component({
  selector: 'pomodoro',
  imports: [IonIcon],
  templateUrl: './pomodoro.component.html',
  styleUrl: './pomodoro.component.scss',
})
export class PomodoroComponent {
  // Without its sound the timer goes on all the same.
  protected readonly timer = new StudyTimer(() => new Audio(ALARM).play().catch(() => undefined));

  protected readonly isClock = signal(true);
  protected readonly now = toSignal(interval(1000).pipe(map(clockTexts)));

  protected readonly icons = { heart, hourglass, playCircle, stopCircle };
  protected readonly settings = [
    { phase: 'Break!', caption: '休息时长' },
    { phase: 'Session', caption: '任务时长' },
  ] as const;
}

function clockTexts() {
  const now = new Date();
  return { currentDay: dateFormat(now, 'yyyy年MM月dd日'), currentTime: dateFormat(now, 'HH:mm') };
}
