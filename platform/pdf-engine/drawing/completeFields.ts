import { partition } from 'lodash-es'
import type { Pdfium } from '../Pdfium'

const FORM_FIELD = 20
const SIGNATURE = 7
const HIDDEN = 2

/** Gives a page's form fields the appearances that they lack: a form that a program has filled often has the values only. */
export function completeFields(pdfium: Pdfium, doc: number, page: number, annotations: readonly number[]) {
  const { api } = pdfium
  const [fields, others] = partition(
    annotations.filter((annotation) => !api.FPDFAnnot_HasKey(annotation, 'AP')),
    (annotation) => api.FPDFAnnot_GetSubtype(annotation) === FORM_FIELD,
  )
  if (fields.length === 0) return
  // The filler would give an annotation without an object number one, and so another key than the viewer has for it.
  if (annotations.some((annotation) => !api.EPDFAnnot_GetObjectNumber(annotation))) {
    for (const field of fields) api.EPDFAnnot_GenerateFormFieldAP(field)
    return
  }

  // The filler gives comments a look too unless they are hidden, and a note another size, which an export would keep.
  const flags = others.map((annotation) => api.FPDFAnnot_GetFlags(annotation))
  for (const annotation of others) api.FPDFAnnot_SetFlags(annotation, HIDDEN)
  runFormFiller(pdfium, doc, page, fields)
  for (const [index, annotation] of others.entries()) api.FPDFAnnot_SetFlags(annotation, flags[index])
}

/** Makes the fields' appearances. Unlike the generator for one field, it finds a font for letters that theirs lacks. */
function runFormFiller({ api }: Pdfium, doc: number, page: number, fields: readonly number[]) {
  const info = api.PDFiumExt_OpenFormFillInfo()
  const form = api.PDFiumExt_InitFormFillEnvironment(doc, info)
  // A signature gets no appearance, and would have the page's fields made anew at every drawing.
  if (fields.some((field) => api.FPDFAnnot_GetFormFieldType(form, field) !== SIGNATURE)) {
    api.FORM_OnAfterLoadPage(page, form)
    api.FORM_OnBeforeClosePage(page, form)
  }
  api.PDFiumExt_ExitFormFillEnvironment(form)
  api.PDFiumExt_CloseFormFillInfo(info)
}
