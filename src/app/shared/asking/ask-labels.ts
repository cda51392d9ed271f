import { computed, inject, signal } from '@angular/core';
import type { UserAsker } from '@/records/asker';
import type { ChannelInfo } from '@/records/channel';
import { AskerService } from '@/services/api/asker.service';
import { ChannelService } from '@/services/api/channel.service';
import { MembershipService } from '@/services/api/membership.service';
import { GlobalData } from '@/services/core/global-data';
import { OWN_CHOICES } from '@/services/core/own-choices';
import type { DataOf } from '@/services/core/page-link';
import { Reading } from '../reading';
import { withMemberships } from './ask-label';

interface AskLabelsOptions {
  /** False for a screen that never asks in a channel. */
  withChannels?: boolean;
  /** Runs whenever the labels have come, and one of them is chosen if there is any. */
  onLabels?: () => void;
}

/** The labels under which the user can ask, the chosen one, and its channels. */
export class AskLabels {
  private readonly askers = inject(AskerService);
  private readonly channels = inject(ChannelService);
  private readonly memberships = inject(MembershipService);

  private readonly code = signal(GlobalData.getStorageItem(OWN_CHOICES.labelCode) ?? '');

  readonly identities = new Reading(() => this.askers.my(), { onValue: () => this.chooseLabel() });
  private readonly members = new Reading(() => this.memberships.my({ state: '1' }), {
    onValue: () => {
      void this.covered.reload();
    },
  });
  private readonly covered = new Reading(() => {
    const id = this.memberList().map(({ memId }) => memId);
    return id.length ? this.memberships.getMembershipLabels({ id: id.join() }) : undefined;
  });
  private readonly joined = new Reading((labelCode) => this.channels.searchAsker({ state: '2', labelCode }), {
    about: this.code,
    onValue: () => {
      void this.channelRules.reload();
    },
  });
  /** Their owners may change who pays at any time. */
  private readonly channelRules = new Reading(
    () => {
      const ids = this.channelList().map(({ channelCode }) => channelCode);
      return ids.length ? this.channels.searchWithIds({ ids: ids.join() }) : undefined;
    },
    { isQuiet: true },
  );

  private readonly memberList = computed(() => this.members.value() ?? []);
  readonly channelList = computed(() => this.joined.value()?.rows ?? []);

  /** Until the labels have arrived, the one that was chosen last time. */
  readonly labelCode = this.code.asReadonly();
  readonly labelList = computed(() =>
    withMemberships(this.identities.value() ?? [], this.memberList(), this.covered.value() ?? []),
  );
  readonly currentLabel = computed(() => this.labelList().find(({ labelCode }) => labelCode === this.code()));
  /** What `app-label-strip` shows for them. */
  readonly chips = computed(() =>
    this.labelList().map(({ labelCode, labelName, sceneName, isSameName }) => ({
      key: labelCode,
      text: isSameName ? sceneName + labelName : labelName,
    })),
  );

  constructor(private readonly options: AskLabelsOptions = {}) {}

  async load(): Promise<void> {
    await Promise.all([this.identities.reload(), this.members.reload()]);
  }

  selectLabel({ labelCode }: Pick<UserAsker, 'labelCode'>): void {
    this.code.set(labelCode);
    GlobalData.setStorageItem(OWN_CHOICES.labelCode, labelCode);
    this.loadChannels();
  }

  /** Shows this label here alone, if the user has it: what other screens start from stays. */
  goTo(code: string | null): void {
    const label = this.identities.value()?.find(({ labelCode }) => labelCode === code);
    if (label) this.code.set(label.labelCode);
  }

  /** Whether the user is known to be no member of this channel, or no longer under the chosen label. */
  lacksChannel(channel: string): boolean {
    return this.joined.value()?.rows.every(({ channelCode }) => channelCode !== channel) ?? false;
  }

  /** Who pays in this channel; nothing until that is known. */
  payTypeOf(channel: string): ChannelInfo['payType'] | undefined {
    return this.channelRules.value()?.find(({ id }) => id === channel)?.payType;
  }

  /** Where the user signs answerers for the chosen label; without a membership, where they buy one first. */
  signingPage(): [page: 'membership' | 'teaSigning', scope?: DataOf<'teaSigning'>] {
    if (!this.memberList().length) return ['membership'];
    const { memId, labelCode, labelName } = this.currentLabel() ?? {};
    return ['teaSigning', { memId, labelCode, labelName }];
  }

  /** The choice stays while its label does. What is chosen on another screen meanwhile counts there. */
  private chooseLabel(): void {
    const first = this.identities.value()?.at(0);
    if (this.currentLabel()) this.loadChannels();
    else if (first) this.selectLabel(first);
    else this.joined.clear();
    this.options.onLabels?.();
  }

  private loadChannels(): void {
    if (this.options.withChannels !== false) void this.joined.reload();
  }
}
