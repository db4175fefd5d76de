import { areaOf, centerX, centerY, heightOf, toReadingFrame } from '@platform/pdf-engine/layout/boxes'
import { DESCENT } from '@platform/pdf-engine/layout/measureGlyph'
import type {
  Box,
  Direction,
  LayoutBlock,
  LayoutChar,
  LayoutLine,
  LayoutPicture,
} from '@platform/pdf-engine/layout/PageLayout'
import { type Placed, place, splitBefore } from '@platform/pdf-engine/layout/whiteSpace'
import { minBy, sortBy, sortedIndexBy } from 'lodash-es'
import type { PlacedLine } from '../Token'

/** A picture that is read as part of a line. */
export interface InlinePicture {
  picture: LayoutPicture
  /** The index of the line's character behind it. */
  before: number
}

export interface IllustratedLine extends PlacedLine {
  pictures?: InlinePicture[]
}

/** In points. */
const LINE_HEIGHT = 24
// In em.
const TALLEST = 2
const MAX_GAP = 1
/** What is set in a line stands on its baseline, but for rounding. */
const ON_BASELINE = 0.1
/** Something that stands in the middle beside two lines may lie between them. */
const LINE_GAP = 0.5
const LATIN = /[\p{Script=Latin}\d]/u

/** Whether nearly all of a box lies on another. */
export function liesOn(box: Box, other: Box): boolean {
  const [width, height] = [0, 1].map(
    (axis) => Math.min(box[axis + 2], other[axis + 2]) - Math.max(box[axis], other[axis]),
  )
  return width > 0 && height > 0 && width * height > 0.7 * areaOf(box)
}

/** Sorts pictures into the order in which they are read. Small ones that stand close together are a line: a rating, outlined words. */
export function sortIntoLines(pictures: readonly LayoutPicture[], direction: Direction): LayoutPicture[][] {
  const downwards = pictures
    .map((picture) => ({ picture, box: toReadingFrame(picture.box, direction) }))
    .sort((a, b) => centerY(a.box) - centerY(b.box))
  const rows = splitBefore(downwards, ({ box }, [first]) => centerY(box) > first.box[3])
  return rows
    .flatMap((row) =>
      splitBefore(
        row.sort((a, b) => a.box[0] - b.box[0]),
        ({ box }, line) => heightOf(box) > LINE_HEIGHT || box[0] - line[line.length - 1].box[2] > LINE_HEIGHT / 2,
      ),
    )
    .map((line) => line.map(({ picture }) => picture))
}

/** What pictures are placed by, in the reading frame of a page's text. */
interface Sheet {
  blocks: { box: Box; lines: Placed[] }[]
  /** They part the cells of a table. */
  rules: Box[]
}

/**
 * Finds the lines that pictures and drawings belong to: an icon between the words, a tick beside its label, a cross over
 * a paragraph.
 */
export function placePictures(
  pictures: readonly LayoutPicture[],
  blocks: readonly LayoutBlock[],
  rules: readonly Box[],
  direction: Direction,
): Map<LayoutLine, InlinePicture[]> {
  const placed = new Map<LayoutLine, InlinePicture[]>()
  if (pictures.length === 0) return placed
  const sheet: Sheet = {
    blocks: blocks
      .filter(({ lines: [first] }) => first.direction === direction && !first.isSlanted)
      .map(({ box, lines }) => ({ box: toReadingFrame(box, direction), lines: lines.map(place) })),
    rules: rules.map((rule) => toReadingFrame(rule, direction)),
  }
  const boxes = pictures.map((picture) => ({ picture, box: toReadingFrame(picture.box, direction) }))
  for (const { picture, box } of sortBy(boxes, 'box.0')) {
    const line = findLine(picture, box, sheet)?.line
    if (!line) continue
    const { chars } = line
    const behind = chars.findIndex(
      (char, index) => centerX(toReadingFrame(char.box, direction)) > box[2] && !isInWord(chars, index),
    )
    const own = placed.get(line) ?? []
    own.push({ picture, before: behind < 0 ? chars.length : behind })
    placed.set(line, own)
  }
  return placed
}

/** What strikes a word out may end in its middle. */
const isInWord = (chars: readonly LayoutChar[], index: number) =>
  index > 0 && LATIN.test(chars[index - 1].text) && LATIN.test(chars[index].text)

export const isBeside = (box: Box, other: Box, em: number, reach = 0) =>
  heightOf(box) <= TALLEST * em && centerY(box) > other[1] - reach && centerY(box) < other[3] + reach

const gapBetween = (box: Box, other: Box) => Math.max(box[0] - other[2], other[0] - box[2], 0)

function isParted(box: Box, other: Box, rules: readonly Box[]): boolean {
  const [from, to] = box[0] < other[0] ? [box[2], other[0]] : [other[2], box[0]]
  // a line no longer than the picture is its own
  return rules.some((rule) => rule[0] >= from && rule[2] <= to && rule[1] < box[1] - 1 && rule[3] > box[3] + 1)
}

/** The lines whose words a picture may stand between. */
export const findClose = (box: Box, lines: readonly Placed[], rules: readonly Box[]) =>
  lines.filter(
    ({ box: other, line: { fontSize } }) =>
      isBeside(box, other, fontSize) && gapBetween(box, other) < MAX_GAP * fontSize && !isParted(box, other, rules),
  )

/** Whether a picture stands as the characters of a line do: on its baseline, however high it is. */
const standsOn = (box: Box, { box: other, line: { fontSize } }: Placed) =>
  Math.abs(other[3] - DESCENT * fontSize - box[3]) < ON_BASELINE * fontSize &&
  (other[2] < box[0] + 1 || other[0] > box[2] - 1)

/** The line that a picture is set in as a character: it was written right behind some of its text, or right before. */
function findOwnLine({ turn }: LayoutPicture, box: Box, lines: readonly Placed[], rules: readonly Box[]) {
  const level = lines.filter((own) => standsOn(box, own) && !isParted(own.box, box, rules))
  if (level.length === 0) return undefined
  const written = sortBy(
    lines.flatMap((own) => own.line.chars.map((char) => ({ own, turn: char.turn }))),
    'turn',
  )
  const next = sortedIndexBy(written, { own: level[0], turn }, 'turn')
  return [written[next - 1], written[next]].find((text) => text && level.includes(text.own))?.own
}

function findLine(picture: LayoutPicture, box: Box, { blocks, rules }: Sheet): Placed | undefined {
  const lines = blocks.flatMap((block) => block.lines)
  const close = findClose(box, lines, rules)
  if (close.length > 0)
    return minBy(close, ({ box: other }) => gapBetween(box, other) + Math.abs(centerY(other) - centerY(box)))
  const own = findOwnLine(picture, box, lines, rules)
  if (own) return own

  const beside = blocks.filter(({ box: other, lines: [{ line }] }) => {
    return isBeside(box, other, line.fontSize, LINE_GAP * line.fontSize) && !isParted(box, other, rules)
  })
  const block =
    minBy(beside, ({ box: other }) => gapBetween(box, other)) ?? blocks.find((other) => liesOn(box, other.box))
  return block && box[2] < block.box[0] ? block.lines[0] : block?.lines.at(-1)
}
