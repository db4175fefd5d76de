import { entriesOf, itemsOf, numberOf, numbersOf, type PdfDictionary, textOf } from '../objects/PdfValue'
import type { Pdfium } from '../Pdfium'
import {
  BORDER_STYLES,
  isViewerId,
  LINE_ENDINGS,
  NOTE_ICONS,
  OWN_SUBTYPE_KEY,
  REPLY_TYPES,
  STROKE_COLOR,
  TABLE,
  TEXT_KEYS,
} from './annotationKinds'
import { changesLook } from './changesLook'
import { ownAppearance } from './ownAppearance'
import { type PageAnnotations, shiftX } from './PageAnnotations'
import { readAnnotation } from './readAnnotation'

/** Kinds whose look cannot be made again from their entries: a stamp's picture, a link's lack of one. */
const KEEP_THEIR_LOOK = ['Stamp', 'Link', 'Popup']
const NORMAL_APPEARANCE = 0
const FILL_COLOR = 1
const MULTIPLY = 1
const ALMOST_OPAQUE = 254
const SOLID = BORDER_STYLES.indexOf('S')
const QUAD_NUMBERS = 8
/** How far the ending of a line reaches from its point, in widths of the line. */
const LINE_ENDING_WIDTHS = 6

const toByte = (part: number) => Math.round(part * 255)

/**
 * Rounds a coordinate. PDFium writes numbers near 0 with an exponent, which PDF doesn't have, into the appearances that
 * it makes. Between these binary fractions no sum or difference comes near 0 without being 0.
 */
const toGrid = (points: number) => Math.round(points * 1024) / 1024

/** Writes entries into an annotation, the links to others apart. What they do not mention stays. */
export function writeAnnotation(annotations: PageAnnotations, annotation: number, key: string, entries: PdfDictionary) {
  const { pdfium } = annotations
  const { api, heap } = pdfium
  const setText = (name: string, text: string) =>
    heap.withWideText(text, (ptr) => api.FPDFAnnot_SetStringValue(annotation, name, ptr))
  const subtype = textOf(entries.Subtype) ?? ''

  const keepsItsLook =
    api.FPDFAnnot_HasKey(annotation, 'AP') && !changesLook(readAnnotation(annotations, annotation), entries)
  const isEdited = (textOf(entries.Contents) ?? '') !== annotations.text(annotation, 'Contents')
  for (const name of TEXT_KEYS) {
    const text = textOf(entries[name])
    if (text !== undefined) setText(name, text)
  }
  // Other programs show the rich text in preference, which would hide the edit.
  if (isEdited && api.FPDFAnnot_HasKey(annotation, 'RC')) setText('RC', '')
  if (isViewerId(key)) setText('NM', key)
  if (subtype === TABLE) setText(OWN_SUBTYPE_KEY, TABLE)
  api.FPDFAnnot_SetFlags(annotation, numberOf(entries.F) ?? 0)
  const replyType = REPLY_TYPES.indexOf(textOf(entries.RT) ?? '')
  if (replyType > 0) api.EPDFAnnot_SetReplyType(annotation, replyType)

  // An appearance made anew is PDFium's idea of the kind, not the signature or the icon that its author saw.
  if (keepsItsLook) return
  writeGeometry(annotations, annotation, entries)
  if (KEEP_THEIR_LOOK.includes(subtype)) return
  writeStyle(pdfium, annotation, entries)
  const content = ownAppearance(entries, annotations.left)
  if (content) setAppearance(pdfium, annotation, content, numberOf(entries.CA) ?? 1)
  else if (subtype === 'Square' && textOf(entries.Subj) === 'Highlight') fillLikeHighlight(pdfium, annotation, entries)
  else api.EPDFAnnot_GenerateAppearance(annotation)
}

/**
 * Stores an appearance with a graphics state: some programs pass over a highlight's without one, and paint a solid bar.
 * PDFium adds one only while the annotation is translucent; an opaque one's content makes no use of it.
 */
function setAppearance({ api, heap }: Pdfium, annotation: number, content: string, opacity: number) {
  api.EPDFAnnot_SetOpacity(annotation, Math.min(toByte(opacity), ALMOST_OPAQUE))
  heap.withWideText(content, (ptr) => api.FPDFAnnot_SetAP(annotation, NORMAL_APPEARANCE, ptr))
  api.EPDFAnnot_SetOpacity(annotation, toByte(opacity))
}

/** Fills a square in its own colour, without a frame, and so that the text shows through. */
function fillLikeHighlight({ api }: Pdfium, annotation: number, entries: PdfDictionary) {
  const [red, green, blue] = numbersOf(entries.C).map(toByte)
  if (blue !== undefined) api.EPDFAnnot_SetColor(annotation, FILL_COLOR, red, green, blue)
  api.EPDFAnnot_SetBorderStyle(annotation, SOLID, 0)
  api.EPDFAnnot_GenerateAppearanceWithBlend(annotation, MULTIPLY)
}

