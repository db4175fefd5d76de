import { heightOf } from '@platform/pdf-engine/layout/boxes'
import type { LayoutLine, PageLayout } from '@platform/pdf-engine/layout/PageLayout'
import { compact, differenceWith, isEqual, maxBy, partition, sortBy, sumBy, uniqBy } from 'lodash-es'
import { DEEPEST } from '../../documents/pdf/findEdgeBands'
import type { RunningZone } from '../../documents/ReadDocument'
import { textOf } from '../../documents/Token'
import type { NamedText, WordSection } from '../../documents/WordSection'
import { type FoundPassage, findNamedText, hasWords } from './findNamedText'
import { wordingOfLine } from './wordingOf'

/**
 * The headers or the footers that may stand on the first page, and on any other. Where the further sections begin only the
 * print tells, and it may show a wrong one; but a number alone is the page's only where the page has to have one.
 */
function textsByPage(sections: readonly WordSection[], zone: RunningZone): [NamedText[], NamedText[]] {
  const texts = sections.map((section) => section[zone])
  const all = uniqBy(compact(texts.flatMap(({ first, odd, even }) => [first, odd, even])), (text) =>
    JSON.stringify(text),
  )
  const [{ first, odd, even }] = texts
  const opening = first ? [first] : [odd, even]
  const others = differenceWith(all, opening, isEqual)
  return [[...opening, ...others.map((text) => text.filter(({ paragraphs }) => paragraphs.some(hasWords)))], all]
}

/**
 * How much of a page's edge a header explains: its length, without what else stands as far out. A word of another header may
 * stand in the text. `nearEdge` are lines from the outermost in.
 */
function weigh(found: readonly FoundPassage[], nearEdge: readonly LayoutLine[]): number {
  const own = new Set(found.flatMap(({ lines }) => lines))
  const outermost = nearEdge.slice(0, nearEdge.findLastIndex((line) => own.has(line)) + 1)
  return sumBy(outermost, (line) => (own.has(line) ? 1 : -1) * wordingOfLine(line).length)
}

/** Whether each passage of a header that says something was found. */
function saysAll(text: NamedText, found: readonly FoundPassage[]): boolean {
  const { length } = text.filter(({ paragraphs }) => paragraphs.some(hasWords))
  return length > 0 && found.length >= length
}

/** What the pages show of the headers or the footers that the sections name. `titles` are the texts that these may repeat. */
export function findOnPages(
  pages: readonly PageLayout[],
  zone: RunningZone,
  sections: readonly WordSection[],
  titles: ReadonlySet<string>,
): FoundPassage[] {
  const [onFirst, onOthers] = textsByPage(sections, zone)
  const start = Math.max(1, ...sections.map(({ counting: { from = 1 } }) => from))
  /** Before a section that begins on a right-hand page, a blank page may be counted but not printed. */
  const blankPages = sections.length - 1
  const highestCount = pages.length + blankPages

  return pages.flatMap((layout, page) => {
    const all = layout.blocks.flatMap(({ lines }) => lines)
    const [slanted, others] = partition(all, 'isSlanted')
    const upright = others.filter(({ direction }) => direction === 0)
    const depthOf = ({ box }: LayoutLine) => (zone === 'page_header' ? box[3] : layout.height - box[1])
    const nearEdge = sortBy(
      upright.filter((line) => depthOf(line) < DEEPEST * layout.height),
      depthOf,
    )
    // a header may draw a watermark across the page
    const lines = [...nearEdge, ...(zone === 'page_header' ? slanted : [])]
    // where the print has got further pages, the numbers may be lower
    const highest = { PAGE: page + start + blankPages, NUMPAGES: highestCount, SECTIONPAGES: highestCount }
    const values = { ...highest, STYLEREF: titles }
    const texts = page === 0 ? onFirst : onOthers
    const candidates = texts.map((text) => findNamedText(text, page, lines, values))
    // a title page may say in its text what the headers behind it say
    const isOpening = page === 0 && saysAll(texts[0], candidates[0])
    const present = candidates.filter(({ length }) => length > 0)
    const found = isOpening ? candidates[0] : maxBy(present, (passages) => weigh(passages, nearEdge))

    const own = new Set(found?.flatMap((passage) => passage.lines))
    // a number alone may be an amount, unless nothing else stands beside it or further out
    const isApart = ({ lines: [line] }: FoundPassage) =>
      upright.every((other) => own.has(other) || depthOf(other) - heightOf(other.box) / 2 > depthOf(line))
    return found?.filter((passage) => /\p{L}/u.test(textOf(passage.tokens)) || isApart(passage)) ?? []
  })
}
