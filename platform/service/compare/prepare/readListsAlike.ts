import { splitBefore } from '@platform/pdf-engine/layout/whiteSpace'
import { groupBy, intersection, maxBy, range, sortBy, sumBy } from 'lodash-es'
import { classifyPassage } from '../../documents/classifyPassage'
import { addRow, type Passage, type Table, tokensOf } from '../../documents/Passage'
import type { ReadDocument } from '../../documents/ReadDocument'
import type { Token } from '../../documents/Token'
import { type Division, type Entry, findLists } from './findLists'
import { type FindStep, findStepsIn, type Step } from './findStepsIn'

/** So many more entries follow the ones above them than those beside them. Two do where two entries of a small table changed places. */
const LEAST_GAIN = 3

const stepsThrough = (entries: Entry[]) => entries.slice(1).map((entry, index): Step => [entries[index], entry])
const stepsDown = (columns: Entry[][]) => columns.flatMap(stepsThrough)
const stepsAcross = (columns: Entry[][]) => stepsThrough(columns.flat().sort((a, b) => a.row - b.row))
/** From the foot of each column to the head of the next. */
const stepsOver = (columns: Entry[][]) =>
  columns.slice(1).flatMap(([head], index) => stepsThrough([...columns[index].slice(-1), head].filter(Boolean)))

/**
 * Whether one column of another text has entries of several columns. Without that, a role and a name that stand side by
 * side would pass for unchanged although another name has moved beside the role.
 */
function isReflowed(columns: Entry[][], findStep: FindStep): boolean {
  const texts = columns.map((column) => stepsThrough(column).flatMap(findStep))
  const over = stepsOver(columns).flatMap(findStep)
  return texts.some((own, index) => intersection(own, [...over, ...texts.slice(index + 1).flat()]).length > 0)
}

/** The parts of a list that another text has column by column. It may have what follows, say signatures, row by row. */
function findReadDown({ columns, isPriced }: Division, findStep: FindStep) {
  const found = (steps: Step[]) => steps.filter((step) => findStep(step).length > 0)
  const rowsOf = (steps: Step[]) => new Set(steps.map(([, { row }]) => row))
  const [down, across] = [rowsOf(found(stepsDown(columns))), rowsOf(found(stepsAcross(columns)))]
  const shapeOf = ({ cells }: Entry) => `${cells.map(({ tokens }) => tokens.length > 0)}`
  const entries = sortBy(columns.flat(), 'row')
  const [usual] = maxBy(Object.values(groupBy(entries, shapeOf)), 'length') ?? []
  const listEnd = entries.findLast((entry) => shapeOf(entry) === shapeOf(usual))?.row ?? 0
  const rows = range(entries[entries.length - 1].row + 1)
  return splitBefore(rows, (row) => across.has(row) && (!down.has(row) || row === listEnd + 1))
    .map((own) => {
      const [start, end] = [own[0], own[own.length - 1]]
      const part = columns.map((column) => column.filter(({ row }) => row >= start && row <= end))
      const gain = found(stepsDown(part)).length - found(stepsAcross(part)).length
      return { rows: own, columns: part, gain }
    })
    .filter((part) => part.gain >= LEAST_GAIN && (isPriced || isReflowed(part.columns, findStep)))
}

function toPassages(columns: Entry[][]): Passage[] {
  const table: Table = { rows: [], isSpaced: true }
  return columns
    .flat()
    .map(({ cells, tokens }) => (cells.length > 1 ? addRow(table, cells) : classifyPassage(tokens, false)))
}

/** A document whose lists are read column by column where one of the given texts has them so. */
function readLists(document: ReadDocument, textsOfOther: () => Token[][]): ReadDocument {
  const lists = findLists(document.body)
  if (lists.length === 0) return document
  const findStep = findStepsIn(textsOfOther())
  const read = new Map<Passage, Passage[]>()
  for (const { rows, divisions } of lists) {
    const parts = maxBy(
      divisions.map((division) => findReadDown(division, findStep)),
      (found) => sumBy(found, 'gain'),
    )
    for (const part of parts ?? []) {
      for (const row of part.rows) read.set(rows[row], [])
      read.set(rows[part.rows[0]], toPassages(part.columns))
    }
  }
  return { ...document, body: document.body.flatMap((passage) => read.get(passage) ?? passage) }
}

/**
 * A list that is set in newspaper columns looks like a table without lines: "article, price, article, price". It is
 * read down its columns where the other document has it so, or would have it so if its own list were read alike.
 */
export function readListsAlike(left: ReadDocument, right: ReadDocument): [ReadDocument, ReadDocument] {
  const textsOf = ({ body }: ReadDocument) => {
    const columns = findLists(body).flatMap(({ divisions }) => divisions.flatMap((division) => division.columns))
    return [tokensOf(body), ...columns.map(tokensOf)]
  }
  // the shorter columns of a list show that they are parts of the other's, and not the other way round
  const first = readLists(left, () => textsOf(right))
  const second = readLists(right, () => textsOf(first))
  return [readLists(first, () => [tokensOf(second.body)]), second]
}
