import type { PdfViewerApp } from '../PdfViewerApp'

/** Something that a viewer carries under a name, and tells of its own life and of that of its documents. */
export interface Extension {
  readonly name: string
  /** In place of `onAppCreated`, for an extension that is added later with `installExtension`. */
  install?(app: PdfViewerApp): void
  /** Options, elements and the bus exist. What needs pages, drawing tools or the engine waits for `onDocCreated`. */
  onAppCreated?(app: PdfViewerApp): void
  /** Each time a document has been shown. */
  onDocCreated?(app: PdfViewerApp): void
  /** Before the engine drops the document. */
  onDocClosed?(): void
  /** After the last `onDocClosed`. */
  onAppDestroyed?(): void
}
