import {
  Component,
  DOCUMENT,
  ElementRef,
  SecurityContext,
  effect,
  inject,
  model,
  signal,
  viewChild,
} from '@angular/core';
import { DomSanitizer } from '@angular/platform-browser';

/** A browser's editing command. It is in force where it reports `value`, and `undo` then takes its place. */
interface Tool {
  name: string;
  command: string;
  value?: string;
  undo?: [command: string, value?: string];
}

const TOOLS: Tool[] = [
  { name: '加粗', command: 'bold' },
  { name: '下划线', command: 'underline' },
  { name: '标红', command: 'foreColor', value: 'rgb(199, 54, 74)', undo: ['foreColor', 'rgb(31, 42, 37)'] },
  { name: '小标题', command: 'formatBlock', value: 'h3', undo: ['formatBlock', 'p'] },
  { name: '列表', command: 'insertUnorderedList' },
  { name: '编号', command: 'insertOrderedList' },
  { name: '居中', command: 'justifyCenter', undo: ['justifyLeft'] },
];

/** Writes HTML of the few kinds that the sanitiser lets through, so that readers see what the writer saw. */
@Component({
  selector: 'app-rich-text-editor',
  templateUrl: './rich-text-editor.component.html',
  styleUrl: './rich-text-editor.component.scss',
  host: { '(document:selectionchange)': 'noteTools()' },
})
export class RichTextEditorComponent {
  private readonly document = inject(DOCUMENT);
  private readonly sanitizer = inject(DomSanitizer);
  /** What was last typed. Writing it back would lose the caret and interrupt a Chinese input method. */
  private typed?: string;

  /** Empty while there are neither words nor pictures. */
  readonly html = model.required<string>();

  private readonly area = viewChild.required<ElementRef<HTMLElement>>('area');
  protected readonly tools = TOOLS;
  protected readonly inForce = signal<Tool[]>([]);

  constructor() {
    effect(() => {
      if (this.html() === this.typed) return;
      this.typed = undefined;
      this.area().nativeElement.innerHTML = this.sanitized(this.html());
    });
  }

  protected apply(tool: Tool): void {
    this.area().nativeElement.focus();
    const [command, value] = (this.isInForce(tool) && tool.undo) || [tool.command, tool.value];
    const selection = this.document.getSelection()!;
    const { anchorOffset, isCollapsed } = selection;
    this.document.execCommand(command, false, value);
    // Chromium puts the caret in front of a line that becomes a list, and she would go on writing there.
    if (isCollapsed && selection.anchorOffset < anchorOffset) selection.modify('move', 'forward', 'paragraphboundary');
    this.noteTools();
  }

  protected paste(event: ClipboardEvent): void {
    event.preventDefault();
    const html = event.clipboardData?.getData('text/html');
    if (html) this.document.execCommand('insertHTML', false, this.sanitized(html));
    else this.document.execCommand('insertText', false, event.clipboardData?.getData('text/plain'));
  }

  protected noteText(): void {
    const area = this.area().nativeElement;
    // The sanitiser takes every style away, and lets this attribute stay.
    for (const block of area.querySelectorAll<HTMLElement>('[style*="text-align"]')) {
      block.setAttribute('align', block.style.textAlign);
      block.removeAttribute('style');
    }
    this.typed = area.textContent.trim() || area.querySelector('img, video') ? area.innerHTML : '';
    this.html.set(this.typed);
  }

  protected noteTools(): void {
    const isWriting = this.document.activeElement === this.area().nativeElement;
    this.inForce.set(isWriting ? TOOLS.filter((tool) => this.isInForce(tool)) : []);
  }

  private isInForce({ command, value }: Tool): boolean {
    return value ? this.document.queryCommandValue(command) === value : this.document.queryCommandState(command);
  }

  private sanitized(html: string): string {
    return this.sanitizer.sanitize(SecurityContext.HTML, html) ?? '';
  }
}
