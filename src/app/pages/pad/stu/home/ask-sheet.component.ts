import { Component, computed, inject, input, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { closeOutline } from 'ionicons/icons';
import { ChannelChipsComponent } from '@/components/channel-chips/channel-chips.component';
import { levelName } from '@/records/answerer';
import { LEVELS, type AskSettings } from '@/shared/asking/ask-cfg';
import { OneAtATime } from '@/shared/one-at-a-time';
import { PicturePicker, type PickedPicture } from '@/shared/picture-picker';
import { BackDirective } from '@/shared/screen/back.directive';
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

/** Both buttons stand in one place: a double tap's second half would ask unseen, or open the sheet again. */
const isSecondTap = ({ detail }: UIEvent) => detail > 1;

/** "开始提问", and the sheet behind it. A picture is posted as soon as it is there. */
@Component({
  selector: 'app-ask-sheet',
  imports: [BackDirective, ChannelChipsComponent, ChoiceRowComponent, IonButton, IonIcon],
  templateUrl: './ask-sheet.component.html',
  styleUrl: './ask-sheet.component.scss',
})
export class AskSheetComponent {
  private readonly picker = inject(PicturePicker);
  protected readonly tapping = new OneAtATime();

  readonly workspace = input.required<AskerWorkspace>();

  protected readonly showAskCfg = signal(false);
  protected readonly asking = computed(() => this.workspace().asking);

  protected readonly closeIcon = closeOutline;
  protected readonly choices = {
    kinds: KINDS,
    batch: BATCHES,
    level: LEVELS.map((value) => ({ value, text: levelName(value) })),
    pic: PICS,
  };

  protected open(tap: UIEvent): void {
    if (!isSecondTap(tap)) this.showAskCfg.set(true);
  }

  protected askConfirm(tap: UIEvent, chooser: HTMLInputElement): void {
    if (isSecondTap(tap)) return;
    const { pic } = this.asking().preferences.askCfg();
    // A browser opens its file chooser only within the tap itself.
    if (pic === 'album') return chooser.click();
    void this.tapping.run(async () => {
      if (!(await this.asking().mayAsk()) || !(await this.asking().makeWay())) return;
      await this.post(pic === 'camera' ? await this.picker.photograph({ voice: true }) : { url: '' });
    });
  }

  protected askWithAlbum(chooser: HTMLInputElement): void {
    if (!chooser.files?.length) return;
    void this.tapping.run(async () => {
      if (await this.asking().makeWay()) await this.post(await this.picker.pick(chooser, { crop: { voice: true } }));
      // Or choosing the same file again would go unnoticed.
      else chooser.value = '';
    });
  }

  /** Without a picture, which the user has given up or the storage has refused, the sheet stays. */
  private async post(picture: PickedPicture | undefined): Promise<void> {
    if (!picture) return;
    this.showAskCfg.set(false);
    await this.workspace().ask(picture);
  }
}
