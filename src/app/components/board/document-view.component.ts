import { Component, computed, effect, inject, linkedSignal } from '@angular/core';
import { PdfViewComponent } from '@/components/pdf-view/pdf-view.component';
import { Utils } from '@/services/utils/utils';
import { BOARD_OPTIONS } from '@/shared/board/board-options';
import { DocumentViewer } from '@/shared/board/document-viewer';

const PDF_LOADING = { text: '文档同步中...', seconds: 10 };
/** A document that is there this soon comes without an indicator, which would only flash. */
const PATIENCE_MS = 200;
const RETRY_MS = 5000;
const A4_PROPORTION = 841.89 / 595.28;

/** The page under the drawing: one of a PDF, or a picture on a sheet of A4 that grows when the picture is taller. */
@Component({
  selector: 'app-document-view',
  imports: [PdfViewComponent],
  template: `
    @if (!isResting()) {
      @if (viewer.imageUrl(); as url) {
        <img
          #picture
          alt="白板上的图片"
          draggable="false"
          [src]="url"
          [style]="pictureStyle()"
          (load)="viewer.noteLoaded({ url, pageCount: 1, proportion: picture.naturalHeight / picture.naturalWidth })"
          (error)="viewer.noteLoaded({ url, pageCount: 0 })"
        />
      } @else if (viewer.pdfUrl(); as url) {
        <app-pdf-view
          [src]="url"
          [page]="viewer.pdfCurrentPage()"
          [width]="width()"
          (loaded)="pageCount = $event"
          (rendered)="viewer.noteLoaded({ url, pageCount })"
          (failed)="viewer.noteLoaded({ url, pageCount: 0 })"
        />
      }
    }
  `,
  styles: `
    :host(:not([hidden])) {
      position: relative;
      display: block;
      overflow: hidden;
      background: var(--velko-surface);
    }

    img {
      position: absolute;
      left: 50%;
      max-width: none;
    }
  `,
  host: {
    '[hidden]': '!viewer.showLockCtrl() || !viewer.currentViewer()',
    '[style.width.px]': 'width()',
    '[style.height.px]': 'height()',
    '[style.margin]': 'margin()',
  },
})
export class DocumentViewComponent {
  private readonly options = inject(BOARD_OPTIONS);
  private readonly utils = inject(Utils);
  protected readonly viewer = inject(DocumentViewer);

  protected pageCount = 0;
  /** Between two attempts to load a document that has failed. Its element is gone then: only a new one asks again. */
  protected readonly isResting = linkedSignal({
    source: this.viewer.loaded,
    computation: () => this.viewer.hasFailed(),
  });

  protected readonly width = computed(() => this.viewer.page().width);
  protected readonly margin = computed(() => `${this.viewer.page().top}px ${this.viewer.page().left}px`);
  private readonly picture = computed(() => {
    const proportion = this.viewer.loaded()?.proportion;
    if (!proportion) return undefined;
    const angle = this.viewer.pictureAngle();
    const isOnItsSide = angle % 180 !== 0;
    return { angle, isOnItsSide, height: this.width() * (isOnItsSide ? 1 / proportion : proportion) };
  });
  protected readonly height = computed(() =>
    this.viewer.imageUrl() ? Math.max(this.width() * A4_PROPORTION, this.picture()?.height ?? 0) : null,
  );
  protected readonly pictureStyle = computed(() => {
    const picture = this.picture();
    // Until the new picture is there the element goes on showing the former one.
    if (!picture) return { visibility: 'hidden' };
    return {
      top: `${picture.height / 2}px`,
      width: `${picture.isOnItsSide ? picture.height : this.width()}px`,
      transform: `translate(-50%, -50%) rotate(${picture.angle}deg)`,
    };
  });

  constructor() {
    effect((onCleanup) => {
      if (!this.isResting()) return;
      const rest = setTimeout(() => this.isResting.set(false), RETRY_MS);
      onCleanup(() => clearTimeout(rest));
    });
    effect((onCleanup) => {
      if (!this.viewer.isLoading()) return;
      let close: (() => void) | undefined;
      const patience = setInterval(() => {
        // It would take the field away from whoever is writing.
        if (document.activeElement?.matches('input, textarea')) return;
        clearInterval(patience);
        close = this.showLoading();
      }, PATIENCE_MS);
      onCleanup(() => (close ? close() : clearInterval(patience)));
    });
  }

  /** Answers the way to close the indicator. Once its time is up, that would close somebody else's. */
  private showLoading(): () => void {
    const { text, seconds } = this.viewer.imageUrl() ? this.options.pictureLoading : PDF_LOADING;
    const end = Date.now() + seconds * 1000;
    this.utils.showLoading(text, seconds);
    return () => Date.now() < end && this.utils.dismissLoading();
  }
}
