import { computed, effect, inject, linkedSignal, signal, untracked } from '@angular/core';
import { isCharity } from '@/records/labels';
import type { PriceQuery } from '@/records/price-quote';
import { ChannelService } from '@/services/api/channel.service';
import { GlobalData } from '@/services/core/global-data';
import { OWN_CHOICES } from '@/services/core/own-choices';
import { Utils } from '@/services/utils/utils';
import { DEFAULT_SETTINGS, readSettings, type AskCfg, type AskSettings } from './ask-cfg';
import type { AskLabels } from './ask-labels';

type Quote = Pick<AskCfg, 'price' | 'priceDesc'>;

const NO_QUOTE: Quote = { price: '', priceDesc: '' };

/** The settings of the chosen label, kept on the device, and what a question costs under them. */
export class AskPreferences {
  private readonly channels = inject(ChannelService);
  private readonly utils = inject(Utils);

  /** A label without settings of its own takes over those in use, except for the channel. */
  private readonly chosen = linkedSignal<string, AskSettings>({
    source: () => this.labels.labelCode(),
    computation: (labelCode, previous) => {
      const stored = GlobalData.getStorageItem(OWN_CHOICES.askSettings + labelCode);
      return stored ? readSettings(stored) : { ...(previous?.value ?? DEFAULT_SETTINGS), channel: '' };
    },
  });
  private readonly settings = computed((): AskSettings => {
    const chosen = this.chosen();
    return chosen.channel && this.labels.lacksChannel(chosen.channel) ? { ...chosen, channel: '' } : chosen;
  });
  private readonly lookedUp = signal<{ query: PriceQuery; quote: Quote } | undefined>(undefined);

  private readonly freeQuote = computed((): Quote | undefined => {
    const [label, { batch, channel }] = [this.labels.currentLabel(), this.settings()];
    if (label?.buyed && batch === '0' && !channel) return { price: '0', priceDesc: '包月' };
    return label && isCharity(label) ? { price: '0', priceDesc: '公益免费' } : undefined;
  });
  private readonly query = computed((): PriceQuery | undefined => {
    const [label, { batch, channel, level }] = [this.labels.currentLabel(), this.settings()];
    if (!label || this.freeQuote()) return undefined;
    return { batch, channel, level, labelCode: label.labelCode, sceneCode: label.sceneCode };
  });

  /** It never holds the price of another label or of other settings. */
  readonly askCfg = computed((): AskCfg => {
    const lookedUp = this.lookedUp();
    const isCurrent = JSON.stringify(lookedUp?.query) === JSON.stringify(this.query());
    return { ...this.settings(), ...(this.freeQuote() ?? (lookedUp && isCurrent ? lookedUp.quote : NO_QUOTE)) };
  });

  constructor(private readonly labels: Pick<AskLabels, 'labelCode' | 'currentLabel' | 'lacksChannel'>) {
    effect((onCleanup) => {
      const query = this.query();
      const lookup = query && untracked(() => this.calcPrice(query));
      onCleanup(() => lookup?.unsubscribe());
    });
    effect(() => this.saveAskCfg());
  }

  /** A task is priced per question and needs a picture. */
  setAskCfgKinds(kinds: AskSettings['kinds']): void {
    this.change(kinds === '1' ? { kinds, batch: '0', pic: 'camera' } : { kinds });
  }

  setAskCfgBatch(batch: AskSettings['batch']): void {
    if (this.settings().kinds === '0') this.change({ batch });
  }

  setAskCfgLevel(level: AskSettings['level']): void {
    this.change({ level });
  }

  setAskCfgChannel(channel: string): void {
    this.change({ channel });
  }

  setAskCfgPic(pic: AskSettings['pic']): void {
    if (this.settings().kinds === '0' || pic !== 'common') this.change({ pic });
  }

  private change(changes: Partial<AskSettings>): void {
    this.chosen.set({ ...this.settings(), ...changes });
    this.saveAskCfg();
  }

  private saveAskCfg(): void {
    const [labelCode, askCfg] = [this.labels.labelCode(), this.askCfg()];
    if (labelCode) GlobalData.setStorageItem(OWN_CHOICES.askSettings + labelCode, JSON.stringify(askCfg));
  }

  private calcPrice(query: PriceQuery) {
    return this.channels.seekPrice(query).subscribe((quote) => {
      if (quote.failed) this.utils.showToast(quote.msg);
      else this.lookedUp.set({ query, quote: { price: quote.price || '0', priceDesc: quote.desc } });
    });
  }
}
