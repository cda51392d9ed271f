import { PDFWorker, getDocument, type PDFDocumentLoadingTask } from 'pdfjs-dist/legacy/build/pdf.mjs';

/** One for all documents: closing a document must not end it. */
let starting: Promise<PDFWorker> | undefined;

/** The library would wait for ever for a worker whose script did not arrive. The next document tries again. */
function startWorker(): Promise<PDFWorker> {
  return new Promise((resolve, reject) => {
    const port = new Worker(new URL('./pdf.worker', import.meta.url), { type: 'module' });
    port.addEventListener('message', () => resolve(PDFWorker.create({ port })), { once: true });
    port.onerror = () => {
      starting = undefined;
      reject(new Error('The worker that reads PDFs did not start.'));
    };
  });
}

export async function openPdf(url: string): Promise<PDFDocumentLoadingTask> {
  const worker = await (starting ??= startWorker());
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
