import type { Pdfium } from '../Pdfium'

export const OBJECT_TYPE = { text: 1, path: 2, image: 3, shading: 4, form: 5 } as const

/** A PDF matrix: (x, y) becomes (a x + c y + e, b x + d y + f). */
export type Matrix = readonly [a: number, b: number, c: number, d: number, e: number, f: number]

export interface PageObject {
  handle: number
  type: number
  /** Leads from the space of whatever holds the object to the page's. */
  toPage: Matrix
  /** The form that it stands in. */
  form?: PageObject
}

/** Every object of a page, those inside forms included. */
export function* pageObjects(pdfium: Pdfium, page: number): Generator<PageObject> {
  const { raw } = pdfium
  function* visit(handle: number, toPage: Matrix, form?: PageObject): Generator<PageObject> {
    const object = { handle, type: raw.FPDFPageObj_GetType(handle), toPage, form }
    yield object
    if (object.type !== OBJECT_TYPE.form) return
    const inner = ownSpaceToPage(pdfium, object)
    const count = raw.FPDFFormObj_CountObjects(handle)
    for (let index = 0; index < count; index++) yield* visit(raw.FPDFFormObj_GetObject(handle, index), inner, object)
  }
  const count = raw.FPDFPage_CountObjects(page)
  for (let index = 0; index < count; index++) yield* visit(raw.FPDFPage_GetObject(page, index), [1, 0, 0, 1, 0, 0])
}

/** Leads from the space in which an object is drawn to that of whatever holds it. */
export function ownMatrix({ raw, heap }: Pdfium, handle: number): Matrix {
  raw.FPDFPageObj_GetMatrix(handle, heap.cell)
  const { HEAPF32: floats } = heap
  const at = heap.cell / 4
  return [floats[at], floats[at + 1], floats[at + 2], floats[at + 3], floats[at + 4], floats[at + 5]]
}

/** Leads from the space in which an object is drawn to the page's. */
export function ownSpaceToPage(pdfium: Pdfium, { handle, toPage }: Omit<PageObject, 'type'>): Matrix {
  const [a, b, c, d, e, f] = ownMatrix(pdfium, handle)
  const [A, B, C, D] = toPage
  return [a * A + b * C, a * B + b * D, c * A + d * C, c * B + d * D, ...transform(toPage, e, f)]
}

export function transform([a, b, c, d, e, f]: Matrix, x: number, y: number): [x: number, y: number] {
  return [a * x + c * y + e, b * x + d * y + f]
}

export function transformBack([a, b, c, d, e, f]: Matrix, x: number, y: number): [x: number, y: number] {
  const scale = a * d - b * c
  return [(d * (x - e) - c * (y - f)) / scale, (a * (y - f) - b * (x - e)) / scale]
}
