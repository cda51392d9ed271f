import { PDFWorker, getDocument, type PDFDocumentLoadingTask } from 'pdfjs-dist/legacy/build/pdf.mjs';

/** One for all documents: closing a document must not end it. */
let worker: PDFWorker | undefined;

export function openPdf(url: string): PDFDocumentLoadingTask {
  worker ??= PDFWorker.create({ port: new Worker(new URL('./pdf.worker', import.meta.url), { type: 'module' }) });
  const assets = new URL('assets/pdfjs/', document.baseURI).href;
  return getDocument({
    url,
    worker,
    isEvalSupported: false,
    cMapUrl: `${assets}cmaps/`,
    standardFontDataUrl: `${assets}standard_fonts/`,
    wasmUrl: `${assets}wasm/`,
  });
}
