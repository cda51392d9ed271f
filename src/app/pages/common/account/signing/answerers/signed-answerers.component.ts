import { Component, input } from '@angular/core';
import { nameOf } from '@/basics/values';
import { levelName, type MemberAnswerer } from '@/records/answerer';
import { LoadStateComponent } from '@/shared/lists/load-state.component';
import { NoDataComponent } from '@/shared/lists/no-data.component';
import type { AnswererSigning } from './answerer-signing';
import { OnlineFaceComponent } from './online-face.component';

const STATE_NAMES = { OK: '已签', NO: '拒签', DL: '删除' };

/** The tab of the asker's signings, in whatever state. */
@Component({
  selector: 'app-signed-answerers',
  imports: [LoadStateComponent, NoDataComponent, OnlineFaceComponent],
  templateUrl: './signed-answerers.component.html',
  styles: `
    @use '../signing';

    :host {
      @include signing.column;
    }

    .row > [data-state='OK'] {
      color: var(--velko-theme-ink);
      font-weight: 600;
    }

    .row > [data-state='NO'] {
      color: var(--velko-expense);
    }
  `,
})
export class SignedAnswerersComponent {
  readonly signing = input.required<AnswererSigning>();

  protected readonly levelName = levelName;

  protected stateName({ state }: MemberAnswerer): string {
    return nameOf(STATE_NAMES, state, '待签');
  }
}
