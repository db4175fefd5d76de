import { heightOf } from '@platform/pdf-engine/layout/boxes'
import type { Box } from '@platform/pdf-engine/layout/PageLayout'
import type { Cell } from '../../documents/Passage'

// In em.
/** The cells of a column share their left edge, their middle or their right edge so exactly. */
const ALIGNED = 0.15
/** Cells of two columns stand so far apart. */
const APART = 0.3
/** The next column begins further away. */
const WORD_SPACE = 0.45

/** Of the lower one: cells of one row are level for so much of their height. The boxes of lines below each other may touch. */
const LEVEL = 0.4

/** Where a reader of one document sees something. */
export interface Place {
  /** The page of a PDF; in a Word document each paragraph and each row has one of its own. */
  page: number
  /** Widths are only comparable within one: a direction of a PDF's text, or a table of a Word document. */
  area: number
  /** In the reading frame of its text. */
  box: Box
  /** Where lines draw the cell that it stands in, somewhere between its top and its foot. */
  frame?: Box
  /** In a Word document: in a table inside a cell. */
  isInner?: boolean
  /** In a Word document: the table's cell that it stands in, if its row has one for each column. */
  cell?: Cell
  em: number
}

/** How one place stands to another: -1 above it, 0 beside it, 1 below it. */
export function heightTo(place: Place, other: Place): number {
  if (place.page !== other.page) return Math.sign(place.page - other.page)
  if (place.area !== other.area) return Math.sign(place.area - other.area)
  const [a, b] = [place.box, other.box]
  const shared = Math.min(a[3], b[3]) - Math.max(a[1], b[1])
  return shared > LEVEL * Math.min(heightOf(a), heightOf(b)) ? 0 : Math.sign(a[1] - b[1])
}

export const isBeside = (place: Place, other: Place): boolean => heightTo(place, other) === 0

/** Whether a text stands as close behind another one as a word does. */
export const isNextWord = (place: Place, other: Place): boolean =>
  isBeside(place, other) && other.box[0] < place.box[0] && place.box[0] - other.box[2] < WORD_SPACE * place.em

/** Whether one stands in a drawn cell that another stands beside. */
export function mayBeBeside(a: Place, b: Place): boolean {
  const isBesideFrame = ({ frame, ...place }: Place, other: Place) =>
    frame !== undefined && heightTo({ ...place, box: frame }, { ...other, box: other.frame ?? other.box }) === 0
  return isBesideFrame(a, b) || isBesideFrame(b, a)
}

/** -1 on the left of another place, 1 on its right, 0 where their widths overlap. Undefined where the document doesn't tell. */
export function sideTo({ area, box, em }: Place, other: Place): number | undefined {
  if (area !== other.area || box === other.box) return undefined
  if (box[2] < other.box[0] - APART * em) return -1
  return box[0] > other.box[2] + APART * em ? 1 : 0
}

export function areAligned({ area, box: a, em }: Place, { area: otherArea, box: b }: Place): boolean {
  const isNear = (x: number, y: number) => Math.abs(x - y) < ALIGNED * em
  return (
    area === otherArea && (isNear(a[0], b[0]) || isNear(a[2], b[2]) || isNear((a[0] + a[2]) / 2, (b[0] + b[2]) / 2))
  )
}
