import type { OpenPages } from '../documents/OpenPages'
import type { AnnotationOperations } from '../EngineBindings'
import type { PdfDictionary } from '../objects/PdfValue'
import type { Pdfium } from '../Pdfium'
import { addPrintFlags } from './addPrintFlags'
import { TABLE } from './annotationKinds'
import { PageAnnotations } from './PageAnnotations'
import { readAnnotation } from './readAnnotation'
import { replaceAnnotations } from './replaceAnnotations'

interface PageRecord {
  Type: 'Page'
  page: number
  pageId: string
  Annots: string[]
  /** The table annotations. */
  qel_annots: string[]
}

export function createAnnotationOperations(pdfium: Pdfium, pages: OpenPages): AnnotationOperations {
  const { api, heap } = pdfium

  function withAnnotations<T>(page: number, use: (annotations: PageAnnotations) => T): T {
    const { doc, index } = pages.placeOf(page)
    const annotations = new PageAnnotations(pdfium, page, doc, index)
    try {
      return use(annotations)
    } finally {
      annotations.close()
    }
  }

  const readPage = (page: number) => withAnnotations(page, toObjects)

  return {
    getPageAnnotations: (page, lengthCell) => heap.giveJson({ objects: readPage(page) }, lengthCell),
    getDocumentAnnotations(doc, lengthCell) {
      const objects = {}
      for (let index = 0; index < api.FPDF_GetPageCount(doc); index++) {
        // Loading a page parses its content, which a page without annotations is spared.
        const read = api.EPDFPage_GetAnnotCountRaw(doc, index) > 0 && pages.with(doc, index, readPage)
        Object.assign(objects, read || toPageRecord(index, [], []))
      }
      return heap.giveJson({ objects }, lengthCell)
    },
    setDocumentAnnotations(doc, jsonPtr, size) {
      const wanted = parseWanted(heap.text(jsonPtr, size))
      if (!wanted) return false
      return wanted
        .map(({ index, entries }) =>
          pages.with(doc, index, (page) => withAnnotations(page, (present) => replaceAnnotations(present, entries))),
        )
        .every(Boolean)
    },
    addPrintFlags: (doc) => addPrintFlags(pdfium, doc),
  }
}

function toPageRecord(page: number, Annots: string[], tables: string[]): Record<string, PageRecord> {
  const pageId = `page_${page}`
  return { [pageId]: { Annots, Type: 'Page', page, pageId, qel_annots: tables } }
}

function toObjects(annotations: PageAnnotations): object {
  const all = [...annotations.handles]
  const keys = (ofTables: boolean) =>
    all.filter(([, annotation]) => (annotations.subtype(annotation) === TABLE) === ofTables).map(([key]) => key)
  const dictionaries = all.map(([ID, annotation]) => [
    ID,
    { generationID: 0, ID, ...readAnnotation(annotations, annotation) },
  ])
  return { ...toPageRecord(annotations.pageIndex, keys(false), keys(true)), ...Object.fromEntries(dictionaries) }
}

/** Reads the wanted annotations, but no incomplete map of them: that would delete those that it fails to describe. */
function parseWanted(json: string): { index: number; entries: Map<string, PdfDictionary> }[] | undefined {
  try {
    const { objects } = JSON.parse(json)
    const records = Object.values<PageRecord>(objects).filter(({ Type }) => Type === 'Page')
    const wanted = records.map(({ page, Annots, qel_annots }) => ({
      index: page,
      entries: new Map<string, PdfDictionary>([...Annots, ...qel_annots].map((key) => [key, objects[key]])),
    }))
    return wanted.every(({ entries }) => [...entries.values()].every((each) => each?.Subtype)) ? wanted : undefined
  } catch {
    return undefined
  }
}