/** Whether PDFium can rewrite it: it can change and add the quadrilaterals of a text mark, but not take any away. */
export function canRewrite({ api }: Pdfium, annotation: number, entries: PdfDictionary): boolean {
  return api.FPDFAnnot_CountAttachmentPoints(annotation) * QUAD_NUMBERS <= itemsOf(entries.QuadPoints).length
}

function writeGeometry({ pdfium: { api, heap }, left }: PageAnnotations, annotation: number, entries: PdfDictionary) {
  const withPoints = (coordinates: number[], use: (ptr: number, count: number) => void) => {
    const rounded = shiftX(coordinates, left).map(toGrid)
    if (coordinates.length) heap.withFloats(rounded, (ptr) => use(ptr, coordinates.length >> 1))
  }

  withPoints(numbersOf(entries.QuadPoints), (ptr, count) => {
    const present = api.FPDFAnnot_CountAttachmentPoints(annotation)
    for (let index = 0; index < count >> 2; index++) {
      const quad = ptr + index * QUAD_NUMBERS * 4
      if (index < present) api.FPDFAnnot_SetAttachmentPoints(annotation, index, quad)
      else api.FPDFAnnot_AppendAttachmentPoints(annotation, quad)
    }
  })
  withPoints(numbersOf(entries.L), (ptr, count) => count === 2 && api.EPDFAnnot_SetLine(annotation, ptr, ptr + 8))
  withPoints(numbersOf(entries.Vertices), (ptr, count) => api.EPDFAnnot_SetVertices(annotation, ptr, count))
  if (entries.InkList) api.FPDFAnnot_RemoveInkList(annotation)
  for (const stroke of itemsOf(entries.InkList)) {
    withPoints(numbersOf(stroke), (ptr, count) => api.FPDFAnnot_AddInkStroke(annotation, ptr, count))
  }

  withPoints(getFrame(entries), (ptr) => api.FPDFAnnot_SetRect(annotation, ptr))
}

/**
 * An annotation's rect: left, top, right, bottom. Other programs cut the annotation off there, so a line's has to hold
 * the stroke and the arrowheads too: a level line would not be shown at all. A text mark's is that of its quadrilaterals:
 * some files state another, and there these programs would show the mark.
 */
function getFrame(entries: PdfDictionary): number[] {
  const [x1 = 0, y1 = 0, x2 = 0, y2 = 0] = numbersOf(entries.Rect)
  const quads = textOf(entries.Subtype) === 'Link' ? [] : numbersOf(entries.QuadPoints)
  const corners = quads.length ? quads : [x1, y1, x2, y2]
  const path = [...numbersOf(entries.L), ...numbersOf(entries.Vertices)]
  const reach = (numberOf(entriesOf(entries.BS).W) ?? 1) * (entries.LE ? LINE_ENDING_WIDTHS : 1)
  const [xs, ys] = [0, 1].map((axis) => [
    ...corners.filter((_, index) => index % 2 === axis),
    ...path.flatMap((value, index) => (index % 2 === axis ? [value - reach, value + reach] : [])),
  ])
  return [Math.min(...xs), Math.max(...ys), Math.max(...xs), Math.min(...ys)]
}

function writeStyle({ api, heap }: Pdfium, annotation: number, entries: PdfDictionary) {
  const [red, green, blue] = numbersOf(entries.C).map(toByte)
  if (blue !== undefined) api.EPDFAnnot_SetColor(annotation, STROKE_COLOR, red, green, blue)
  const opacity = numberOf(entries.CA)
  if (opacity !== undefined) api.EPDFAnnot_SetOpacity(annotation, toByte(opacity))

  if (entries.BS) {
    const { W, D, S } = entriesOf(entries.BS)
    api.EPDFAnnot_SetBorderStyle(annotation, Math.max(BORDER_STYLES.indexOf(textOf(S) ?? ''), 1), numberOf(W) ?? 1)
    const dashes = numbersOf(D)
    if (dashes.length)
      heap.withFloats(dashes, (ptr) => api.EPDFAnnot_SetBorderDashPattern(annotation, ptr, dashes.length))
  }
  const [start, end] = itemsOf(entries.LE).map((name) => Math.max(LINE_ENDINGS.indexOf(textOf(name) ?? ''), 0))
  if (end !== undefined) api.EPDFAnnot_SetLineEndings(annotation, start, end)
  const icon = NOTE_ICONS.indexOf(textOf(entries.Name) ?? '')
  if (icon >= 0) api.EPDFAnnot_SetName(annotation, icon)
}
