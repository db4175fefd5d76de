// The legacy build brings along what the library needs of the newest JavaScript, and matches the shipped worker.
export type { PageViewport, PDFDocumentProxy, PDFPageProxy, RenderTask } from 'pdfjs-dist'
export {
  AnnotationEditorType,
  AnnotationMode,
  createValidAbsoluteUrl,
  getDocument,
  getPdfFilenameFromUrl,
  InvalidPDFException,
  PasswordResponses,
  PDFDataRangeTransport,
  PDFDateString,
  PDFWorker,
  RenderingCancelledException,
  ResponseException,
} from 'pdfjs-dist/legacy/build/pdf.mjs'
