import type { LayoutLine, PageLayout } from '@platform/pdf-engine/layout/PageLayout'
import type { Passage } from '../Passage'
import { type PlacedLine, textOf } from '../Token'
import { lineText, tokenizeLines } from './tokenizeLines'

/** The part of a page's height, at its top and at its bottom, in which headers and footers stand. */
const MARGIN = 0.09

type Zone = 'page_header' | 'page_footer'

function zoneOf({ box }: LayoutLine, { height }: PageLayout): Zone | undefined {
  if (box[3] < height * MARGIN) return 'page_header'
  if (box[1] > height * (1 - MARGIN)) return 'page_footer'
}

const numbersOf = ({ line }: PlacedLine) => (lineText(line).match(/\d+/g) ?? []).map(Number)

/**
 * Of lines that are alike but for their numbers, which of these count the pages. Nothing when a number does
 * something else, as a subtotal at the foot of each page would: such lines are content.
 */
function pageCounters(lines: PlacedLine[]): Set<number> | undefined {
  const numbers = lines.map(numbersOf)
  const counters = new Set<number>()
  for (const [slot, first] of numbers[0].entries()) {
    if (numbers.every((own) => own[slot] === first)) continue
    if (numbers.some((own, index) => own[slot] - first !== lines[index].page - lines[0].page)) return undefined
    counters.add(slot)
  }
  return counters
}

/** Page numbers may start anew, in an annex for instance: the stretches in which they go on. */
function stretchesOf(lines: PlacedLine[]): PlacedLine[][] {
  const stretches: PlacedLine[][] = [[]]
  for (const [index, line] of lines.entries()) {
    if (index > 0 && !pageCounters([lines[index - 1], line])) stretches.push([])
    stretches.at(-1)?.push(line)
  }
  return stretches
}

const countPages = (lines: PlacedLine[]) => new Set(lines.map(({ page }) => page)).size

function withoutCounters(first: PlacedLine, counters: Set<number>): Passage {
  let slot = 0
  const tokens = tokenizeLines([first]).filter(({ text }) => {
    const slots = (text.match(/\d+/g) ?? []).map(() => slot++)
    return !slots.some((own) => counters.has(own))
  })
  return { kind: 'paragraph', numbering: 0, tokens }
}

/** Headers and footers: the lines in the margins that come back page after page. Each text is given once. */
export function findRunningTexts(pages: readonly PageLayout[]) {
  const groups = new Map<string, { zone: Zone; lines: PlacedLine[] }>()
  pages.forEach((layout, page) => {
    for (const line of layout.blocks.flatMap(({ lines }) => lines)) {
      const zone = zoneOf(line, layout)
      if (!zone) continue
      const key = zone + lineText(line).replace(/\d+/g, '0')
      const group = groups.get(key) ?? { zone, lines: [] }
      groups.set(key, group)
      group.lines.push({ page, line })
    }
  })

  const passages: Record<Zone, Passage[]> = { page_header: [], page_footer: [] }
  const runningLines = new Map<LayoutLine, Zone>()
  for (const { zone, lines } of groups.values()) {
    if (countPages(lines) < pages.length / 3) continue
    for (const stretch of stretchesOf(lines)) {
      const counters = countPages(stretch) >= 2 && pageCounters(stretch)
      if (!counters) continue
      for (const { line } of stretch) runningLines.set(line, zone)
      const passage = withoutCounters(stretch[0], counters)
      const isNew = passages[zone].every(({ tokens }) => textOf(tokens) !== textOf(passage.tokens))
      if (isNew && passage.tokens.length > 0) passages[zone].push(passage)
    }
  }
  return { passages, runningLines }
}
