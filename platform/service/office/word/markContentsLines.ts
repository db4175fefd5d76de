import type { Element } from '@xmldom/xmldom'
import { type Paragraph, type Run, runsText } from '../OfficeDocument'
import { attributeOf, descendantsOf } from '../xmlElements'

/** At the end of a line, behind a tab or what that draws. */
const PAGE = /(\t|[-_.·]{8})[-–—\s]*(\d+|[ivxl]+)[-–—\s]*$/i

/** By its page or by a link. A text that somebody typed among the contents has neither, but often their style. */
const leadsToTitle = ({ runs }: Paragraph, element: Element) =>
  PAGE.test(runsText(runs)) || descendantsOf(element, 'hyperlink').some((link) => attributeOf(link, 'anchor'))

/**
 * Gives the lines of a table of contents their role: those that fields `listed`, and in a document without such a field those
 * that have the style. What was typed below the contents often has it, too. Where more text stands behind a field's end, the
 * whole paragraph is text.
 */
export function markContentsLines(paragraphs: ReadonlyMap<Paragraph, Element>, listed: ReadonlySet<Run>): void {
  for (const [paragraph, element] of paragraphs) {
    const { role, runs, numberLength } = paragraph
    const own = runs.slice(numberLength ? 1 : 0).filter(({ text }) => text.trim())
    const isListed = listed.size > 0 ? own.length > 0 && own.every((run) => listed.has(run)) : role === 'contents'
    if (role === 'contents' || (isListed && !role))
      paragraph.role = isListed && leadsToTitle(paragraph, element) ? 'contents' : undefined
  }
}
