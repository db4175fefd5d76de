import { blocksOf } from '@platform/pdf-engine/layout/arrangeLines'
import { boxAround, heightOf, toReadingFrame } from '@platform/pdf-engine/layout/boxes'
import type {
  Box,
  Direction,
  LayoutFlow,
  LayoutLine,
  LayoutPicture,
  LayoutRegion,
  PageLayout,
} from '@platform/pdf-engine/layout/PageLayout'
import { usualDirection } from '@platform/pdf-engine/layout/usualDirection'
import { difference } from 'lodash-es'
import type { Cell } from '../Passage'
import type { PageBox, Token } from '../Token'
import { arrangeWithPictures } from './arrangeWithPictures'
import type { StatedTables } from './countRepeatedRows'
import type { RunningTexts } from './findRunningTexts'
import { type IllustratedLine, type InlinePicture, liesOn, placePictures, sortIntoLines } from './placePictures'
import { pictureTokens } from './tokenizeLines'

export interface TextPiece extends PageBox {
  kind: 'text'
  lines: IllustratedLine[]
  /** The column that it stands in. */
  column: Box
}

export interface CellPiece extends Pick<Cell, 'frame'> {
  lines: IllustratedLine[]
  pictures: Token[]
}

export interface TablePiece extends PageBox {
  kind: 'table'
  isRuled: boolean
  isGrid?: boolean
  rows: CellPiece[][]
}

export interface PicturePiece extends PageBox {
  kind: 'picture'
  pictures: readonly LayoutPicture[]
  tokens: Token[]
}

/** The part of a paragraph or a table that stands in one column of one page, or a line of pictures. */
export type Piece = TextPiece | TablePiece | PicturePiece

/** Whether one begins further down. A drawing and what stands in it begin together, but for the width of a line. */
const beginsBelow = (box: Box, other: Box) => box[1] - other[1] > Math.min(heightOf(box), heightOf(other)) / 10

/** In lines: a shorter flow beside another is a caption or a label, not a column of the page. */
const SHORTEST_COLUMN = 10

/** Where the second column of a page begins, and any further one. */
function columnStartsOf(regions: readonly LayoutRegion[]): number[] {
  const columns = regions
    .filter((region) => 'blocks' in region && region.blocks.flatMap(({ lines }) => lines).length >= SHORTEST_COLUMN)
    .map(({ box }) => box)
  return columns
    .filter((box) => columns.some((left) => left[2] < box[0] && left[1] < box[3] && left[3] > box[1]))
    .map(([x]) => x)
}

/** A document's body in reading order. It is laid out without the running texts, which would bridge its columns. */
export function piecesOf(pages: readonly PageLayout[], running: RunningTexts, stated?: StatedTables): Piece[] {
  let columnStarts: number[] = []
  return pages.flatMap(({ blocks, rules, pictures }, page) => {
    const body = blocks.flatMap(({ lines }) => lines).filter((line) => !running.lines.has(line))
    const own = pictures.filter((picture) => !running.pictures.has(picture))
    const direction = usualDirection(body)
    const { regions, inCells } = arrangeWithPictures(body, own, rules, direction, columnStarts, stated?.findCell)
    columnStarts = columnStartsOf(regions)
    const others = difference(own, [...inCells.values()].flat())
    const inLines = placePictures(others, blocksOf(regions), rules, direction)
    const placed = [...inLines.values()].flat().map(({ picture }) => picture)
    return piecesOfPage(page, direction, regions, inLines, inCells, new Set(difference(others, placed)))
  })
}

function piecesOfPage(
  page: number,
  direction: Direction,
  regions: LayoutRegion[],
  inLines: ReadonlyMap<LayoutLine, InlinePicture[]>,
  inCells: ReadonlyMap<LayoutFlow, LayoutPicture[]>,
  pictures: Set<LayoutPicture>,
): Piece[] {
  const toPlaced = (line: LayoutLine): IllustratedLine => ({ page, line, pictures: inLines.get(line) })
  const tokensOf = (line: readonly LayoutPicture[]) => pictureTokens(page, line)

  function toCell(flow: LayoutFlow | undefined): CellPiece {
    if (!flow) return { lines: [], pictures: [] }
    const inside = [...pictures].filter(({ box }) => liesOn(box, flow.box))
    for (const picture of inside) pictures.delete(picture)
    const own = [...(inCells.get(flow) ?? []), ...inside]
    const lines = flow.blocks.flatMap((block) => block.lines.map(toPlaced))
    return { lines, pictures: sortIntoLines(own, direction).flatMap(tokensOf), frame: { page, box: flow.box } }
  }

  function toPieces(region: LayoutRegion): Piece[] {
    if ('blocks' in region) {
      return region.blocks.map(({ box, lines }) => ({
        kind: 'text',
        page,
        box,
        lines: lines.map(toPlaced),
        column: region.box,
      }))
    }
    const rows = region.rows.map((row) => row.map((flow) => toCell(flow)))
    return [{ kind: 'table', page, box: region.box, isRuled: region.isRuled, isGrid: region.isGrid, rows }]
  }

  const pieces = regions.flatMap(toPieces)
  for (const line of sortIntoLines([...pictures], direction)) {
    const box = boxAround(line)
    const own = toReadingFrame(box, direction)
    const others = pieces.map((piece) => toReadingFrame(piece.box, direction))
    const above = others.findLastIndex((other) => beginsBelow(own, other) && own[0] < other[2] && other[0] < own[2])
    const isOnLeft = (other: Box, index: number) => pieces[index].kind === 'picture' && other[2] <= own[0]
    const next = others.findIndex(
      (other, index) =>
        index > above && !beginsBelow(own, other) && (!isOnLeft(other, index) || beginsBelow(other, own)),
    )
    pieces.splice(next < 0 ? pieces.length : next, 0, {
      kind: 'picture',
      page,
      box,
      pictures: line,
      tokens: tokensOf(line),
    })
  }
  return pieces
}
