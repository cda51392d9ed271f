import { DestroyRef, Injectable, inject, signal } from '@angular/core';
import { Sketchpad } from '@/services/sketchpad/sketchpad';
import { BoardOutlet } from './board-outlet';

const BACK_TO_BRUSH_MS = 300;

/** What the entries of the tool menu do. */
@Injectable()
export class BoardTools {
  private readonly sketchpad = inject(Sketchpad);
  private readonly outlet = inject(BoardOutlet);
  private backToBrush?: ReturnType<typeof setTimeout>;

  /** Whether the drawing lies over the document and takes every touch. Without it the document can be scrolled. */
  readonly showSketchpad = signal(true);

  constructor() {
    inject(DestroyRef).onDestroy(() => clearTimeout(this.backToBrush));
  }

  /** Every code but the eraser's ends with the brush in hand, also one that only the page knows. */
  menuClick(code: string): void {
    if (this.outlet.mode === 'stopped') return;
    clearTimeout(this.backToBrush);
    if (code === 'eraser') return this.erase();
    if (code.startsWith('#')) this.setColor(code);
    if (code === 'undo' || code === 'redo') this.revert(code);
    if (code === 'bg') this.sketchpad.onEvent({ code });
    if (code === 'clean' || (code === 'bg' && this.sketchpad.hasPaper())) this.sketchpad.onEvent({ code: 'clean' });
    this.sketchpad.onEvent({ code: 'brush' });
  }

  /** Clears the board for everybody. */
  cleanCanvas(): void {
    this.menuClick('clean');
  }

  private setColor(color: string): void {
    this.sketchpad.setCurrentColor(color);
    this.showSketchpad.set(true);
  }

  /** In a room it names what it takes away or brings back, for after an interruption the members' last strokes differ. */
  private revert(type: 'undo' | 'redo'): void {
    if (this.outlet.mode === 'offline') return this.outlet.send({ code: 'syncRevert', type });
    const command = this.sketchpad.revert(type);
    if (command) this.outlet.send({ code: 'syncRevert', type, command });
  }

  /** The first tap lets the user select, the next deletes what is selected. */
  private erase(): void {
    if (this.sketchpad.onEvent({ code: 'eraser' }) !== 'cleanOk') return;
    this.backToBrush = setTimeout(() => this.menuClick('brush'), BACK_TO_BRUSH_MS);
  }
}
