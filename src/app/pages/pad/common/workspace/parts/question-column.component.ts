import { NgTemplateOutlet } from '@angular/common';
import { Component, ElementRef, computed, effect, inject, input, signal, untracked, viewChild } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import {
  addOutline,
  alertCircleOutline,
  chevronDownOutline,
  chevronUpOutline,
  refreshOutline,
  searchOutline,
} from 'ionicons/icons';
import { QuestionCardComponent } from '@/pages/common/questions/question-card.component';
import { partnerOf } from '@/pages/common/questions/question-list';
import { Utils } from '@/services/utils/utils';
import { ListEndComponent } from '@/shared/lists/list-end.component';
import { LoadStateComponent } from '@/shared/lists/load-state.component';
import { TextModelDirective } from '@/shared/text-model.directive';
import type { Workspace } from '../workspace';
import { LabelBoxComponent } from './label-box.component';
import { ThemePickerComponent } from './theme-picker.component';

/** The middle panel: the search, the chosen label, and its questions. */
@Component({
  selector: 'app-question-column',
  imports: [
    IonIcon,
    LabelBoxComponent,
    ListEndComponent,
    LoadStateComponent,
    NgTemplateOutlet,
    QuestionCardComponent,
    TextModelDirective,
    ThemePickerComponent,
  ],
  templateUrl: './question-column.component.html',
  styleUrl: './question-column.component.scss',
})
export class QuestionColumnComponent {
  readonly workspace = input.required<Workspace>();

  private readonly inbox = viewChild.required<ElementRef<HTMLElement>>('inbox');
  protected readonly searchKey = signal('');
  protected readonly showLabelBox = signal(false);

  protected readonly currentLabel = computed(() =>
    this.workspace()
      .labelRows()
      .find(({ isChosen }) => isChosen),
  );
  protected readonly isBoxOpen = computed(() => this.showLabelBox() && this.workspace().labelRows().length > 0);
  protected readonly found = computed(() => {
    const [{ list }, key] = [this.workspace(), this.searchKey().trim().toLowerCase()];
    return list.rows().filter((question) => (partnerOf(question, list.side).name ?? '').toLowerCase().includes(key));
  });

  protected readonly icons = {
    addOutline,
    alertCircleOutline,
    chevronDownOutline,
    chevronUpOutline,
    refreshOutline,
    searchOutline,
  };

  constructor() {
    const utils = inject(Utils);
    // Rows that stay on screen would hide that they are out of date.
    effect(() => {
      const { list } = this.workspace();
      if (list.state() === 'error') untracked(() => utils.showToast(list.failure()));
    });
  }

  protected toggleLabelBox(): void {
    this.showLabelBox.update((isShown) => !isShown);
    this.inbox().nativeElement.scrollTop = 0;
  }

  protected selectLabel(key: string): void {
    this.toggleLabelBox();
    this.workspace().selectLabel(key);
  }
}
