/*
 * Keeps the typed name and description in a draft apart from the stored profile, checks them and
 * sends them to the server. `open` copies the profile into the draft, `change` merges the typing,
 * and `updateName` writes back to the `profile` signal handed in. A null draft is what closes the
 * dialog.
 */
import { computed, inject, linkedSignal, type WritableSignal } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { entriesOf } from '@/basics/values';
import { isOk } from '@/records/api-response';
import { NO_NAME, nameFault, type NameAndDescription, type UserProfileInfo } from '@/records/user';
import { GlobalData } from '@/services/core/global-data';
import { UserService } from '@/services/login/user.service';
import { Utils } from '@/services/utils/utils';
import { OneAtATime } from '@/shared/one-at-a-time';
import { OwnProfile } from '@/shared/user/own-profile';

/** The change of one's own name and description. They reach the profile only once the server has them. */
export class NameEdit {
  private readonly globalData = inject(GlobalData);
  private readonly ownProfile = inject(OwnProfile);
  private readonly users = inject(UserService);
  private readonly utils = inject(Utils);
  private readonly saving = new OneAtATime();
  private readonly typed = linkedSignal<unknown, NameAndDescription | null>({
    // A profile that is read again leaves the typing alone.
    source: computed(() => this.profile()?.id),
    // Runs when the profile's id changes, so going to another person closes the dialog and drops
    // the draft.
    computation: () => null,
  });

  /** What stands in the dialog; null while that is closed. */
  readonly draft = this.typed.asReadonly();

  constructor(private readonly profile: WritableSignal<UserProfileInfo | undefined>) {}

  open(): void {
    const profile = this.profile();
    this.typed.set(profile ? entriesOf(profile, NO_NAME) : null);
  }

  change(changes: Partial<NameAndDescription>): void {
    // Typing that arrives after closing finds null and leaves it so, rather than opening the
    // dialog again.
    this.typed.update((draft) => draft && { ...draft, ...changes });
  }

  close(): void {
    this.typed.set(null);
  }

  async updateName(): Promise<void> {
    const [draft, stored] = [this.draft(), this.profile()];
    if (!draft || !stored) return;
    const body = { name: draft.name.trim(), bewrite: draft.bewrite.trim() };
    // Compared after trimming: "小满 " against a stored "小满" just closes the dialog, without a
    // request.
    if (body.name === stored.name && body.bewrite === stored.bewrite) return this.close();
    const fault = nameFault(body);
    if (fault) return this.utils.showAlert('提示', fault);

    // A second tap while the request is under way sends nothing more. A refusal returns before
    // `close`, so the typing stays for another try.
    await this.saving.run(async () => {
      const answer = await firstValueFrom(this.users.updateName(body));
      if (!isOk(answer)) return this.utils.showToast(answer.msg);
      this.profile.set({ ...stored, ...body });
      // Drops the separately held copy of the own profile, which would still have the former name.
      this.ownProfile.clear();
      this.globalData.isFlash = true;
      this.close();
    });
  }
}
