import { type SharedCell, SIDES } from './findSharedCells'
import { mayBeBeside } from './Place'
import type { SharedPlaces } from './SharedPlaces'

/** It has no place of its own in a line. */
const isPunctuation = ({ tokens }: SharedCell) => tokens.left.every(({ text }) => /^[,.;:，。；：、]$/.test(text))

type Clashes = Map<SharedCell, Set<SharedCell>>

function findClashes(places: SharedPlaces): Clashes {
  const clashes: Clashes = new Map()
  const add = (cell: SharedCell, other: SharedCell) => {
    const own = clashes.get(cell)
    if (own) own.add(other)
    else clashes.set(cell, new Set([other]))
  }
  for (const cell of places.findUnsettled()) {
    const { rows, columns } = places.clashesOf(cell)
    const surely = places.reading.isTorn(cell) ? [] : rows.filter((other) => !places.reading.isTorn(other))
    for (const other of [...surely, ...columns]) {
      add(cell, other)
      add(other, cell)
    }
  }
  return clashes
}

/** Cells that clash with each other, directly or through others. */
function groupsOf(clashes: Clashes): SharedCell[][] {
  const seen = new Set<SharedCell>()
  return [...clashes.keys()].flatMap((cell) => {
    if (seen.has(cell)) return []
    const group = [cell]
    seen.add(cell)
    // the list grows while it is read
    for (const member of group) {
      for (const other of clashes.get(member) ?? []) {
        if (seen.has(other)) continue
        seen.add(other)
        group.push(other)
      }
    }
    return [group]
  })
}

/** The fewest cells without which all others stand to each other as before: always the one that clashes with the most. */
function findCulprits(group: readonly SharedCell[], clashes: Clashes): SharedCell[] {
  const open = new Map(group.map((cell) => [cell, new Set(clashes.get(cell))]))
  const culprits: SharedCell[] = []
  for (;;) {
    const [worst, others] = [...open].reduce((a, b) => (b[1].size > a[1].size ? b : a))
    if (others.size === 0) return culprits
    culprits.push(worst)
    for (const other of others) open.get(other)?.delete(worst)
    others.clear()
  }
}

/** Cells that clash with each other, and those of them that cause it. */
interface Conflict {
  cells: SharedCell[]
  culprits: Set<SharedCell>
}

function findConflicts(places: SharedPlaces): Conflict[] {
  const clashes = findClashes(places)
  return groupsOf(clashes).map((cells) => ({ cells, culprits: new Set(findCulprits(cells, clashes)) }))
}

/** Where most of the cells have moved, none of them is known to have. */
const isTold = ({ cells, culprits }: Conflict) => culprits.size <= cells.length / 2

/**
 * The cells that stand in another row or column of their table than in the other document, while most of those around
 * them don't. Where all do, columns of text have only been broken elsewhere.
 */
export function findMovedCells(places: SharedPlaces): SharedCell[] {
  return findConflicts(places).flatMap((conflict) => {
    const { cells, culprits } = conflict
    if (cells.some((cell) => places.reading.isRebroken(cell))) return []
    const keptMatesOf = (cell: SharedCell) => {
      const mates = places.matesOf(cell, 'right')
      return places.matesOf(cell, 'left').filter((mate) => mates.includes(mate))
    }
    const parted = cells.filter((cell) =>
      [cell, ...keptMatesOf(cell)].every((own) => places.hasNewGap(own) && !places.reading.isInFlow(own)),
    )
    if (parted.length > 0 || !isTold(conflict)) return parted
    return [...culprits].filter((cell) => {
      const [left, right] = SIDES.map((side) => places.matesOf(cell, side))
      if (places.reading.isInFlow(cell) || isPunctuation(cell)) return false
      const changesColumn = (own: SharedCell) => places.clashesOf(own).columns.length > 0
      if (left.length === 0 || right.length === 0) return changesColumn(cell) && !places.reading.mayEndText(cell)
      const kept = keptMatesOf(cell)
      // an entry that newspaper columns take to the next one brings its price along
      if (kept.length > 0) return changesColumn(cell) && !kept.every(changesColumn)
      // a merged cell may show its text beside any of its rows
      if (
        right.every((mate) => mayBeBeside(cell.left, mate.left)) ||
        left.every((mate) => mayBeBeside(cell.right, mate.right))
      )
        return false
      const keepsRow = (own: SharedCell) => keptMatesOf(own).length > 0
      return changesColumn(cell) || [...left, ...right, ...places.columnOf(cell)].some(keepsRow)
    })
  })
}
