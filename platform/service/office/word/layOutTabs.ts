import { splitBefore } from '@platform/pdf-engine/layout/whiteSpace'
import { isEqual, sumBy } from 'lodash-es'
import { type Block, type Cell, plainRun, type Run, runsText } from '../OfficeDocument'

// In points.
/** Of a Chinese character in a usual size. Others are about half as wide. */
const CHAR_WIDTH = 12
/** Of the text on a page. */
const LINE_WIDTH = 450

const widthOf = (runs: readonly Run[]) =>
  sumBy([...runsText(runs)], (char) => (/\p{sc=Han}/u.test(char) ? CHAR_WIDTH : CHAR_WIDTH / 2))

interface Line {
  block: Block
  stops: readonly number[]
  /** What stands at the left edge and at each stop. None where that isn't sure. */
  cells: Cell[]
}

const isFilled = ({ blocks }: Cell) => blocks.length > 0

function toLine(block: Block): Line {
  // the contents have tabs between number, title and page
  if (block.kind === 'table' || block.role) return { block, stops: [], cells: [] }
  const { runs, tabStops = [] } = block
  const stops = tabStops.map(({ place }) => place)
  const texts = splitBefore([plainRun('\t'), ...runs], ({ text }) => text === '\t').map((text) => text.slice(1))
  // a text that reaches beyond the next stop moves those behind it to other ones
  const fits = (text: Run[], column: number) => (stops[column - 1] ?? 0) + widthOf(text) < (stops[column] ?? LINE_WIDTH)
  if (texts.length === 1 || texts.length > stops.length + 1 || !texts.every(fits)) return { block, stops, cells: [] }
  const cells = [0, ...stops].map((_, column): Cell => {
    const own = texts[column] ?? []
    return { blocks: own.length > 0 ? [{ ...block, runs: own }] : [], colSpan: 1, rowSpan: 1 }
  })
  return { block, stops, cells }
}

/**
 * Makes tables of lines whose tabs lead to the same columns, below headings for all of these: there it counts in which
 * one an amount stands.
 */
export function layOutTabs(blocks: readonly Block[]): Block[] {
  const lists = splitBefore(
    blocks.map(toLine),
    ({ stops, cells }, [first]) => cells.length === 0 || first.cells.length === 0 || !isEqual(stops, first.stops),
  )
  return lists.flatMap((lines): Block[] => {
    const [{ cells: headings }] = lines
    const isTable = lines.length > 1 && headings.length > 2 && headings.every(isFilled)
    return isTable ? [{ kind: 'table', rows: lines.map(({ cells }) => ({ cells })) }] : lines.map(({ block }) => block)
  })
}
