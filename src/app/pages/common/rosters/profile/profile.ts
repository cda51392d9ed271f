import { computed, inject, linkedSignal, type Signal } from '@angular/core';
import { parseString, type Maybe } from '@/basics/values';
import type { Data, Page } from '@/records/api-response';
import { groupByScene, isCharity, type LabelPlace } from '@/records/labels';
import { GlobalData } from '@/services/core/global-data';
import type { Answer } from '@/services/core/http.service';
import { UserService } from '@/services/login/user.service';
import { Reading, allOf, withRetry, type Readable } from '@/shared/reading';
import { Invitation } from '@/shared/user/invitation';
import { Listing } from './listing';
import { NameEdit } from './name-edit';
import type { ProfileAction } from './profile-action';

/** What a profile page is opened with. */
export interface ProfileData {
  userId?: Maybe<string>;
  /** On an answerer's profile the identity to sign, on an asker's the signing to answer. */
  answererId?: Maybe<string>;
}

export type Identity = LabelPlace & { id: string; free: string };

/** What a profile knows of the person whom the page's `data` names. */
export abstract class Profile<Row extends Identity = Identity> {
  private readonly users = inject(UserService);
  protected readonly globalData = inject(GlobalData);
  protected readonly userId = computed(() => parseString(this.data().userId));
  protected readonly answererId = computed(() => parseString(this.data().answererId));

  private readonly person = new Reading((id) => id && this.users.getUserProfile(id), { about: this.userId });
  private readonly found = new Reading((id) => id && this.searchIdentities(id), { about: this.userId });
  private readonly identities = computed((): readonly Row[] => {
    const found = this.found.value() ?? [];
    return 'rows' in found ? found.rows : found;
  });
  protected readonly listing = new Listing(this.userId);
  /** How the viewer and the person are signed. */
  protected abstract readonly signing: Readable;
  /** The buttons for anybody but the person themselves. */
  protected abstract readonly offers: Signal<ProfileAction[]>;

  readonly nameEdit = new NameEdit(this.person.value);
  readonly invitation = new Invitation();
  readonly showQr = linkedSignal({ source: this.userId, computation: () => false });
  /** Of all that a profile can't be shown without. */
  readonly reading = withRetry(allOf(this.person, this.found), () => this.load());

  /** It follows the typing in the name dialog. */
  readonly userProfile = computed(() => {
    const stored = this.person.value();
    return stored && { ...stored, ...this.nameEdit.draft() };
  });
  readonly isMe = computed(() => this.person.value()?.id === this.globalData.userProfile().userId);
  readonly actions = computed(() => (this.person.value() && !this.isMe() ? this.offers() : []));
  readonly sceneList = computed(() => groupByScene(this.identities()));
  readonly agreeFree = computed(() => this.identities().some(isCharity));

  constructor(readonly data: () => ProfileData) {}

  async load(): Promise<void> {
    for (const reading of [this.found, this.signing, ...this.listing.checks]) void reading.reload();
    await this.person.reload();
    if (this.isMe()) await this.invitation.reload();
  }

  protected abstract searchIdentities(userId: string): Answer<Data<Row[]> | Page<Row>>;
}
