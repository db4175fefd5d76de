import type { Extension } from '@viewer/application/extensions/Extension'
import type { PdfViewerApp } from '@viewer/application/PdfViewerApp'

/** An extension that is set up once for each document, whether it came with the viewer or was installed later. */
export abstract class DocumentExtension implements Extension {
  abstract readonly name: string
  protected app?: PdfViewerApp
  #document?: AbortController

  /** `closed` aborts when the document is closed: listeners, timers and awaited answers are to end with it. */
  protected abstract setUp(app: PdfViewerApp, closed: AbortSignal): void

  onAppCreated(app: PdfViewerApp): void {
    this.app = app
  }

  install(app: PdfViewerApp): void {
    this.onAppCreated(app)
    if (app.isInitialViewSet) this.onDocCreated()
  }

  onDocCreated(): void {
    if (!this.app || this.#document) return
    this.#document = new AbortController()
    this.setUp(this.app, this.#document.signal)
  }

  onDocClosed(): void {
    this.#document?.abort()
    this.#document = undefined
  }
}
