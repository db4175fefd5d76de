import type { FileAccess } from '../documents/FileAccess'
import { SAVE_UNENCRYPTED, saveCopy } from '../documents/saveCopy'
import type { Layer } from '../EngineBindings'
import { isShownBy, readLayers } from '../objects/readLayers'
import { SavedObjects } from '../objects/SavedObjects'
import type { Pdfium } from '../Pdfium'
import { layerUpdate } from './layerUpdate'

interface Copy {
  /** The JSON of the layers that it was made for. */
  choice: string
  doc: number
  ptr: number
  /** The size of the saved document in bytes, without the update that switches the layers. */
  savedSize: number
  /** Whether an object is shown, by its number, as far as asked. */
  shown: Map<number, boolean>
}

/**
 * PDFium has no call for switching a layer, but follows a file in all of a page's content that can lie on one: marked
 * parts, forms, pictures. So a choice of layers is drawn from a copy of the document that states it.
 */
export class LayeredCopies {
  /** The copies by the original's handle, each for the latest choice. */
  readonly #copies = new Map<number, Copy>()

  constructor(
    private readonly pdfium: Pdfium,
    private readonly files: FileAccess,
  ) {}

  /** The handle of a document to draw from. Needs the whole file. */
  open(doc: number, choice: string): number {
    return this.#copyFor(doc, choice).doc
  }

  /** Whether an annotation that lies on a layer is shown. Needs the whole file. */
  isShown(doc: number, objectNumber: number, choice = '[]'): boolean {
    const { ptr, savedSize, shown } = this.#copyFor(doc, choice)
    const known = shown.get(objectNumber)
    if (known !== undefined) return known
    const objects = new SavedObjects(this.pdfium.heap.HEAPU8.subarray(ptr, ptr + savedSize))
    const answer = isShownBy([...JSON.parse(choice), ...readLayers(objects)], objects, objectNumber)
    shown.set(objectNumber, answer)
    return answer
  }

  close(doc: number): void {
    const copy = this.#copies.get(doc)
    if (!copy) return
    this.#copies.delete(doc)
    this.pdfium.api.FPDF_CloseDocument(copy.doc)
    this.pdfium.heap.free(copy.ptr)
  }

  #copyFor(doc: number, choice: string): Copy {
    const known = this.#copies.get(doc)
    if (known?.choice === choice) return known
    this.close(doc)
    const copy = { choice, shown: new Map(), ...this.#make(doc, JSON.parse(choice)) }
    this.#copies.set(doc, copy)
    return copy
  }

  #make(original: number, layers: readonly Layer[]) {
    const { api, heap } = this.pdfium
    const saved = this.files.checked(
      () => saveCopy(this.pdfium, original, SAVE_UNENCRYPTED),
      (copy) => heap.free(copy.ptr),
    )
    try {
      const update = layerUpdate(heap.HEAPU8.subarray(saved.ptr, saved.ptr + saved.size), layers)
      const ptr = heap.malloc(saved.size + update.length)
      heap.HEAPU8.copyWithin(ptr, saved.ptr, saved.ptr + saved.size).set(update, ptr + saved.size)
      const doc = api.FPDF_LoadMemDocument(ptr, saved.size + update.length, '')
      if (doc) return { doc, ptr, savedSize: saved.size }
      heap.free(ptr)
      throw new Error('The layers of the document could not be switched')
    } finally {
      heap.free(saved.ptr)
    }
  }
}
