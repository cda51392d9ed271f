import { Component, computed, input, output } from '@angular/core';
import { IonRange } from '@ionic/angular/ion-range';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { ChannelChipsComponent } from '@/components/channel-chips/channel-chips.component';
import { levelName } from '@/records/answerer';
import type { ChannelMemberInfo } from '@/records/channel';
import { LEVELS } from '@/shared/asking/ask-cfg';
import type { AskPreferences } from '@/shared/asking/ask-preferences';

/** What decides the price: the channel, the answerer's level, and for a live question the way of charging. */
@Component({
  selector: 'app-ask-options',
  imports: [ChannelChipsComponent, IonRange, IonSegment, IonSegmentButton],
  host: { class: 'card' },
  templateUrl: './ask-options.component.html',
  styleUrl: './ask-options.component.scss',
})
export class AskOptionsComponent {
  readonly preferences = input.required<AskPreferences>();
  readonly channelList = input.required<ChannelMemberInfo[]>();
  readonly addChannel = output();

  protected readonly askCfg = computed(() => this.preferences().askCfg());
  protected readonly levelName = computed(() => levelName(this.askCfg().level));

  protected setLevel(value: unknown): void {
    this.preferences().setAskCfgLevel(LEVELS[Number(value) - 1]);
  }

  protected setBatch(value: unknown): void {
    this.preferences().setAskCfgBatch(value === '1' ? '1' : '0');
  }
}
