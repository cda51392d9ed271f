import { Component, computed, inject, input, output, signal } from '@angular/core';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonIcon } from '@ionic/angular/ion-icon';
import { searchOutline } from 'ionicons/icons';
import { firstValueFrom } from 'rxjs';
import { DefaultAvatarPipe } from '@/pipes/default-avatar.pipe';
import { isOk } from '@/records/api-response';
import type { FoundUser, SpreadMemberInfo } from '@/records/user';
import { UserService } from '@/services/login/user.service';
import { Utils } from '@/services/utils/utils';
import type { PagedList } from '@/shared/lists/paged-list';
import { BackDirective } from '@/shared/screen/back.directive';
import { PersonSearch } from '@/shared/user/person-search';

/** Finds a user by phone number, and adds them to the team with a tick. */
@Component({
  selector: 'app-binding-dialog',
  imports: [BackDirective, DefaultAvatarPipe, IonCheckbox, IonIcon],
  host: { style: 'display: contents' },
  templateUrl: './binding-dialog.component.html',
  styles: `
    .row {
      margin-top: var(--velko-space-2);
      border: 0;
    }

    ion-checkbox {
      padding: 11px;
    }

    .tips {
      margin-bottom: 0;
      text-align: center;
    }
  `,
})
export class BindingDialogComponent {
  private readonly users = inject(UserService);
  private readonly utils = inject(Utils);

  /** The list itself, because a binding may be answered after the dialog has closed. */
  readonly members = input.required<PagedList<SpreadMemberInfo>>();
  readonly closed = output();

  protected readonly search = new PersonSearch();
  private readonly tickedIds = signal<string[]>([]);

  protected readonly addedIds = computed(
    () =>
      new Set([
        ...this.members()
          .rows()
          .map(({ id }) => id),
        ...this.tickedIds(),
      ]),
  );

  protected readonly searchIcon = searchOutline;

  /** The box has ticked itself, so after a refusal it is told directly. */
  protected async bindingSpread(user: FoundUser, box: { checked: boolean }): Promise<void> {
    if (this.addedIds().has(user.id)) return;
    this.tickedIds.update((ids) => [...ids, user.id]);
    const answer = await firstValueFrom(this.users.bindingSpread(user));
    if (isOk(answer)) return this.members().append(answer.data);
    this.tickedIds.update((ids) => ids.filter((id) => id !== user.id));
    box.checked = false;
    this.utils.showToast(answer.msg);
  }
}
