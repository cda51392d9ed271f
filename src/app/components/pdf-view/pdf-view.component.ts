import { Component, ElementRef, effect, input, output, signal, viewChild } from '@angular/core';
import type { PDFDocumentProxy } from 'pdfjs-dist';

/** Web views refuse larger canvases. */
const MAX_CANVAS_PIXELS = 16_000_000;

/** One page of a PDF, as wide as it is told. The large PDF library is fetched when the first document is shown. */
@Component({
  selector: 'app-pdf-view',
  template: `<canvas #canvas [hidden]="!isDrawn()" [style.width.px]="width()"></canvas>`,
  styles: `
    :host,
    canvas:not([hidden]) {
      display: block;
    }
  `,
})
export class PdfViewComponent {
  readonly src = input.required<string>();
  /** Counted from 1. */
  readonly page = input(1);
  readonly width = input.required<number>();

  /** Tells the number of pages. */
  readonly loaded = output<number>();
  readonly rendered = output();
  readonly failed = output();

  private readonly canvas = viewChild.required<ElementRef<HTMLCanvasElement>>('canvas');
  private readonly pdf = signal<PDFDocumentProxy | null>(null);
  protected readonly isDrawn = signal(false);

  constructor() {
    effect((onCleanup) => {
      const src = this.src();
      onCleanup(this.attempt((outdated) => this.load(src, outdated)));
    });
    effect((onCleanup) => {
      const [pdf, page, width] = [this.pdf(), this.page(), this.width()];
      if (pdf && width > 0) onCleanup(this.attempt((outdated) => this.draw(pdf, page, width, outdated)));
    });
  }

  /** Starts the work and gives the way to call it off. Only work that is still wanted counts as failed. */
  private attempt(work: (outdated: AbortSignal) => Promise<void>): () => void {
    const control = new AbortController();
    work(control.signal).catch(() => control.signal.aborted || this.failed.emit());
    return () => control.abort();
  }

  private async load(src: string, outdated: AbortSignal): Promise<void> {
    this.pdf.set(null);
    this.isDrawn.set(false);
    const { openPdf } = await import('./open-pdf');
    const loading = await openPdf(src);
    if (outdated.aborted) return loading.destroy();
    outdated.onabort = () => void loading.destroy();
    const pdf = await loading.promise;
    if (outdated.aborted) return;
    this.pdf.set(pdf);
    this.loaded.emit(pdf.numPages);
  }

  /** Draws out of sight, so that the former page stays until the new one is whole. */
  private async draw(pdf: PDFDocumentProxy, pageNumber: number, width: number, outdated: AbortSignal): Promise<void> {
    const page = await pdf.getPage(Math.min(Math.max(1, pageNumber), pdf.numPages));
    if (outdated.aborted) return;
    const natural = page.getViewport({ scale: 1 });
    const largest = Math.sqrt(MAX_CANVAS_PIXELS / (natural.width * natural.height));
    const viewport = page.getViewport({ scale: Math.min((width * devicePixelRatio) / natural.width, largest) });
    const size = { width: viewport.width, height: viewport.height };
    const back = Object.assign(document.createElement('canvas'), size);
    const rendering = page.render({ canvas: back, viewport });
    outdated.onabort = () => rendering.cancel();
    await rendering.promise;
    if (outdated.aborted) return;
    Object.assign(this.canvas().nativeElement, size).getContext('2d')!.drawImage(back, 0, 0);
    this.isDrawn.set(true);
    this.rendered.emit();
  }
}
