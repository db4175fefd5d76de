import { heaviestChain, type Match } from './heaviestChain'
import { gramsOf, sharedGrams } from './similarity'

export interface Column {
  /** Where it stands in its table. */
  column: number
  /** What its cells say, from the top. */
  texts: string[]
}

/** So many cells of a column tell which one it is. More of them, or more columns, would take long. */
const MOST_CELLS = 200
const MOST_COLUMNS = 250

/** The columns that two tables have in common, in their order. */
export function matchColumns(...tables: [Column[], Column[]]): Match[] {
  if (tables.some(({ length }) => length > MOST_COLUMNS)) return []
  const [left, right] = tables.map((columns) =>
    columns.map(({ column, texts }) => ({ column, grams: gramsOf(texts.slice(0, MOST_CELLS)) })),
  )
  const matches = left.flatMap((own) =>
    right.map((other) => {
      // of two that are equally alike, the one in the same place
      const weight = sharedGrams(own.grams, other.grams) + (own.column === other.column ? 0.5 : 0)
      return { left: own.column, right: other.column, weight }
    }),
  )
  return heaviestChain(matches.filter(({ weight }) => weight >= 1))
}
