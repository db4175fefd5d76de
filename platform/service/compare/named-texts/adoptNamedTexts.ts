import type { LayoutLine } from '@platform/pdf-engine/layout/PageLayout'
import { groupBy } from 'lodash-es'
import type { Passage } from '../../documents/Passage'
import { findRunningTexts } from '../../documents/pdf/findRunningTexts'
import { leaveOutLineNumbers } from '../../documents/pdf/leaveOutLineNumbers'
import { readAgain } from '../../documents/pdf/readPassages'
import { type ReadDocument, RUNNING_ZONES } from '../../documents/ReadDocument'
import type { TurnedPage } from '../../documents/turnPages'
import { arrangeTexts } from './arrangeTexts'
import { findOnPages } from './findOnPages'
import { leaveOutRepeats } from './leaveOutRepeats'

const pageOf = ({ tokens: [{ chars }] }: Passage) => chars[0].page

function leaveOutLines(page: TurnedPage, lines: ReadonlySet<LayoutLine>): TurnedPage {
  const blocks = page.blocks.map((block) => ({ ...block, lines: block.lines.filter((line) => !lines.has(line)) }))
  return { ...page, blocks: blocks.filter((block) => block.lines.length > 0) }
}

/**
 * A Word document names its headers and footers, and tells where a page's number stands in them. Takes those out of its
 * print before that is laid out, also where they do not recur: of a single page, or of the first one. Left in the text,
 * they would pass for the last row of a table or the end of a footnote. So do the numbers of a few lines.
 */
export function adoptNamedTexts(print: ReadDocument, word: ReadDocument): ReadDocument {
  const { sections = [] } = word
  if (print.pages.length === 0 || sections.length === 0) return print
  const lineStep = sections.find(({ counting }) => counting.lineStep)?.counting.lineStep
  const pages = lineStep ? leaveOutLineNumbers(print.pages, lineStep) : print.pages
  return readAgain(pages, () => {
    const found = RUNNING_ZONES.map((zone) => leaveOutRepeats(findOnPages(pages, zone, sections), print, word))
    const lines = new Set(found.flat().flatMap((passage) => passage.lines))
    // what has changed in a header recurs, too
    const running = findRunningTexts(pages.map((page) => leaveOutLines(page, lines)))
    for (const [index, zone] of RUNNING_ZONES.entries()) {
      for (const line of found[index].flatMap((passage) => passage.lines)) running.lines.set(line, zone)
      const named = found[index].flatMap(({ tokens }): Passage[] =>
        tokens.length > 0 ? [{ kind: 'paragraph', numbering: 0, tokens }] : [],
      )
      const [namedOn, othersOn] = [named, running[zone]].map((texts) => groupBy(texts, pageOf))
      running[zone] = pages.flatMap((_, page) => arrangeTexts(namedOn[page], othersOn[page]))
    }
    return running
  })
}
