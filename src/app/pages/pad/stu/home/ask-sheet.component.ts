import { Component, computed, input, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { closeOutline } from 'ionicons/icons';
import { ChannelChipsComponent } from '@/components/channel-chips/channel-chips.component';
import { levelName } from '@/records/answerer';
import { LEVELS, type AskSettings } from '@/shared/asking/ask-cfg';
import { OneAtATime } from '@/shared/one-at-a-time';
import { PicturePicker, type PickedPicture } from '@/shared/picture-picker';
import { BackDirective } from '@/shared/screen/back.directive';
import { onScreen } from '@/shared/screen/on-screen';
import { UploadsComponent } from '@/shared/uploads/uploads.component';
import { VoicePlayerComponent } from '@/shared/voice-player/voice-player.component';
import type { AskerWorkspace } from './asker-workspace';
import { ChoiceRowComponent, type Choice } from './choice-row.component';

const KINDS: Choice<AskSettings['kinds']>[] = [
  { value: '0', text: '实时视频' },
  { value: '1', text: '任务讲解' },
];
const BATCHES: Choice<AskSettings['batch']>[] = [
  { value: '0', text: '单题' },
  { value: '1', text: '多题' },
];
const PICS: Choice<AskSettings['pic']>[] = [
  { value: 'camera', text: '拍照' },
  { value: 'album', text: '相册' },
  { value: 'common', text: '无图' },
];

/** "开始提问", and the sheet behind it. A picture is posted as soon as it is there. */
@Component({
  selector: 'app-ask-sheet',
  imports: [
    BackDirective,
    ChannelChipsComponent,
    ChoiceRowComponent,
    IonButton,
    IonIcon,
    UploadsComponent,
    VoicePlayerComponent,
  ],
  templateUrl: './ask-sheet.component.html',
  styleUrl: './ask-sheet.component.scss',
})
export class AskSheetComponent {
  protected readonly picker = new PicturePicker();
  protected readonly tapping = new OneAtATime();
  private visit = 0;

  readonly workspace = input.required<AskerWorkspace>();

  protected readonly showAskCfg = signal(false);
  protected readonly asking = computed(() => this.workspace().asking);

  /** What was not posted stays for another try. */
  private readonly post = async (picture: PickedPicture) => {
    const isPosted = await this.workspace().ask(picture);
    if (isPosted) this.showAskCfg.set(false);
    return isPosted;
  };

  protected readonly closeIcon = closeOutline;
  protected readonly choices = {
    kinds: KINDS,
    batch: BATCHES,
    level: LEVELS.map((value) => ({ value, text: levelName(value) })),
    pic: PICS,
  };

  constructor() {
    onScreen({ running: () => () => this.giveUp() });
  }

  protected open(): void {
    this.showAskCfg.set(true);
    void this.asking().load();
  }

  protected close(): void {
    this.giveUp();
    this.showAskCfg.set(false);
  }

  protected askConfirm(chooser: HTMLInputElement): void {
    const { pic } = this.asking().preferences.askCfg();
    // A picture that waits for another try comes before a new one, but not before none.
    if (pic === 'common') this.picker.drop();
    else if (this.picker.all().length) return void this.picker.settled();
    // A browser opens its file chooser only within the tap itself.
    if (pic === 'album') return chooser.click();
    const { visit } = this;
    void this.tapping.run(async () => {
      if (!(await this.asking().mayAsk()) || !(await this.asking().makeWay()) || visit !== this.visit) return;
      if (pic === 'camera') await this.picker.photograph(this.post, { voice: true });
      else await this.post({ url: '' });
    });
  }

  protected askWithAlbum(chooser: HTMLInputElement): void {
    if (!chooser.files?.length) return;
    const { visit } = this;
    void this.tapping.run(async () => {
      const mayPick = (await this.asking().makeWay()) && visit === this.visit;
      if (mayPick) await this.picker.pick(chooser, this.post, { crop: { voice: true } });
      // Or choosing the same file again would go unnoticed.
      else chooser.value = '';
    });
  }

  /** Nothing is posted from a sheet that is out of sight: neither a picture on its way nor what a tap has begun. */
  private giveUp(): void {
    this.visit++;
    this.picker.drop();
    this.asking().giveUp();
  }
}
