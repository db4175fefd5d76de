/*
 * Fills and opens the dialog of document facts. The current page and rotation are merely noted as
 * their events arrive; the values are read from the document each time the dialog opens, and
 * written into the fields in one go. Setting another document resets this state and blanks the
 * fields.
 */
import type { ViewerConfiguration } from '@viewer/core/getViewerConfiguration'
import { getPdfFilenameFromUrl, PDFDateString, type PDFDocumentProxy } from '../pdfLibrary'
import type { ChromeContext } from './ChromeContext'
import { describeFileSize, describePageSize } from './describeDocument'
import type { OverlayManager } from './OverlayManager'
import { readDocumentMetadata } from './readDocumentMetadata'

type Items = ViewerConfiguration['documentProperties']

/** The dialog that lists a document's name, size, authorship and the size of the current page. */
export class DocumentProperties {
  readonly #items: Items
  readonly #overlayManager: OverlayManager
  readonly #context: ChromeContext
  #pdfDocument: PDFDocumentProxy | null = null
  #url = ''
  #pageNumber = 1
  #rotation = 0

  constructor(items: Items, overlayManager: OverlayManager, context: ChromeContext) {
    this.#items = items
    this.#overlayManager = overlayManager
    this.#context = context
    const { eventBus, signal } = context
    items.closeButton.addEventListener('click', this.close, { signal })
    eventBus._on('pagechanging', this.#onPageChanging, { signal })
    eventBus._on('rotationchanging', this.#onRotationChanging, { signal })
  }

  /**
   * With null, open does nothing until a document is set again.
   */
  setDocument(pdfDocument: PDFDocumentProxy | null, url = '') {
    this.#pdfDocument = pdfDocument
    this.#url = url
    this.#pageNumber = 1
    this.#rotation = 0
    this.#show({})
  }

  /**
   * The dialog appears before the values are read, so until then it shows dashes or what the last
   * opening left.
   */
  async open() {
    const pdfDocument = this.#pdfDocument
    if (!pdfDocument) return
    this.#overlayManager.open(this.#items.container, this.close)
    const values = await this.#read(pdfDocument)
    // The document may have been replaced during the wait; its values must not land in the fields
    // of the next one.
    if (pdfDocument === this.#pdfDocument) this.#show(values)
  }

  /**
   * An arrow function, because it is handed over bare as a click listener and as the overlay's
   * callback.
   */
  readonly close = () => this.#overlayManager.close(this.#items.container)

  readonly #onPageChanging = ({ pageNumber }: { pageNumber: number }) => {
    this.#pageNumber = pageNumber
  }

  readonly #onRotationChanging = ({ pagesRotation }: { pagesRotation: number }) => {
    this.#rotation = pagesRotation
  }

  async #read(pdfDocument: PDFDocumentProxy): Promise<Record<keyof Items['fields'], string | undefined>> {
    const { l10n } = this.#context
    const [{ info, contentDispositionFilename, contentLength }, page] = await Promise.all([
      readDocumentMetadata(pdfDocument),
      pdfDocument.getPage(this.#pageNumber),
    ])
    // The download info is asked for only when the metadata brings no length; a length of 0 counts
    // as known.
    const bytes = contentLength ?? (await pdfDocument.getDownloadInfo()).length
    // A date that cannot be parsed gives undefined, which ends up as a dash.
    const date = (text = '') => PDFDateString.toDateObject(text)?.toLocaleString(l10n.getLanguage())
    return {
      fileName: contentDispositionFilename || getPdfFilenameFromUrl(this.#url),
      fileSize: describeFileSize(bytes, l10n),
      title: info.Title,
      author: info.Author,
      subject: info.Subject,
      keywords: info.Keywords,
      creationDate: date(info.CreationDate),
      modificationDate: date(info.ModDate),
      creator: info.Creator,
      producer: info.Producer,
      version: info.PDFFormatVersion,
      pageCount: String(pdfDocument.numPages),
      pageSize: describePageSize(page.getViewport({ scale: 1, rotation: page.rotate + this.#rotation }), l10n),
      linearized: l10n.format(`document_properties_linearized_${info.IsLinearized ? 'yes' : 'no'}`),
    }
  }

  /**
   * Goes through the fields rather than the values, so an empty object turns each field into a
   * dash.
   */
  #show(values: Record<string, string | undefined>) {
    for (const [name, field] of Object.entries(this.#items.fields)) field.textContent = values[name] || '-'
  }
}
