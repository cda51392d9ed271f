import { computed, inject, signal, type Signal } from '@angular/core';
import { groupByScene, isCharity, type LabelPlace } from '@/records/labels';
import type { UserProfileInfo } from '@/records/user';
import { GlobalData } from '@/services/core/global-data';
import { UserService } from '@/services/login/user.service';
import type { LoadState } from '@/shared/lists/load-state.component';
import { Invitation } from '@/shared/user/invitation';
import { Listing } from './listing';
import { NameEdit } from './name-edit';
import type { ProfileAction } from './profile-action';
import { Reads } from './reads';

export type Identity = LabelPlace & { id: string; free: string };

/** What a profile knows of one person. Another person gets another of these, so nothing of the former can stay. */
export abstract class Profile<Row extends Identity = Identity> {
  private readonly users = inject(UserService);
  private readonly stored = signal<UserProfileInfo | null>(null);
  protected readonly globalData = inject(GlobalData);
  protected readonly reads = new Reads();
  protected readonly listing: Listing;
  /** Null until they have loaded. */
  protected readonly identities = signal<Row[] | null>(null);
  /** The buttons for anybody but the person themselves. */
  protected abstract readonly offers: Signal<ProfileAction[]>;

  readonly nameEdit = new NameEdit(this.stored);
  readonly invitation = new Invitation();
  readonly showQr = signal(false);
  readonly failure = signal('');

  /** Null until it has loaded. It follows the typing in the name dialog. */
  readonly userProfile = computed(() => {
    const stored = this.stored();
    return stored && { ...stored, ...this.nameEdit.draft() };
  });
  readonly isMe = computed(() => this.stored()?.id === this.globalData.userProfile().userId);
  readonly actions = computed(() => (this.stored() && !this.isMe() ? this.offers() : []));
  readonly sceneList = computed(() => groupByScene(this.identities() ?? []));
  readonly agreeFree = computed(() => !!this.identities()?.some(isCharity));
  readonly state = computed((): LoadState => {
    if (!this.userId) return 'idle';
    if (this.stored() && this.identities()) return 'loaded';
    return this.failure() ? 'failed' : 'loading';
  });

  constructor(
    protected readonly userId: string,
    protected readonly answererId: string,
  ) {
    this.listing = new Listing(userId);
  }

  /** What is shown already stays until its new answer is there. */
  load(): void {
    this.stopLoading();
    this.failure.set('');
    if (!this.userId) return;
    this.reads.start(this.users.getUserProfile(this.userId), ({ data }) => this.keep(data), this.fail);
    this.loadIdentities();
    this.listing.check(this.reads);
    if (this.answererId) this.loadSigning();
  }

  stopLoading(): void {
    this.reads.stop();
  }

  protected abstract loadIdentities(): void;
  protected abstract loadSigning(): void;

  protected readonly fail = (msg: string) => this.failure.set(msg);

  private keep(profile: UserProfileInfo | undefined): void {
    if (!profile) return this.fail('未找到该用户');
    this.stored.set(profile);
    if (this.isMe()) void this.invitation.load();
  }
}
