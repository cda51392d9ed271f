import { NgTemplateOutlet } from '@angular/common';
import { Component, inject, input, output, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { Sketchpad } from '@/services/sketchpad/sketchpad';
import { BoardTools } from '@/shared/board/board-tools';
import type { MenuEntry } from '@/shared/board/menu-entries';

/** The column of tools along the left edge. A page's further buttons, of the class "tool", follow the entries. */
@Component({
  selector: 'app-tool-menu',
  imports: [IonIcon, NgTemplateOutlet],
  templateUrl: './tool-menu.component.html',
  styleUrl: './tool-menu.component.scss',
  host: { class: 'glass', role: 'group', 'aria-label': '白板工具' },
})
export class ToolMenuComponent {
  private readonly tools = inject(BoardTools);
  protected readonly sketchpad = inject(Sketchpad);

  readonly entries = input.required<readonly MenuEntry[]>();
  /** The code of every entry that is tapped, also of those that the menu serves by itself. */
  readonly chosen = output<string>();

  /** The code of the entry whose row is open. */
  protected readonly opened = signal<string | null>(null);

  /** Also for a control that stands elsewhere on the page. */
  choose({ code, subMenu }: Pick<MenuEntry, 'code' | 'subMenu'>): void {
    this.opened.update((opened) => (subMenu && opened !== code ? code : null));
    if (!subMenu) this.tools.menuClick(code);
    this.chosen.emit(code);
  }

  /** Null for an entry that is no switch. */
  protected isOn({ code, isOn }: MenuEntry): boolean | null {
    if (code.startsWith('#')) return code === this.sketchpad.getCurrentColor();
    if (code === 'eraser') return this.sketchpad.GLOBAL_TOOLFLAG() === 'select';
    return code === 'bg' ? this.sketchpad.hasPaper() : (isOn ?? null);
  }
}
