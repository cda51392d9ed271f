import { Component, computed, inject, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { closeCircleOutline, ellipsisHorizontal } from 'ionicons/icons';
import { DefaultAvatarPipe } from '@/pipes/default-avatar.pipe';
import { RelativeTimePipe } from '@/pipes/relative-time.pipe';
import { levelName } from '@/records/answerer';
import { Utils } from '@/services/utils/utils';
import { ListEndComponent } from '@/shared/lists/list-end.component';
import { viewOf } from '@/shared/lists/list-view';
import type { Membership } from '../member-rows';
import type { MemberList } from './member-list';

/** A channel's tab of askers or of answerers. */
@Component({
  selector: 'app-channel-members',
  imports: [DefaultAvatarPipe, IonIcon, ListEndComponent, RelativeTimePipe],
  templateUrl: './members.component.html',
  styleUrl: './rows.scss',
})
export class MembersComponent {
  protected readonly utils = inject(Utils);

  readonly list = input.required<MemberList>();
  readonly isOwner = input.required<boolean>();
  readonly audit = output<Membership>();
  readonly remove = output<Membership>();

  /** It is empty when it shows nobody, whatever rows it has read. */
  protected readonly shown = viewOf(() => this.list().pages, { rows: computed(() => this.list().entries()) });

  protected readonly icons = { closeCircleOutline, ellipsisHorizontal };
  protected readonly levelName = levelName;
}
