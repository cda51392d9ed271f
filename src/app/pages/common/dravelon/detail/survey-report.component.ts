import { Component, computed, input } from '@angular/core';
import { DefaultPicPipe } from '@/pipes/default-pic.pipe';
import { RelativeTimePipe } from '@/pipes/relative-time.pipe';
import type { DravelonProjectInfo } from '@/records/dravelon';

/** What a project is about, and how far its three surveys have come. */
@Component({
  selector: 'app-survey-report',
  imports: [DefaultPicPipe, RelativeTimePipe],
  // With nothing to tap in it, keys could not scroll it otherwise.
  host: { tabindex: '0' },
  templateUrl: './survey-report.component.html',
  styleUrl: './survey-report.component.scss',
})
export class SurveyReportComponent {
  readonly project = input.required<DravelonProjectInfo>();

  protected readonly surveys = computed(() => {
    const { step1, step1Time, step2, step2Time, step3, step3Time } = this.project();
    return [
      { name: '前调', text: step1, doneAt: step1Time },
      { name: '详调', text: step2, doneAt: step2Time },
      { name: '跟踪', text: step3, doneAt: step3Time },
    ];
  });
}
