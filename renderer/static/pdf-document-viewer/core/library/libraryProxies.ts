import type { PDFDocumentProxy, PDFPageProxy } from './pdfLibrary'

/**
 * A base class that stands for a class which the library does not export. `super(instance)` builds no
 * new object: it turns the library's own into an instance of the subclass, fields and all. So the
 * library's private state and its references to the object stay valid.
 */
function createAdoptingBase<Instance extends object>(): new (instance: Instance) => Instance
function createAdoptingBase(): unknown {
  return function Adopting(instance: object) {
    Object.setPrototypeOf(Adopting.prototype, Object.getPrototypeOf(instance))
    return Object.setPrototypeOf(instance, new.target.prototype)
  }
}

export const LibraryDocumentProxy = createAdoptingBase<PDFDocumentProxy>()
export const LibraryPageProxy = createAdoptingBase<PDFPageProxy>()
