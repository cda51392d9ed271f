import { Component, computed, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addOutline } from 'ionicons/icons';
import type { ChannelMemberInfo } from '@/records/channel';
import type { AskPreferences } from '@/shared/asking/ask-preferences';

/** The channels in which a question can be asked, and the way to more. */
@Component({
  selector: 'app-channel-chips',
  imports: [IonIcon],
  host: { role: 'group', 'aria-label': '频道' },
  templateUrl: './channel-chips.component.html',
  styleUrl: './channel-chips.component.scss',
})
export class ChannelChipsComponent {
  readonly preferences = input.required<AskPreferences>();
  readonly channelList = input.required<ChannelMemberInfo[]>();
  readonly add = output();

  protected readonly addIcon = addOutline;
  protected readonly channels = computed(() => [{ channelCode: '', channelName: '默认频道' }, ...this.channelList()]);
}
