import type { Pdfium } from '../Pdfium'
import type { FileAccess } from './FileAccess'

interface OpenPage {
  doc: number
  index: number
  users: number
}

/** PDFium's pages, counted: drawing, text and layout share one parse of a page, and close it in any order. */
export class OpenPages {
  readonly #pages = new Map<number, OpenPage>()

  constructor(
    private readonly pdfium: Pdfium,
    private readonly files: FileAccess,
  ) {}

  /** Opens a page, or gives 0 when it cannot be loaded. */
  open(doc: number, index: number): number {
    for (const [page, entry] of this.#pages) {
      if (entry.doc === doc && entry.index === index) return this.retain(page)
    }
    const { api } = this.pdfium
    const page = this.files.checked(() => api.FPDF_LoadPage(doc, index), api.FPDF_ClosePage)
    if (page) this.#pages.set(page, { doc, index, users: 1 })
    return page
  }

  retain(page: number): number {
    this.#entry(page).users++
    return page
  }

  close(page: number) {
    const entry = this.#pages.get(page)
    if (!entry || --entry.users > 0) return
    this.#pages.delete(page)
    this.pdfium.api.FPDF_ClosePage(page)
  }

  /** Lends a page; gives nothing when it cannot be loaded. */
  with<T>(doc: number, index: number, use: (page: number) => T): T | undefined {
    const page = this.open(doc, index)
    if (!page) return undefined
    try {
      return use(page)
    } finally {
      this.close(page)
    }
  }

  placeOf(page: number): { doc: number; index: number } {
    return this.#entry(page)
  }

  #entry(page: number): OpenPage {
    const entry = this.#pages.get(page)
    if (!entry) throw new Error(`No page is open under the handle ${page}`)
    return entry
  }
}
