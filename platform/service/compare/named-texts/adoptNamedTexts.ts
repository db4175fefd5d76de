import type { LayoutLine } from '@platform/pdf-engine/layout/PageLayout'
import { groupBy } from 'lodash-es'
import type { Passage } from '../../documents/Passage'
import { findRunningTexts } from '../../documents/pdf/findRunningTexts'
import { leaveOutLineNumbers } from '../../documents/pdf/leaveOutLineNumbers'
import { readAgain } from '../../documents/pdf/readPassages'
import { type ReadDocument, RUNNING_ZONES } from '../../documents/ReadDocument'
import { textOf } from '../../documents/Token'
import type { TurnedPage } from '../../documents/turnPages'
import { arrangeTexts } from './arrangeTexts'
import { findOnPages } from './findOnPages'
import { findRecurringTexts, leaveOutRepeats } from './leaveOutRepeats'
import { stateTables } from './stateTables'
import { wordingOf } from './wordingOf'

const pageOf = ({ tokens: [{ chars }] }: Passage) => chars[0].page

function leaveOutLines(page: TurnedPage, lines: ReadonlySet<LayoutLine>): TurnedPage {
  const blocks = page.blocks.map((block) => ({ ...block, lines: block.lines.filter((line) => !lines.has(line)) }))
  return { ...page, blocks: blocks.filter((block) => block.lines.length > 0) }
}

/** What a header may say that repeats a text of the document: all of it, its number, or what stands behind that. */
function findTitles({ body }: ReadDocument): ReadonlySet<string> {
  const wordings = body.flatMap(({ tokens, numbering }) => {
    const [whole, sign, text] = [tokens, tokens.slice(0, numbering), tokens.slice(numbering)].map((own) =>
      wordingOf(textOf(own)),
    )
    const number = sign.replace(/[.．、]$/, '')
    return [whole, number, text, number + text]
  })
  return new Set(wordings.filter(Boolean))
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
  const titles = findTitles(word)
  const findRunning = () => {
    const found = RUNNING_ZONES.map((zone) => leaveOutRepeats(findOnPages(pages, zone, sections, titles), print, word))
    const lines = new Set(found.flat().flatMap((passage) => passage.lines))
    // what has changed in a header recurs, too
    const running = findRunningTexts(pages.map((page) => leaveOutLines(page, lines)))
    const texts = new Set(findRecurringTexts(running.lines.keys(), print, word))
    for (const line of texts) running.lines.delete(line)
    for (const [index, zone] of RUNNING_ZONES.entries()) {
      for (const line of found[index].flatMap((passage) => passage.lines)) running.lines.set(line, zone)
      const named = found[index].flatMap(({ tokens }): Passage[] =>
        tokens.length > 0 ? [{ kind: 'paragraph', numbering: 0, tokens }] : [],
      )
      const others = running[zone].filter(({ tokens: [{ chars }] }) => !texts.has(chars[0].line))
      const [namedOn, othersOn] = [named, others].map((texts) => groupBy(texts, pageOf))
      running[zone] = pages.flatMap((_, page) => arrangeTexts(namedOn[page], othersOn[page]))
    }
    return running
  }
  return readAgain(pages, findRunning, stateTables(word))
}
