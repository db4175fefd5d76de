import type { ReadDocument } from '../documents/ReadDocument'
import { asPrinted } from './asPrinted'
import { WORD_STYLES, WORKBOOK_STYLES } from './documentStyles'
import { nameTexts } from './nameTexts'
import { type OfficeDocument, type Run, runsOf, type Table } from './OfficeDocument'
import { Renderer } from './Renderer'
import { sizeOfMost } from './sizeOfMost'

/** A document that is shown as HTML. Its tokens name the nodes of `html`. */
export interface RenderedDocument extends ReadDocument, Pick<Renderer, 'html' | 'sources'> {}

/** Writes a Word document as HTML. Beside a print it is compared as that shows it. */
export function renderWord(document: OfficeDocument, isBesidePrint = false): RenderedDocument {
  const { headers, body, footers, sections } = document
  const toCompared = isBesidePrint ? asPrinted : (runs: readonly Run[]) => runs
  const renderer = new Renderer(WORD_STYLES, sizeOfMost(body.flatMap(runsOf)), toCompared)
  const page_header = renderer.margin('header', headers)
  let start = 0
  const texts = sections.map(({ length }) => {
    const text = renderer.blocks(body.slice(start, start + length))
    start += length
    return text
  })
  const notes = renderer.blocks(body.slice(start))
  const page_footer = renderer.margin('footer', footers)
  const [nameHeader, nameFooter] = [page_header, page_footer].map((shown) => nameTexts(shown, toCompared))
  return {
    page_header,
    body: [...texts.flat(), ...notes],
    page_footer,
    pages: [],
    sections: sections.map((section, index) => ({
      nodes: texts[index].flatMap(({ node }) => node ?? []),
      counting: section.counting,
      page_header: nameHeader(section.page_header),
      page_footer: nameFooter(section.page_footer),
    })),
    html: renderer.html,
    sources: renderer.sources,
  }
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
