import type { PdfDictionary, PdfValue } from '../objects/PdfValue'
import { pdfArray, pdfDictionary, pdfName, pdfNumber, pdfNumbers, pdfReference, pdfString } from '../objects/PdfValue'
import type { Pdfium } from '../Pdfium'
import { BORDER_STYLES, LINE_ENDINGS, LINK_KEYS, STROKE_COLOR, TEXT_KEYS } from './annotationKinds'
import { type PageAnnotations, shiftX } from './PageAnnotations'

const NUMBER_KEYS = ['CA', 'LL', 'LLE', 'LLO']
const NAME_KEYS = ['Name', 'RT']

/** An annotation's entries. Those that it lacks are undefined. */
export function readAnnotation(annotations: PageAnnotations, annotation: number): PdfDictionary {
  const { pdfium } = annotations
  const { api, heap } = pdfium
  const has = (key: string) => api.FPDFAnnot_HasKey(annotation, key)
  const entries: PdfDictionary = {
    Type: pdfName('Annot'),
    Subtype: pdfName(annotations.subtype(annotation)),
    F: pdfNumber(api.FPDFAnnot_GetFlags(annotation)),
    ...readGeometry(annotations, annotation),
    BS: readBorder(pdfium, annotation),
    A: readAddress(annotations, annotation),
    // The streams stay in the document; the viewer only asks whether there are any.
    AP: has('AP') ? pdfDictionary({}) : undefined,
  }
  for (const key of TEXT_KEYS.filter(has)) entries[key] = pdfString(annotations.text(annotation, key))
  for (const key of NAME_KEYS.filter(has)) entries[key] = pdfName(annotations.text(annotation, key))
  for (const key of NUMBER_KEYS) {
    if (api.FPDFAnnot_GetNumberValue(annotation, key, heap.cell)) entries[key] = pdfNumber(heap.floats(heap.cell, 1)[0])
  }
  for (const key of LINK_KEYS) {
    const target = annotations.linkedKey(annotation, key)
    if (target) entries[key] = pdfReference(target)
  }
  if (has('C') && api.EPDFAnnot_GetColor(annotation, STROKE_COLOR, heap.cell, heap.cell + 4, heap.cell + 8)) {
    entries.C = pdfNumbers(heap.ints(heap.cell, 3).map((part) => part / 255))
  }
  if (has('LE') && api.EPDFAnnot_GetLineEndings(annotation, heap.cell, heap.cell + 4)) {
    entries.LE = pdfArray(heap.ints(heap.cell, 2).map((ending) => pdfName(LINE_ENDINGS[ending] ?? 'None')))
  }
  return entries
}

function readGeometry({ pdfium: { api, heap }, left }: PageAnnotations, annotation: number): PdfDictionary {
  const points = (coordinates: number[]) => pdfNumbers(shiftX(coordinates, -left))
  const pointList = (getter: (buffer: number, count: number) => number) => {
    const count = getter(0, 0)
    return heap.withBlock(count * 8, (buffer) => heap.floats(buffer, getter(buffer, count) * 2))
  }

  const [x1, y1, x2, y2] = api.FPDFAnnot_GetRect(annotation, heap.cell) ? heap.floats(heap.cell, 4) : [0, 0, 0, 0]
  const quads = Array.from({ length: api.FPDFAnnot_CountAttachmentPoints(annotation) }, (_, index) =>
    api.FPDFAnnot_GetAttachmentPoints(annotation, index, heap.cell) ? heap.floats(heap.cell, 8) : [],
  ).flat()
  const strokes = Array.from({ length: api.FPDFAnnot_GetInkListCount(annotation) }, (_, index) =>
    pointList((buffer, count) => api.FPDFAnnot_GetInkListPath(annotation, index, buffer, count)),
  )
  const vertices = pointList((buffer, count) => api.FPDFAnnot_GetVertices(annotation, buffer, count))
  return {
    Rect: points([Math.min(x1, x2), Math.min(y1, y2), Math.max(x1, x2), Math.max(y1, y2)]),
    QuadPoints: quads.length ? points(quads) : undefined,
    InkList: strokes.length ? pdfArray(strokes.map(points)) : undefined,
    Vertices: vertices.length ? points(vertices) : undefined,
    L: api.FPDFAnnot_GetLine(annotation, heap.cell, heap.cell + 8) ? points(heap.floats(heap.cell, 4)) : undefined,
  }
}

function readBorder({ api, heap }: Pdfium, annotation: number): PdfValue {
  if (!api.FPDFAnnot_HasKey(annotation, 'BS')) {
    // The older Border entry has the width; without either, PDF draws a line of one point.
    const hasBorder = api.FPDFAnnot_GetBorder(annotation, heap.cell + 4, heap.cell + 8, heap.cell)
    return pdfDictionary({ W: pdfNumber(hasBorder ? heap.floats(heap.cell, 1)[0] : 1), S: pdfName('S') })
  }
  const style = BORDER_STYLES[api.EPDFAnnot_GetBorderStyle(annotation, heap.cell)] || 'S'
  const [width] = heap.floats(heap.cell, 1)
  const count = api.EPDFAnnot_GetBorderDashPatternCount(annotation)
  const dashes = heap.withBlock(count * 4, (buffer) =>
    api.EPDFAnnot_GetBorderDashPattern(annotation, buffer, count) ? heap.floats(buffer, count) : [],
  )
  return pdfDictionary({ W: pdfNumber(width), D: pdfNumbers(dashes), S: pdfName(style) })
}

function readAddress({ pdfium: { api, heap }, doc }: PageAnnotations, annotation: number): PdfValue | undefined {
  const action = api.FPDFLink_GetAction(api.FPDFAnnot_GetLink(annotation))
  const address = action && heap.ask((buffer, size) => api.FPDFAction_GetURIPath(doc, action, buffer, size), 'utf-8')
  return address ? pdfDictionary({ S: pdfName('URI'), URI: pdfString(address) }) : undefined
}
