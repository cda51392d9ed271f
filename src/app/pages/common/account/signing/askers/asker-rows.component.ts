import { Component, input, output } from '@angular/core';
import { DefaultAvatarPipe } from '@/pipes/default-avatar.pipe';
import type { MemberAnswerer } from '@/records/answerer';
import { LoadStateComponent } from '@/shared/lists/load-state.component';
import { NoDataComponent } from '@/shared/lists/no-data.component';
import type { AskerSignings } from './asker-signings';

/** The askers of the shown tab, each with an online mark. */
@Component({
  selector: 'app-asker-rows',
  imports: [DefaultAvatarPipe, LoadStateComponent, NoDataComponent],
  templateUrl: './asker-rows.component.html',
  styles: `
    @use '../signing';

    :host {
      @include signing.column;
    }

    .row > .online {
      color: var(--velko-income);
    }
  `,
})
export class AskerRowsComponent {
  readonly signings = input.required<AskerSignings>();
  /** Those of the tab's rows that pass the page's filter. */
  readonly rows = input.required<readonly MemberAnswerer[]>();
  readonly choose = output<MemberAnswerer>();
}
