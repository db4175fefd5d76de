import { arrangeLines, toBlock } from '@platform/pdf-engine/layout/arrangeLines'
import { toPageFrame, toReadingFrame } from '@platform/pdf-engine/layout/boxes'
import { toLine } from '@platform/pdf-engine/layout/buildLines'
import type { FindCell } from '@platform/pdf-engine/layout/ColumnedText'
import type {
  Box,
  Direction,
  LayoutChar,
  LayoutFlow,
  LayoutLine,
  LayoutPicture,
  LayoutRegion,
} from '@platform/pdf-engine/layout/PageLayout'
import { place } from '@platform/pdf-engine/layout/whiteSpace'
import { findClose, isBeside } from './placePictures'

/** The pictures that stand by themselves behind the text of a row, each with a character that takes its place. */
function findStandIns(
  pictures: readonly LayoutPicture[],
  lines: readonly LayoutLine[],
  rules: readonly Box[],
  direction: Direction,
): Map<LayoutChar, LayoutPicture> {
  const placed = lines.filter((line) => line.direction === direction && !line.isSlanted).map(place)
  const turnedRules = rules.map((rule) => toReadingFrame(rule, direction))
  return new Map(
    pictures.flatMap((picture): [LayoutChar, LayoutPicture][] => {
      const box = toReadingFrame(picture.box, direction)
      const row = placed.find((other) => other.box[2] < box[0] && isBeside(box, other.box, other.line.fontSize))
      if (!row || findClose(box, placed, turnedRules).length > 0) return []
      // as high as the text beside it, so that it falls into the same row
      const inRow = toPageFrame([box[0], row.box[1], box[2], row.box[3]], direction)
      return [[{ text: '✓', box: inRow, fontSize: row.line.fontSize, direction, source: -1 }, picture]]
    }),
  )
}

/**
 * Lays out lines together with the pictures beside them: the ticks of a questionnaire may be all that shows its columns.
 * Tells which pictures stand in which cells of a table.
 */
export function arrangeWithPictures(
  lines: readonly LayoutLine[],
  pictures: readonly LayoutPicture[],
  rules: readonly Box[],
  direction: Direction,
  columnStarts: readonly number[],
  findCell?: FindCell,
): { regions: LayoutRegion[]; inCells: Map<LayoutFlow, LayoutPicture[]> } {
  const standIns = findStandIns(pictures, lines, rules, direction)
  const pictureOf = ({ chars: [char] }: LayoutLine) => standIns.get(char)
  const inCells = new Map<LayoutFlow, LayoutPicture[]>()

  function withoutStandIns(flow: LayoutFlow): LayoutFlow {
    const blocks = flow.blocks.map((block) => block.lines.filter((line) => !pictureOf(line)))
    return { ...flow, blocks: blocks.filter((own) => own.length > 0).map(toBlock) }
  }
  function toCell(flow: LayoutFlow): LayoutFlow {
    const cell = withoutStandIns(flow)
    inCells.set(
      cell,
      flow.blocks.flatMap((block) => block.lines.flatMap((line) => pictureOf(line) ?? [])),
    )
    return cell
  }

  const all = [...lines, ...[...standIns.keys()].map((char) => toLine([char]))]
  const regions = arrangeLines(all, rules, columnStarts, findCell).flatMap((region): LayoutRegion[] => {
    if ('rows' in region)
      return [{ ...region, rows: region.rows.map((row) => row.map((flow) => flow && toCell(flow))) }]
    const text = withoutStandIns(region)
    return text.blocks.length > 0 ? [text] : []
  })
  return { regions, inCells }
}
