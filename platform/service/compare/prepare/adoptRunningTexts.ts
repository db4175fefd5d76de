import { centerY } from '@platform/pdf-engine/layout/boxes'
import type { LayoutLine, LayoutPicture, PageLayout } from '@platform/pdf-engine/layout/PageLayout'
import { usualDirection } from '@platform/pdf-engine/layout/usualDirection'
import { difference, groupBy, sortBy, uniqBy } from 'lodash-es'
import { tokensOf } from '../../documents/Passage'
import { type EdgeBand, findEdgeBands } from '../../documents/pdf/findEdgeBands'
import { depthOf, SAME_PLACE } from '../../documents/pdf/findHeaders'
import type { RunningTexts } from '../../documents/pdf/findRunningTexts'
import { type RunningLine, shapeOf, withoutPageNumbers } from '../../documents/pdf/pageNumbers'
import { readAgain } from '../../documents/pdf/readPassages'
import { pictureTokens, plainLineText, tokenizeLines } from '../../documents/pdf/tokenizeLines'
import { type ReadDocument, RUNNING_ZONES, type RunningZone } from '../../documents/ReadDocument'
import { isPicture, type PlacedLine } from '../../documents/Token'

/** Of a page's height: so near its edge stands hardly anything but headers and footers. */
const IN_MARGIN = 0.1

const linesOf = ({ blocks }: PageLayout) => blocks.flatMap(({ lines }) => lines)
const edgeOf = ({ pages: [page] }: ReadDocument, zone: RunningZone) =>
  findEdgeBands(page, zone, usualDirection(linesOf(page)))

/**
 * The header or footer of a single page, where the other document's recurs: the outermost lines that have its texts, or
 * stand in the place of one that is missing here.
 */
function findKnown(document: ReadDocument, other: ReadDocument, zone: RunningZone): RunningLine[] {
  const [page] = document.pages
  const lines = linesOf(page)
  const placed = other.pages.flatMap((layout, at) => linesOf(layout).map((line): PlacedLine => ({ page: at, line })))
  const known = placed.filter(({ line }) => other.runningLines?.get(line) === zone && !line.isSlanted)
  const text = placed.flatMap(({ line }) => (other.runningLines?.has(line) ? [] : line))
  const alike = groupBy(known, shapeOf)
  const shapes = new Set(lines.map((line) => shapeOf({ page: 0, line })))
  const missingAt = known
    .filter((own) => !shapes.has(shapeOf(own)))
    .map((own) => depthOf(own.line, zone, other.pages[own.page]))

  const found: RunningLine[] = []
  for (const line of edgeOf(document, zone).flatMap((band) => band.lines)) {
    const same = alike[shapeOf({ page: 0, line })]
    const isInPlace = missingAt.some((depth) => Math.abs(depth - depthOf(line, zone, page)) <= SAME_PLACE)
    if (!same && !isInPlace) break
    // with the further pages of the other document behind it, the page's own number can be told
    const counting = uniqBy(same, (each) => plainLineText(each.line)).slice(1)
    const own = { page: 0, line }
    const tokens = counting.length > 0 ? withoutPageNumbers([own, ...counting], 1)[0].tokens : tokenizeLines([own])
    const content = plainLineText(line)
    const countIn = (all: LayoutLine[]) => all.filter((each) => plainLineText(each) === content).length
    const rest = difference(
      lines,
      found.map((each) => each.line),
    )
    // the title below a header often repeats it, and is text in both; a number alone may be an amount
    const isText = /\p{L}/u.test(content)
      ? countIn(rest) <= countIn(text)
      : tokens.some((token) => /\d/.test(token.text))
    if (isText) break
    found.push({ ...own, tokens })
  }
  return found
}

/** At which side of a page's text a line stands. What stands in a table's column may be at none. */
function sideOf({ box }: LayoutLine, page: PageLayout): string | undefined {
  const margin = Math.min(...linesOf(page).map((line) => line.box[0]))
  const [before, behind] = [box[0] - margin, page.width - margin - box[2]]
  if (before <= SAME_PLACE) return 'left'
  if (Math.abs(behind) <= SAME_PLACE) return 'right'
  return Math.abs(before - behind) <= SAME_PLACE ? 'middle' : undefined
}

/** What a band in a page's margin says, and at which sides. Undefined for what may be text. */
function readMargin({ lines }: EdgeBand, zone: RunningZone, { pages: [page], body }: ReadDocument): string | undefined {
  const isTitle = (line: LayoutLine) =>
    body.some(({ kind, tokens }) => kind === 'title' && tokens[0].chars[0].line === line)
  const sides = lines.map((line) => sideOf(line, page))
  const isApart = lines.every((line) => depthOf(line, zone, page) < IN_MARGIN * page.height && !isTitle(line))
  if (!isApart || sides.includes(undefined)) return undefined
  return lines.map((line, index) => `${sides[index]}: ${plainLineText(line).trim()}`).join('\n')
}

/** The header or footer of a single page, where the other document has one page too: what both have in their margins. */
function findShared(document: ReadDocument, other: ReadDocument, zone: RunningZone): RunningLine[] {
  const [own, others] = [document, other].map((each) =>
    edgeOf(each, zone).map((band) => ({ ...band, text: readMargin(band, zone, each) })),
  )
  const differs = own.findIndex(({ text }, index) => text === undefined || text !== others[index]?.text)
  const same = own.slice(0, differs < 0 ? own.length : differs)
  const last = same.findLastIndex(({ isLast }, index) => isLast && others[index].isLast)
  return same
    .slice(0, last + 1)
    .flatMap(({ lines }) => lines.map((line) => ({ page: 0, line, tokens: tokenizeLines([{ page: 0, line }]) })))
}

/** The logo or seal that recurs in the other document: where that has it, and once more than in the text there. */
function findKnownPictures(document: ReadDocument, other: ReadDocument, zone: RunningZone): LayoutPicture[] {
  const [{ pictures, height }] = document.pages
  const text = tokensOf(other.body)
  return uniqBy(tokensOf(other[zone]).filter(isPicture), 'hash').flatMap(({ hash, chars: [{ box }] }) => {
    const distanceTo = (picture: LayoutPicture) => Math.abs(centerY(picture.box) - centerY(box))
    const [nearest, ...others] = sortBy(
      pictures.filter((picture) => picture.hash === hash),
      distanceTo,
    )
    const isOneMore = others.length >= text.filter((token) => token.hash === hash).length
    return nearest && isOneMore && distanceTo(nearest) < IN_MARGIN * height ? [nearest] : []
  })
}

/**
 * Reads a PDF with a single page, on which nothing recurs, without the header and footer that another one tells. Left in
 * the text, they would pass for the last row of a table or the end of a footnote.
 */
export function adoptRunningTexts(document: ReadDocument, other: ReadDocument): ReadDocument {
  if (document.pages.length !== 1 || other.pages.length === 0) return document
  const find = other.pages.length > 1 ? findKnown : findShared
  const running: RunningTexts = { page_header: [], page_footer: [], lines: new Map(), pictures: new Set() }
  for (const zone of RUNNING_ZONES) {
    for (const { line, tokens } of find(document, other, zone)) {
      running.lines.set(line, zone)
      if (tokens.length > 0) running[zone].push({ kind: 'paragraph', numbering: 0, tokens })
    }
    for (const picture of findKnownPictures(document, other, zone)) {
      running.pictures.add(picture)
      running[zone].push({ kind: 'paragraph', numbering: 0, tokens: pictureTokens(0, [picture]) })
    }
  }
  return running.lines.size + running.pictures.size > 0 ? readAgain(document.pages, () => running) : document
}
