import { Component, DestroyRef, ElementRef, inject, input, linkedSignal, signal, viewChild } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import {
  addCircleOutline,
  chevronBackOutline,
  chevronForwardOutline,
  documentTextOutline,
  removeCircleOutline,
} from 'ionicons/icons';
import { PdfViewComponent } from '@/components/pdf-view/pdf-view.component';
import { AS_PDF } from '@/services/media/media-item';
import { downloadFile } from '@/services/utils/page';

const ZOOM_STEP = 0.1;
const LEAST_ZOOM = 0.2;

/** A document, page by page. One that can't be shown is offered for download. */
@Component({
  selector: 'app-document-preview',
  imports: [IonIcon, IonSpinner, PdfViewComponent],
  templateUrl: './document-preview.component.html',
  styleUrl: './document-preview.component.scss',
})
export class DocumentPreviewComponent {
  protected readonly icons = {
    addCircleOutline,
    chevronBackOutline,
    chevronForwardOutline,
    documentTextOutline,
    removeCircleOutline,
  };

  readonly url = input.required<string>();

  private readonly desk = viewChild<ElementRef<HTMLElement>>('desk');
  protected readonly state = linkedSignal<string, 'loading' | 'shown' | 'failed'>({
    source: this.url,
    computation: () => 'loading',
  });
  protected readonly pdfCurrentPage = linkedSignal({ source: this.url, computation: () => 1 });
  protected readonly pdfPageCount = signal(0);
  protected readonly viewerZoom = signal(1);
  protected readonly screenWidth = signal(0);

  constructor() {
    const observer = new ResizeObserver(([{ contentRect }]) => this.screenWidth.set(contentRect.width));
    observer.observe(inject(ElementRef).nativeElement);
    inject(DestroyRef).onDestroy(() => observer.disconnect());
  }

  protected sendJumpPage(step: -1 | 1): void {
    const page = this.pdfCurrentPage() + step;
    if (page < 1 || page > this.pdfPageCount()) return;
    this.pdfCurrentPage.set(page);
    this.desk()?.nativeElement.scrollTo({ top: 0 });
  }

  protected zoomMax(): void {
    this.viewerZoom.update((zoom) => zoom + ZOOM_STEP);
  }

  protected zoomMin(): void {
    this.viewerZoom.update((zoom) => Math.max(LEAST_ZOOM, zoom - ZOOM_STEP));
  }

  protected download(): void {
    downloadFile(this.url().replace(AS_PDF, ''));
  }
}
