import { Component, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { callOutline, personAddOutline } from 'ionicons/icons';
import { isUnsigned, type People, type Person } from '@/pages/common/questions/people';
import { DefaultAvatarPipe } from '@/pipes/default-avatar.pipe';

/** The people whom the user can reach directly, and what can be done with the chosen one. */
@Component({
  selector: 'app-people-pane',
  imports: [DefaultAvatarPipe, IonIcon],
  templateUrl: './people-pane.component.html',
  styleUrl: './people-pane.component.scss',
})
export class PeoplePaneComponent {
  readonly people = input.required<People>();
  readonly choose = output<Person>();

  protected readonly icons = { callOutline, personAddOutline };
  protected readonly isUnsigned = isUnsigned;
}
