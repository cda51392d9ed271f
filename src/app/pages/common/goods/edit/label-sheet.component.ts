import { Component, inject, input, output, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { searchOutline } from 'ionicons/icons';
import { nameOf } from '@/basics/values';
import { SheetComponent } from '@/components/sheet/sheet.component';
import { KeyFilterPipe } from '@/pipes/key-filter.pipe';
import type { UserAnswerer } from '@/records/answerer';
import { Utils } from '@/services/utils/utils';
import { LoadStateComponent } from '@/shared/lists/load-state.component';
import { TextModelDirective } from '@/shared/text-model.directive';
import type { GoodsLabel, LabelList } from './label-list';

const STATE_NAMES = { '2': '可发布', '-1': '已退回', '1': '审核中' };

/** The choice of the label under which a goods is published. Only a certified one can be chosen. */
@Component({
  selector: 'app-label-sheet',
  imports: [IonIcon, KeyFilterPipe, LoadStateComponent, SheetComponent, TextModelDirective],
  templateUrl: './label-sheet.component.html',
  styles: `
    .search-field {
      margin-inline: var(--velko-gutter);
    }

    .list {
      height: 40vh;
      padding-inline: var(--velko-gutter);
      overflow-y: auto;
    }
  `,
})
export class LabelSheetComponent {
  private readonly utils = inject(Utils);

  readonly labels = input.required<LabelList>();
  readonly chosen = output<GoodsLabel>();
  readonly closed = output();

  protected readonly searchKey = signal('');
  protected readonly searchOutline = searchOutline;

  protected stateName({ state }: UserAnswerer): string {
    return nameOf(STATE_NAMES, state, '待审核');
  }

  protected choose({ state, labelCode, sceneName, labelName }: UserAnswerer): void {
    if (state !== '2') return this.utils.showToast('请先通过此项审核');
    this.chosen.emit({ labelCode, sceneName, labelName });
    this.closed.emit();
  }
}
