import { readPageFrame } from '../documents/readPageFrame'
import { objectKey } from '../objects/PdfValue'
import type { Pdfium } from '../Pdfium'
import { isViewerId, OWN_SUBTYPE_KEY, TABLE } from './annotationKinds'

/** The annotations of one page under their keys, held open until `close`. */
export class PageAnnotations {
  readonly handles = new Map<string, number>()
  /** The left edge of the page's box. The viewer counts x from there, and flips y itself. */
  readonly left: number
  readonly #keyAt = new Map<number, string>()

  constructor(
    readonly pdfium: Pdfium,
    readonly page: number,
    readonly doc: number,
    readonly pageIndex: number,
  ) {
    const { api } = pdfium
    this.left = readPageFrame(pdfium, page).left
    const count = api.FPDFPage_GetAnnotCount(page)
    for (let index = 0; index < count; index++) {
      const annotation = api.FPDFPage_GetAnnot(page, index)
      if (!annotation) continue
      const name = this.text(annotation, 'NM')
      const objectNumber = api.EPDFAnnot_GetObjectNumber(annotation)
      // An annotation written straight into the page's list has no object number.
      const candidates = [isViewerId(name) && name, objectNumber > 0 && objectKey(objectNumber)]
      const key =
        candidates.find((candidate) => candidate && !this.handles.has(candidate)) || `inline${pageIndex}_${index}`
      this.handles.set(key, annotation)
      this.#keyAt.set(index, key)
    }
  }

  close() {
    for (const annotation of this.handles.values()) this.pdfium.api.FPDFPage_CloseAnnot(annotation)
  }

  /** The text of an entry that is a string or a name. */
  text(annotation: number, key: string): string {
    const { api, heap } = this.pdfium
    return heap.ask((buffer, size) => api.FPDFAnnot_GetStringValue(annotation, key, buffer, size))
  }

  subtype(annotation: number): string {
    return this.text(annotation, OWN_SUBTYPE_KEY) === TABLE ? TABLE : this.text(annotation, 'Subtype')
  }

  /** The key of the annotation of this page that an entry points to. Holds only until one is removed. */
  linkedKey(annotation: number, entry: string): string | undefined {
    const { api } = this.pdfium
    const linked = api.FPDFAnnot_GetLinkedAnnot(annotation, entry)
    if (!linked) return undefined
    const index = api.FPDFPage_GetAnnotIndex(this.page, linked)
    api.FPDFPage_CloseAnnot(linked)
    return this.#keyAt.get(index)
  }

  add(key: string, kind: number): number {
    const annotation = this.pdfium.api.EPDFPage_CreateAnnot(this.page, kind)
    if (annotation) this.handles.set(key, annotation)
    return annotation
  }

  remove(key: string) {
    const { api } = this.pdfium
    const annotation = this.handles.get(key)
    if (!annotation) return
    const index = api.FPDFPage_GetAnnotIndex(this.page, annotation)
    api.FPDFPage_CloseAnnot(annotation)
    api.FPDFPage_RemoveAnnot(this.page, index)
    this.handles.delete(key)
  }
}

/** Moves the x of each x, y pair. */
export function shiftX(coordinates: readonly number[], by: number): number[] {
  return coordinates.map((value, index) => (index % 2 ? value : value + by))
}
