import type { ReadDocument } from '../documents/ReadDocument'
import { WORD_STYLES, WORKBOOK_STYLES } from './documentStyles'
import type { OfficeDocument, Table } from './OfficeDocument'
import { Renderer } from './Renderer'

/** A document that is shown as HTML. Its tokens name the nodes of `html`. */
export interface RenderedDocument extends ReadDocument, Pick<Renderer, 'html' | 'sources'> {}

export function renderWord({ headers, body, footers }: OfficeDocument): RenderedDocument {
  const renderer = new Renderer(WORD_STYLES)
  const zones = {
    page_header: renderer.margin('header', headers),
    body: renderer.blocks(body),
    page_footer: renderer.margin('footer', footers),
  }
  return { ...zones, pages: [], html: renderer.html, sources: renderer.sources }
}

/** Writes sheets as HTML. `sectionOf` numbers them so that two that stand for each other get the same number. */
export function renderWorkbook(
  sheets: readonly Table[],
  sectionOf = (sheet: Table) => sheets.indexOf(sheet),
): RenderedDocument {
  const renderer = new Renderer(WORKBOOK_STYLES)
  const body = sheets.flatMap((sheet) => {
    const section = sectionOf(sheet)
    return renderer.table(sheet).map((row) => Object.assign(row, { section }))
  })
  return { page_header: [], body, page_footer: [], pages: [], html: renderer.html, sources: renderer.sources }
}
