import { widthOf } from './boxes'
import { isRunningText } from './isRunningText'
import { cutIntoLanes, type Group, itemsOf, type Spacing, splitBefore } from './whiteSpace'

// In em.
/** The space above and below a table, if no more. */
const GAP = 0.6
/** A column of text is never so narrow, but for its last line. */
const NARROW = 7

/** `row` for what may be the last lines of two columns, or the first row of a table. */
type Kind = 'columns' | 'table' | 'row' | undefined

function kindOf(bands: readonly Group[], spacing: Spacing): Kind {
  const items = itemsOf(bands)
  if (items.length === 1 && items[0].table && items[0].table.rows.length > 1) return 'table'
  const lanes = cutIntoLanes(items, spacing)
  if (lanes.length < 2) return undefined
  // the labels of a form may fill their column too, but not what stands beside them
  if (lanes.every((lane) => isRunningText([lane], spacing.em))) return 'columns'
  if (!lanes.some(({ box }) => widthOf(box) < NARROW * spacing.em)) return undefined
  return lanes.length > 2 || bands.filter((band) => band.items.length > 1).length > 1 ? 'table' : 'row'
}

/**
 * The bands of a page, parted where a table breaks off columns of text, which may go on below it. The columns of both may
 * happen to stand below each other.
 */
export function findSections(bands: readonly Group[], spacing: Spacing): Group[][] {
  const parts = splitBefore(bands, (band, sofar) => band.box[1] - sofar[sofar.length - 1].box[3] > GAP * spacing.em)
  // single paragraphs may be too short to tell
  const runs = splitBefore(parts, (part, [first]) => Boolean(kindOf(part, spacing) ?? kindOf(first, spacing)))
  const blocks = runs.map((run) => run.flat())
  const kinds = blocks.map((block) => kindOf(block, spacing))
  if (!kinds.includes('columns')) return [[...bands]]
  // a row belongs to the table below it, and what is of no kind to what stands above
  for (let index = kinds.length - 1; index >= 0; index--) {
    if (kinds[index] === 'row') kinds[index] = kinds[index + 1] === 'table' ? 'table' : undefined
  }
  for (let index = 1; index < kinds.length; index++) kinds[index] ??= kinds[index - 1]
  const sections = splitBefore([...blocks.keys()], (index) => kinds[index] !== (kinds[index - 1] ?? kinds[index]))
  return sections.map((own) => own.flatMap((index) => blocks[index]))
}
