import { computed, inject, signal } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { isOk } from '@/records/api-response';
import type { UserAsker } from '@/records/asker';
import type { ChannelMemberInfo } from '@/records/channel';
import type { MemberInfo, MembershipLabel } from '@/records/membership';
import { AskerService } from '@/services/api/asker.service';
import { ChannelService } from '@/services/api/channel.service';
import { MembershipService } from '@/services/api/membership.service';
import { GlobalData } from '@/services/core/global-data';
import type { PageName } from '@/services/core/page-link';
import { Utils } from '@/services/utils/utils';
import { LABEL_KEY } from '../label-choice';
import type { LoadState } from '../lists/load-state.component';
import { withMemberships } from './ask-label';

/** The labels under which the user can ask, the chosen one, and its channels. */
export class AskLabels {
  private readonly askers = inject(AskerService);
  private readonly channels = inject(ChannelService);
  private readonly memberships = inject(MembershipService);
  private readonly utils = inject(Utils);

  private readonly identities = signal<UserAsker[]>([]);
  private readonly membershipLabels = signal<MembershipLabel[]>([]);
  /** Unknown until they have arrived for the chosen label. */
  private readonly joined = signal<ChannelMemberInfo[] | undefined>(undefined);
  private readonly code = signal(GlobalData.getStorageItem(LABEL_KEY) ?? '');

  readonly state = signal<LoadState>('loading');
  readonly failure = signal('');
  readonly memberList = signal<MemberInfo[]>([]);
  readonly channelList = computed(() => this.joined() ?? []);

  /** Until the labels have arrived, the one that was chosen last time. */
  readonly labelCode = this.code.asReadonly();
  readonly labelList = computed(() => withMemberships(this.identities(), this.memberList(), this.membershipLabels()));
  readonly currentLabel = computed(() => this.labelList().find(({ labelCode }) => labelCode === this.code()));
  /** What `app-label-strip` shows for them. */
  readonly chips = computed(() =>
    this.labelList().map(({ labelCode, labelName, sceneName, isSameName }) => ({
      key: labelCode,
      text: isSameName ? sceneName + labelName : labelName,
    })),
  );

  /** A screen that never asks in a channel does without them. */
  constructor(private readonly options = { withChannels: true }) {}

  async load(): Promise<void> {
    await Promise.all([this.loadIdentities(), this.loadMemberships()]);
  }

  selectLabel({ labelCode }: Pick<UserAsker, 'labelCode'>): void {
    if (labelCode !== this.code()) this.joined.set(undefined);
    this.code.set(labelCode);
    GlobalData.setStorageItem(LABEL_KEY, labelCode);
    if (this.options.withChannels) void this.loadMyChannel(labelCode);
  }

  /** Whether the user is known to be no member of this channel, or no longer under the chosen label. */
  lacksChannel(channel: string): boolean {
    return this.joined()?.every(({ channelCode }) => String(channelCode) !== channel) ?? false;
  }

  /** Where the user signs answerers for the chosen label; without a membership, where they buy one first. */
  signingPage(): [page: PageName, query?: object] {
    if (!this.memberList().length) return ['membership'];
    const { memId, labelCode, labelName } = this.currentLabel() ?? {};
    return ['teaSigning', { memId, labelCode, labelName }];
  }

  /** Chooses the label that was chosen last, also on another screen, else the first. */
  async loadIdentities(): Promise<void> {
    this.state.set('loading');
    const answer = await firstValueFrom(this.askers.my());
    this.state.set(isOk(answer) ? 'loaded' : 'failed');
    if (!isOk(answer)) {
      this.failure.set(answer.msg);
      return this.utils.showToast(answer.msg);
    }
    this.identities.set(answer.data);
    const label =
      answer.data.find(({ labelCode }) => labelCode === GlobalData.getStorageItem(LABEL_KEY)) ??
      this.currentLabel() ??
      answer.data.at(0);
    if (label) this.selectLabel(label);
    else this.joined.set(undefined);
  }

  async loadMemberships(): Promise<void> {
    const members = await firstValueFrom(this.memberships.my({ state: '1' }));
    if (!isOk(members)) return this.utils.showToast(members.msg);
    this.memberList.set(members.data);
    if (!members.data.length) return this.membershipLabels.set([]);
    const id = members.data.map(({ memId }) => memId).join();
    const covered = await firstValueFrom(this.memberships.getMembershipLabels({ id }));
    if (isOk(covered)) this.membershipLabels.set(covered.data);
    else this.utils.showToast(covered.msg);
  }

  private async loadMyChannel(labelCode: string): Promise<void> {
    const answer = await firstValueFrom(this.channels.searchAsker({ state: '2', labelCode }));
    if (labelCode !== this.code()) return;
    if (isOk(answer)) this.joined.set(answer.rows);
    else this.utils.showToast(answer.msg);
  }
}
