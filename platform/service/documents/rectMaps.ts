import { toPageFrame, toReadingFrame } from '@platform/pdf-engine/layout/boxes'
import type { PageRectMap, Rect } from '@/session/protocol/DiffRecord'
import { type Span, spanTokens } from './Span'
import type { PageBox, PlacedChar, Token } from './Token'

/** Makes a rectangle reach around another, too. */
function extend(rect: Rect, other: Rect) {
  rect[0] = Math.min(rect[0], other[0])
  rect[1] = Math.min(rect[1], other[1])
  rect[2] = Math.max(rect[2], other[2])
  rect[3] = Math.max(rect[3], other[3])
}

export function union(a: Rect, b: Rect): Rect {
  const around: Rect = [...a]
  extend(around, b)
  return around
}

const round = (value: number) => Math.round(value * 100) / 100

export function toMap(places: readonly PageBox[]): PageRectMap {
  const map: PageRectMap = {}
  for (const { page, box } of places) {
    const key = `page${page}`
    const rect: Rect = [round(box[0]), round(box[1]), round(box[2]), round(box[3])]
    if (map[key]) map[key].push(rect)
    else map[key] = [rect]
  }
  return map
}

/** One rectangle for each run of characters that `belong` together. */
function gather(tokens: readonly Token[], belong: (run: PlacedChar, char: PlacedChar) => boolean): PlacedChar[] {
  const runs: PlacedChar[] = []
  for (const { chars } of tokens) {
    for (const char of chars) {
      const run = runs.at(-1)
      if (run && belong(run, char)) extend(run.box, char.box)
      else runs.push({ ...char, box: [...char.box] })
    }
  }
  return runs
}

/** Characters above the ones before them, and clear of them, stand in the next column. */
export function inOneColumn(run: PlacedChar, char: PlacedChar): boolean {
  if (run.page !== char.page) return false
  const { direction } = char.line
  const [before, next] = [toReadingFrame(run.box, direction), toReadingFrame(char.box, direction)]
  return next[3] >= before[1] || next[0] <= before[2]
}

/** The rectangle around the tokens, one for each page or column that they reach. */
export const outlineMap = (tokens: readonly Token[]) => toMap(gather(tokens, inOneColumn))

/** A rectangle without width, on the edge where a character begins or ends in its direction of writing. */
function caret(char: PlacedChar, atEnd: boolean) {
  const edge = (char.line.direction + (atEnd ? 2 : 0)) % 4
  const box: Rect = [...char.box]
  box[(edge + 2) % 4] = box[edge]
  return { page: char.page, box }
}

/** The spans' characters line by line. An empty span gives the place where the other side's text would stand. */
export function boxMap(spans: readonly Span[]): PageRectMap {
  const places = spans.flatMap((span): PageBox[] => {
    if (span.to > span.from) return gather(spanTokens(span), (run, char) => run.line === char.line)
    const before = span.within[span.from - 1]?.chars.at(-1)
    const beside = before ?? span.within[span.from]?.chars[0]
    return beside ? [caret(beside, beside === before)] : []
  })
  return toMap(places)
}

/** A line below or above a passage, as it is read: where one that only the other document has would stand. */
export function gapMap(tokens: readonly Token[], where: 'below' | 'above'): PageRectMap {
  const outline = gather(tokens, inOneColumn).at(where === 'below' ? -1 : 0)
  if (!outline) return {}
  const { direction } = outline.line
  const [left, top, right, bottom] = toReadingFrame(outline.box, direction)
  const y = where === 'below' ? bottom + 3 : top - 3
  return toMap([{ page: outline.page, box: toPageFrame([left, y, right, y], direction) }])
}
