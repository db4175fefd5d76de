import { arrangeLines } from '@platform/pdf-engine/layout/arrangeLines'
import { holdsCenter } from '@platform/pdf-engine/layout/boxes'
import type { Box, LayoutFlow, LayoutPicture, LayoutRegion, PageLayout } from '@platform/pdf-engine/layout/PageLayout'
import type { Cell } from '../Passage'
import type { PageBox, PlacedLine, Token } from '../Token'
import type { RunningTexts } from './findRunningTexts'
import { pictureToken } from './tokenizeLines'

export interface TextPiece extends PageBox {
  kind: 'text'
  lines: PlacedLine[]
  /** Where the lines of its column end. */
  rightEdge: number
}

export interface CellPiece extends Pick<Cell, 'frame'> {
  lines: PlacedLine[]
  pictures: Token[]
}

export interface TablePiece extends PageBox {
  kind: 'table'
  isRuled: boolean
  rows: CellPiece[][]
}

interface PicturePiece extends PageBox {
  kind: 'picture'
  token: Token
}

/** As much of a paragraph or a table as stands in one column of one page, or a picture. */
export type Piece = TextPiece | TablePiece | PicturePiece

const standsBelow = (box: Box, other: Box) => box[1] >= other[1] && box[0] < other[2] && other[0] < box[2]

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
export function piecesOf(pages: readonly PageLayout[], running: RunningTexts): Piece[] {
  let columnStarts: number[] = []
  return pages.flatMap(({ blocks, rules, pictures }, page) => {
    const body = blocks.flatMap(({ lines }) => lines).filter((line) => !running.lines.has(line))
    const regions = arrangeLines(body, rules, columnStarts)
    columnStarts = columnStartsOf(regions)
    return piecesOfPage(page, regions, new Set(pictures.filter((picture) => !running.pictures.has(picture))))
  })
}

function piecesOfPage(page: number, regions: LayoutRegion[], pictures: Set<LayoutPicture>): Piece[] {
  const tokenOf = (picture: LayoutPicture) => pictureToken(page, picture)

  function toCell(flow: LayoutFlow | undefined, table: Box): CellPiece {
    if (!flow) return { lines: [], pictures: [] }
    // a picture behind the whole table belongs to none of its cells
    const own = [...pictures].filter(
      ({ box }) => holdsCenter(flow.box, box) && box[0] >= table[0] && box[1] >= table[1],
    )
    for (const picture of own) pictures.delete(picture)
    const lines = flow.blocks.flatMap((block) => block.lines.map((line) => ({ page, line })))
    return { lines, pictures: own.map(tokenOf), frame: { page, box: flow.box } }
  }

  function toPieces(region: LayoutRegion): Piece[] {
    if ('blocks' in region) {
      const rightEdge = region.box[2]
      return region.blocks.map(({ box, lines }) => ({
        kind: 'text',
        page,
        box,
        lines: lines.map((line) => ({ page, line })),
        rightEdge,
      }))
    }
    const rows = region.rows.map((row) => row.map((flow) => toCell(flow, region.box)))
    return [{ kind: 'table', page, box: region.box, isRuled: region.isRuled, rows }]
  }

  const pieces = regions.flatMap(toPieces)
  for (const picture of [...pictures].sort((a, b) => a.box[1] - b.box[1] || a.box[0] - b.box[0])) {
    const { box } = picture
    const above = pieces.findLastIndex((piece) => standsBelow(box, piece.box))
    const next = pieces.findIndex((piece, index) => index > above && piece.box[1] > box[1])
    const place = next < 0 ? pieces.length : next
    pieces.splice(place, 0, { kind: 'picture', page, box, token: tokenOf(picture) })
  }
  return pieces
}
