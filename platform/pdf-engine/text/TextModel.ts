import { boxBetween, centerY, holdsCenter, holdsPoint, toPageFrame, toReadingFrame } from '../layout/boxes'
import type { Box, LayoutBlock, LayoutChar, LayoutLine } from '../layout/PageLayout'
import { isRightToLeft, isUnspaced } from '../layout/scripts'
import { sentenceEnds } from './sentences'
import { isWordLetter, type WordDictionary } from './WordDictionary'

export type IndexPair = [number, number]

const NOT_FOUND: IndexPair = [-1, -1]

/**
 * A page's text as one list of entries, which selections count in. After each line comes a break entry: its text is
 * "\n" at the end of a block and empty inside one.
 */
export class TextModel {
  readonly entries: LayoutChar[] = []
  readonly #lines: { start: number; end: number; line: LayoutLine }[] = []
  readonly #blockEnds: number[] = []

  constructor(blocks: readonly LayoutBlock[]) {
    for (const { lines } of blocks) {
      for (const [index, line] of lines.entries()) this.#addLine(line, lines[index + 1])
      this.#blockEnds.push(this.entries.length)
    }
  }

  slice(index: number, count: number): LayoutChar[] {
    return this.entries.slice(Math.max(index, 0), Math.max(index + count, 0))
  }

  text(index: number, count: number, withNewline: boolean): string {
    return this.slice(index, count)
      .map(({ text }) => text || (withNewline ? '\n' : ''))
      .join('')
  }

  /** The place nearest a point: [i, i] on or before the nearest entry, [i, i + 1] behind it. */
  nearPoint(x: number, y: number, xTolerance: number, yTolerance: number): IndexPair {
    const hit = this.entries.findIndex(({ box }) => holdsPoint(box, x, y))
    if (hit >= 0) return [hit, hit]

    // The line at the point's height comes first, however near the lines above and below it.
    const distances = ([x1, y1, x2, y2]: Box) => [Math.max(x1 - x, x - x2, 0), Math.max(y1 - y, y - y2, 0)]
    let nearest = { index: -1, across: Infinity, along: Infinity }
    for (const { start, end, line } of this.#lines) {
      const [alongAxis, acrossAxis] = line.direction % 2 ? [1, 0] : [0, 1]
      const across = distances(line.box)[acrossAxis]
      for (let index = start; index < end; index++) {
        const gap = distances(this.entries[index].box)
        if (gap[0] > xTolerance || gap[1] > yTolerance) continue
        const along = gap[alongAxis]
        if (across < nearest.across || (across === nearest.across && along < nearest.along))
          nearest = { index, across, along }
      }
    }
    const { index } = nearest
    if (index < 0) return NOT_FOUND
    const { box, direction } = this.entries[index]
    const isBehind = toReadingFrame([x, y, x, y], direction)[0] > toReadingFrame(box, direction)[2]
    return [index, isBehind && index < this.entries.length - 1 ? index + 1 : index]
  }

  /** The first and the last character whose centre is inside a rectangle. */
  rectRange(...corners: Box): IndexPair {
    const rect = boxBetween(...corners)
    const isInside = ({ box, text }: LayoutChar) => text !== '' && text !== '\n' && holdsCenter(rect, box)
    return [this.entries.findIndex(isInside), this.entries.findLastIndex(isInside)]
  }

  /** Where a caret stops on its way up (-1) or down (1), nearest line first. Cells side by side are one stop. */
  neighbors(start: number, direction: number): number[] {
    const origin = this.entries[start]
    if (!origin) return []
    const frameBox = ({ box }: { box: Box }) => toReadingFrame(box, origin.direction)
    const offset = (index: number) => Math.abs(frameBox(this.entries[index])[0] - frameBox(origin)[0])
    const isLevel = (a: { box: Box }, b: { box: Box }) => {
      const y = centerY(frameBox(a))
      return y > frameBox(b)[1] && y < frameBox(b)[3]
    }
    const lines =
      direction < 0
        ? this.#lines.filter(({ end }) => end <= start).reverse()
        : this.#lines.filter((line) => line.start > start)

    const stops = [start]
    for (const { start: first, end, line } of lines) {
      let best = first
      for (let index = first + 1; index < end; index++) if (offset(index) < offset(best)) best = index
      const latest = stops[stops.length - 1]
      if (!isLevel(line, this.entries[latest])) stops.push(best)
      else if (offset(best) < offset(latest)) stops[stops.length - 1] = best
    }
    return stops.slice(1)
  }

  blockRange(index: number): IndexPair {
    if (!this.entries[index]) return NOT_FOUND
    const block = this.#blockEnds.findIndex((end) => end > index)
    return [this.#blockEnds[block - 1] ?? 0, this.#blockEnds[block]]
  }

  sentenceRange(index: number): IndexPair {
    if (!this.entries[index]) return NOT_FOUND
    const [start, end] = this.blockRange(index)
    const ends = sentenceEnds(this.entries.slice(start, end).map(({ text }) => text)).map((at) => start + at)
    const sentence = ends.findIndex((at) => at > index)
    return [ends[sentence - 1] ?? start, ends[sentence]]
  }

  /** The word at an entry, for which it looks `reach` characters to either side. It may go on in the next line. */
  wordRange(index: number, dictionary: WordDictionary, reach: number): IndexPair {
    if (!this.entries[index]) return NOT_FOUND
    if (!this.entries[index].text) return [index, index + 1]
    const [blockStart, blockEnd] = this.blockRange(index)
    let [from, to] = [Math.max(index - reach, blockStart), Math.min(index + reach + 1, blockEnd)]
    while (from > blockStart && isWordLetter(this.entries[from - 1].text)) from--
    while (to < blockEnd && isWordLetter(this.entries[to].text)) to++

    const positions = Array.from({ length: to - from }, (_, at) => from + at).filter((at) => this.entries[at].text)
    const ends = dictionary.wordEnds(positions.map((at) => this.entries[at].text))
    const word = ends.findIndex((end) => positions[end - 1] >= index)
    return [positions[ends[word - 1] ?? 0], positions[ends[word] - 1] + 1]
  }

  #addLine(line: LayoutLine, next: LayoutLine | undefined) {
    const start = this.entries.length
    for (const char of line.chars) this.entries.push(char)
    const last = line.chars[line.chars.length - 1]
    const [left, , right] = toReadingFrame(line.box, last.direction)
    const [, top, , bottom] = toReadingFrame(last.box, last.direction)
    const isFromRight = readsFromRight(line)
    const addAfter = (text: string, from: number, to: number) => {
      const [x1, x2] = isFromRight ? [left - to, left - from] : [right + from, right + to]
      this.entries.push({ ...last, text, box: toPageFrame([x1, top, x2, bottom], last.direction), source: -1 })
    }
    // the space has no width, or a highlight would run on past the line's end
    if (next && wrapsAtSpace(last.text, next.chars[0].text)) addAfter(' ', 0, 0)
    addAfter(next ? '' : '\n', 1, 2)
    this.#lines.push({ start, end: this.entries.length, line })
  }
}

/** Whether a line is one of Arabic or Hebrew, which ends on the left. Its first letter tells. */
function readsFromRight({ chars }: LayoutLine): boolean {
  return isRightToLeft(chars.find(({ text }) => /\p{L}/u.test(text))?.text ?? '')
}

/** Whether the break between a line's last character and the next line's first stands for a space. */
export function wrapsAtSpace(last: string, first: string): boolean {
  return last !== '-' && ![last, first].some((char) => char === ' ' || isUnspaced(char))
}
