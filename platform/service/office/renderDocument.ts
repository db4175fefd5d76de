import { splitBefore } from '@platform/pdf-engine/layout/whiteSpace'
import { sortBy } from 'lodash-es'
import { type Passage, tokensOf } from '../documents/Passage'
import type { ReadDocument } from '../documents/ReadDocument'
import { isPicture } from '../documents/Token'
import { asPrinted } from './asPrinted'
import { WORD_STYLES, WORKBOOK_STYLES } from './documentStyles'
import { nameTexts } from './nameTexts'
import { type OfficeDocument, type Run, runsOf, type Table } from './OfficeDocument'
import { Renderer } from './Renderer'
import { sizeOfMost } from './sizeOfMost'

/** A document that is shown as HTML. Its tokens name the nodes of `html`. */
export interface RenderedDocument extends ReadDocument, Pick<Renderer, 'html' | 'sources' | 'tables'> {}

/**
 * A print has the text of some boxes behind another paragraph than the one that they are tied to. Those that nothing parts, as
 * on a title page, are read from its top.
 */
function letBoxesFloat(body: readonly Passage[], sources: Renderer['sources']): Passage[] {
  const boxOf = (passage: Passage) => {
    const source = sources.get(passage)
    return source && 'isFloating' in source && source.isFloating ? source : undefined
  }
  for (const token of tokensOf(body.filter(boxOf))) token.isFloating ||= !isPicture(token)
  for (const passage of body) passage.heights = boxOf(passage)?.heights
  const topOf = ({ heights }: Passage) => heights?.[0]
  const isOther = (passage: Passage, [first]: readonly Passage[]) =>
    topOf(passage) === undefined || topOf(first) === undefined
  return splitBefore(body, isOther).flatMap((boxes) => sortBy(boxes, topOf))
}

/** Writes a Word document as HTML. Beside a print it is compared as that shows it. */
export function renderWord(document: OfficeDocument, isBesidePrint = false): RenderedDocument {
  const { headers, body, footers, sections } = document
  const toCompared = isBesidePrint ? asPrinted : (runs: readonly Run[]) => runs
  const renderer = new Renderer(WORD_STYLES, sizeOfMost(body.flatMap(runsOf)), toCompared, isBesidePrint)
  const page_header = renderer.margin('header', headers)
  let start = 0
  const texts = sections.map(({ length }) => {
    const text = renderer.blocks(body.slice(start, start + length))
    start += length
    return text
  })
  const notes = renderer.blocks(body.slice(start))
  const page_footer = renderer.margin('footer', footers)
  const read = [...texts.flat(), ...notes]
  const [nameHeader, nameFooter] = [page_header, page_footer].map((shown) => nameTexts(shown, toCompared))
  return {
    page_header,
    body: isBesidePrint ? letBoxesFloat(read, renderer.sources) : read,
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
    tables: renderer.tables,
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
  const { html, sources, tables } = renderer
  return { page_header: [], body, page_footer: [], pages: [], html, sources, tables }
}
