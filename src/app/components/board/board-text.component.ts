import { Component, ElementRef, afterRenderEffect, inject, signal, viewChild } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { checkmarkOutline, closeOutline } from 'ionicons/icons';
import type { Point } from '@/records/board/stroke';
import { Sketchpad } from '@/services/sketchpad/sketchpad';
import { BackDirective } from '@/shared/screen/back.directive';

const FONT_SIZE = 20;

/** The field in which a text for the board is typed. It goes inside `<app-board>`, and opens where the text will stand. */
@Component({
  selector: 'app-board-text',
  imports: [BackDirective, IonIcon],
  template: `
    @if (point(); as point) {
      <form
        class="glass"
        [style.--x.px]="point.x"
        [style.--y.px]="point.y"
        (submit)="txtAdd($event, point, field.value)"
        (appBack)="close()"
      >
        <button type="button" class="tool on" aria-label="取消" (click)="close()">
          <ion-icon aria-hidden="true" [icon]="icons.closeOutline" />
        </button>
        <input #field placeholder="文字输入..." aria-label="文字" enterkeyhint="done" />
        <button type="submit" class="tool" aria-label="添加文字">
          <ion-icon aria-hidden="true" [icon]="icons.checkmarkOutline" />
        </button>
      </form>
    }
  `,
  styles: `
    form {
      /* Above the page's status bar, however little height an open keyboard leaves. */
      top: max(0px, min(var(--y), 100% - var(--velko-touch) - 64px - var(--ion-safe-area-bottom, 0px)));
      left: min(var(--x), 100% - 328px);
      width: 264px;
    }

    input {
      flex: 1;
      min-width: 0;
      border: 0;
      outline: none;
      background: none;
      color: inherit;
      caret-color: currentColor;

      &::placeholder {
        color: var(--velko-room-text-2);
      }
    }
  `,
})
export class BoardTextComponent {
  private readonly sketchpad = inject(Sketchpad);
  private readonly field = viewChild<ElementRef<HTMLInputElement>>('field');
  protected readonly icons = { checkmarkOutline, closeOutline };
  protected readonly point = signal<Point | null>(null);

  constructor() {
    afterRenderEffect(() => {
      const field = this.point() && this.field()?.nativeElement;
      if (!field) return;
      field.value = '';
      field.focus();
    });
  }

  open(point: Point): void {
    this.point.set(point);
  }

  close(): void {
    this.point.set(null);
  }

  protected txtAdd(submit: Event, { x, y }: Point, text: string): void {
    submit.preventDefault();
    if (text.trim()) this.sketchpad.sendTxt({ left: x, top: y, fontSize: FONT_SIZE, text });
    this.close();
  }
}
