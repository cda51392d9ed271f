import { Component, DestroyRef, inject, input, signal } from '@angular/core';
import { GlobalData } from '@/services/core/global-data';

export type Tip = 'draw' | 'tools' | 'video';

const TIP_MS = 5000;
const VISITS_WITH_TIPS = 3;
const TEXTS: Record<Tip, string> = {
  draw: '在屏幕上\n直接书写、圈画',
  tools: '点画笔换颜色\n点删除选中笔迹',
  video: '点一下画面\n切换大小窗口',
};

/**
 * Shows a newcomer the board, one drawn tip after the other, and whoever holds a phone upright what would help.
 * Touches pass through them.
 */
@Component({
  selector: 'app-board-tips',
  template: `
    @for (tip of tips(); track tip) {
      @if (tip === current()) {
        <figure class="glass" role="note" [class]="tip">
          <img alt="" [src]="'assets/img/tip-' + tip + '.svg'" />
          <figcaption>{{ texts[tip] }}</figcaption>
        </figure>
      }
    }
    <p class="glass turn">把手机横过来，画面更完整</p>
  `,
  styleUrl: './board-tips.component.scss',
})
export class BoardTipsComponent {
  /** Under this key the visits that had tips are counted. */
  readonly storageKey = input.required<string>();
  readonly tips = input.required<readonly Tip[]>();

  protected readonly texts = TEXTS;
  protected readonly current = signal<Tip | undefined>(undefined);
  private next?: ReturnType<typeof setTimeout>;

  constructor() {
    inject(DestroyRef).onDestroy(() => this.stop());
  }

  start(): void {
    const visits = Number(GlobalData.getStorageItem(this.storageKey())) || 0;
    if (visits >= VISITS_WITH_TIPS) return;
    GlobalData.setStorageItem(this.storageKey(), String(visits + 1));
    this.show(0);
  }

  stop(): void {
    clearTimeout(this.next);
    this.current.set(undefined);
  }

  private show(index: number): void {
    clearTimeout(this.next);
    this.current.set(this.tips()[index]);
    if (this.current()) this.next = setTimeout(() => this.show(index + 1), TIP_MS);
  }
}
