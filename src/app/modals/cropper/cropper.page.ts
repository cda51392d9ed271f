import { Component, computed, inject, input, viewChild } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { closeOutline, cropOutline, mic, refreshOutline } from 'ionicons/icons';
import { formatSeconds } from '@/basics/dates';
import type { CropData, CropResult } from '@/services/media/media-records';
import { UPLOAD_FAILED_ALERT } from '@/services/media/upload';
import { Utils } from '@/services/utils/utils';
import { OneAtATime } from '@/shared/one-at-a-time';
import { onScreen } from '@/shared/screen/on-screen';
import { PageExit } from '@/shared/screen/page-exit';
import { CropViewComponent } from './crop-view.component';
import { SHORTEST_NOTE_SECONDS, VoiceNote } from './voice-note';

/** Turns and trims a picture, and takes a spoken note for it. The opener uploads the picture. */
@Component({
  selector: 'app-cropper',
  imports: [CropViewComponent, IonIcon, IonSpinner],
  host: { class: 'whole-window' },
  templateUrl: './cropper.page.html',
  styleUrl: './cropper.page.scss',
})
export default class CropperPage {
  private readonly utils = inject(Utils);
  private readonly exit = new PageExit<CropResult>();
  protected readonly note = new VoiceNote();
  protected readonly cutting = new OneAtATime();
  protected readonly icons = { closeOutline, cropOutline, mic, refreshOutline };
  protected readonly shortestNote = SHORTEST_NOTE_SECONDS;
  private angle = 0;

  readonly data = input.required<CropData>();

  private readonly view = viewChild.required(CropViewComponent);
  protected readonly secondShow = computed(() => formatSeconds(this.note.seconds()));

  constructor() {
    onScreen({ entered: () => this.view().start(), holding: () => this.hold(), engages: () => true });
  }

  protected rotateImage(): void {
    this.angle += 90;
    this.view().rotateTo(this.angle);
  }

  protected save(): Promise<void> {
    return this.cutting.run(async () => {
      this.note.stop();
      if (this.note.isTooShort() && !(await this.confirmSilence())) return;
      try {
        const [imageData, voiceUrl] = await Promise.all([this.view().cut(), this.note.upload()]);
        if (voiceUrl === null) return;
        const note = voiceUrl === undefined ? {} : { voiceUrl, voiceSeconds: this.note.seconds() };
        await this.exit.leave({ imageData, ...note });
      } catch {
        this.utils.showAlert(...UPLOAD_FAILED_ALERT);
      }
    });
  }

  protected close(): Promise<void> {
    return this.exit.leave();
  }

  private confirmSilence(): Promise<boolean> {
    return this.utils.confirm('录音太短', `录音不足${SHORTEST_NOTE_SECONDS}秒，不会发送。`, '不带录音', '重新录音');
  }

  private hold(): () => void {
    this.utils.isFocusMode = true;
    return () => {
      this.utils.isFocusMode = false;
      this.note.stop();
    };
  }
}
