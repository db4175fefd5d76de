import { readPageFrame } from '../../documents/readPageFrame'
import type { Pdfium } from '../../Pdfium'
import { boxBetween } from '../boxes'
import type { Box } from '../PageLayout'
import { flattenAnnotation, NORMAL_APPEARANCE } from './flattenAnnotation'

/** PDFium's numbers for the kinds of annotation that change what a page says. The others are remarks on it. */
const KIND = { freeText: 3, strikeOut: 12, stamp: 13, widget: 20 }
/** An annotation flag. One that is only kept off the screen (NoView) still prints. */
const HIDDEN = 2
const LIST_BOX = 5
/** A field flag. */
const PASSWORD = 1 << 13
export const TICKED = '☑'

/** Something that was entered on a page: a filled field, typed text, a stamp. */
export interface Entry {
  box: Box
  /** What it holds according to its record; its appearance may show the same, less, or nothing. */
  value: string
}

/** Makes the appearances of a page's entries part of its content, where they are read like any text and picture. */
export function flattenEntries(pdfium: Pdfium, doc: number, page: number): Entry[] {
  const { api, heap } = pdfium
  const { left, top } = readPageFrame(pdfium, page)
  const annotations = Array.from({ length: api.FPDFPage_GetAnnotCount(page) }, (_, index) =>
    api.FPDFPage_GetAnnot(page, index),
  )
  const entered = annotations.filter(
    (annotation) =>
      Object.values(KIND).includes(api.FPDFAnnot_GetSubtype(annotation)) &&
      !(api.FPDFAnnot_GetFlags(annotation) & HIDDEN),
  )
  const entries =
    entered.length === 0
      ? []
      : withForm(pdfium, doc, (form) =>
          entered.map((annotation) => {
            api.FPDFAnnot_GetRect(annotation, heap.cell)
            const [x1, y1, x2, y2] = heap.floats(heap.cell, 4)
            return {
              annotation,
              box: boxBetween(x1 - left, top - y1, x2 - left, top - y2),
              ...readValue(pdfium, form, annotation),
            }
          }),
        )
  for (const { annotation, isChoice } of entries) {
    const hasAppearance = () => api.EPDFAnnot_HasAppearanceStream(annotation, NORMAL_APPEARANCE)
    if (api.FPDFAnnot_GetSubtype(annotation) === KIND.strikeOut && !hasAppearance())
      api.EPDFAnnot_GenerateAppearance(annotation)
    if (!isChoice && hasAppearance()) flattenAnnotation(pdfium, page, annotation)
  }
  for (const annotation of annotations) api.FPDFPage_CloseAnnot(annotation)
  return entries
}

function withForm<T>({ api }: Pdfium, doc: number, use: (form: number) => T): T {
  const info = api.PDFiumExt_OpenFormFillInfo()
  const form = api.PDFiumExt_InitFormFillEnvironment(doc, info)
  const result = use(form)
  api.PDFiumExt_ExitFormFillEnvironment(form)
  api.PDFiumExt_CloseFormFillInfo(info)
  return result
}

/** `isChoice`: its appearance shows what is chosen by a colour or a drawn tick, which cannot be read as text. */
function readValue({ api, heap }: Pdfium, form: number, annotation: number): { value: string; isChoice?: boolean } {
  const text = (key: string) => heap.ask((buffer, size) => api.FPDFAnnot_GetStringValue(annotation, key, buffer, size))
  const kind = api.FPDFAnnot_GetSubtype(annotation)
  if (kind !== KIND.widget) return { value: kind === KIND.freeText ? text('Contents') : '' }

  const state = text('AS')
  if (state) return { value: state === 'Off' ? '' : TICKED, isChoice: true }
  const type = api.FPDFAnnot_GetFormFieldType(form, annotation)
  // a field that the document's form does not list
  if (type < 0) return { value: text('V') }
  if (type === LIST_BOX) {
    const chosen = Array.from({ length: api.FPDFAnnot_GetOptionCount(form, annotation) }, (_, index) => index)
      .filter((index) => api.FPDFAnnot_IsOptionSelected(form, annotation, index))
      .map((index) => heap.ask((buffer, size) => api.FPDFAnnot_GetOptionLabel(form, annotation, index, buffer, size)))
    return { value: chosen.join('\n'), isChoice: true }
  }
  if (api.FPDFAnnot_GetFormFieldFlags(form, annotation) & PASSWORD) return { value: '' }
  return { value: heap.ask((buffer, size) => api.FPDFAnnot_GetFormFieldValue(form, annotation, buffer, size)) }
}
