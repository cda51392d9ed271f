import { Component, ElementRef, afterRenderEffect, input, output, viewChild, viewChildren } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addOutline } from 'ionicons/icons';

export interface LabelChip {
  key: string;
  text: string;
}

/** Labels in one line that scrolls sideways and ends in a plus. Its content stands in the line, for a hint while it is empty. */
@Component({
  selector: 'app-label-strip',
  imports: [IonIcon],
  host: { class: 'labels' },
  template: `
    <div #run class="run" role="group" aria-label="标签">
      @for (chip of chips(); track chip.key) {
        @let isSelected = chip.key === selected();
        <button
          #chip
          type="button"
          class="chip"
          [class.selected]="isSelected"
          [attr.aria-pressed]="isSelected"
          (click)="choose.emit(chip.key)"
        >
          {{ chip.text }}
        </button>
      }
      <ng-content />
    </div>
    @if (canAdd()) {
      <button type="button" class="icon-button" aria-label="添加标签" (click)="add.emit()">
        <ion-icon [icon]="addIcon" aria-hidden="true" />
      </button>
    }
  `,
  styles: `
    :host {
      flex: none;
      border-bottom: 1px solid var(--ion-border-color);
      background: var(--velko-surface);
    }

    .run {
      position: relative;
    }
  `,
})
export class LabelStripComponent {
  readonly chips = input.required<readonly LabelChip[]>();
  /** The key of the chosen chip. */
  readonly selected = input<string>();
  readonly canAdd = input(true);
  readonly choose = output<string>();
  readonly add = output();

  private readonly run = viewChild.required<ElementRef<HTMLElement>>('run');
  private readonly chipViews = viewChildren<ElementRef<HTMLElement>>('chip');

  protected readonly addIcon = addOutline;

  constructor() {
    afterRenderEffect((onCleanup) => {
      const run = this.run().nativeElement;
      const chip = this.chipViews()[this.chips().findIndex(({ key }) => key === this.selected())]?.nativeElement;
      if (!chip) return;
      // The line has no width yet while its page or modal is on its way. `scrollIntoView` would move the page too.
      const observer = new ResizeObserver(() =>
        run.scrollTo({ left: chip.offsetLeft - (run.clientWidth - chip.offsetWidth) / 2, behavior: 'smooth' }),
      );
      observer.observe(run);
      onCleanup(() => observer.disconnect());
    });
  }
}
