import { type SharedCell, SIDES } from './findSharedCells'
import { mayBeBeside, sideTo } from './Place'
import type { SharedPlaces } from './SharedPlaces'

/** It has no place of its own in a line. */
const isPunctuation = ({ tokens }: SharedCell) => tokens.left.every(({ text }) => /^[,.;:，。；：、]$/.test(text))

/** So many cells tell a column by standing below each other in both documents. */
const SURE = 2

type Clashes = Map<SharedCell, Set<SharedCell>>

function findClashes(places: SharedPlaces): Clashes {
  const clashes: Clashes = new Map()
  const add = (cell: SharedCell, other: SharedCell) => {
    const own = clashes.get(cell)
    if (own) own.add(other)
    else clashes.set(cell, new Set([other]))
  }
  const unsettled = places.findUnsettled()
  for (const cell of unsettled) {
    const { rows, columns } = places.clashesOf(cell)
    // what stands below it in both documents may have moved along; the set grows while it is read
    if (columns.length > 0) for (const mate of places.columnOf(cell)) unsettled.add(mate)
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

/** Whether a cell stands at the same place of its page in both documents. */
const isInSamePlace = ({ left, right }: SharedCell) =>
  left.page === right.page && left.box.every((edge, index) => Math.abs(edge - right.box[index]) < left.em)

/**
 * The fewest cells without which all others stand to each other as before: always the one that clashes with the most.
 * Where two documents are set alike, a cell that has kept its place is none.
 */
function findCulprits(group: readonly SharedCell[], clashes: Clashes): SharedCell[] {
  const elsewhere = group.filter((cell) => !isInSamePlace(cell))
  const open = new Map(elsewhere.map((cell) => [cell, new Set(clashes.get(cell))]))
  const culprits: SharedCell[] = []
  while (open.size > 0) {
    const [worst, others] = [...open].reduce((a, b) => (b[1].size > a[1].size ? b : a))
    if (others.size === 0) break
    culprits.push(worst)
    for (const other of others) open.get(other)?.delete(worst)
    others.clear()
  }
  return culprits
}

/** A merged cell may show its text beside any of its rows. */
const isMerged = (cell: SharedCell, places: SharedPlaces) =>
  SIDES.some((side, at) => {
    const mates = places.matesOf(cell, SIDES[1 - at])
    return mates.length > 0 && mates.every((mate) => mayBeBeside(cell[side], mate[side]))
  })

/**
 * The cells that stand in another row or column of their table than in the other document, while those around them don't.
 * Where columns of text are broken elsewhere, none is known to.
 */
export function findMovedCells(places: SharedPlaces): SharedCell[] {
  const clashes = findClashes(places)
  return groupsOf(clashes).flatMap((cells) => {
    if (cells.some((cell) => places.reading.isRebroken(cell))) return []
    const keptMatesOf = (cell: SharedCell) => {
      const mates = places.matesOf(cell, 'right')
      return places.matesOf(cell, 'left').filter((mate) => mates.includes(mate))
    }
    const parted = cells.filter(
      (cell) =>
        !isMerged(cell, places) &&
        [cell, ...keptMatesOf(cell)].every((own) => places.hasNewGap(own) && !places.reading.isInFlow(own)),
    )
    if (parted.length > 0) return parted
    return findCulprits(cells, clashes).filter((cell) => {
      const [left, right] = SIDES.map((side) => places.matesOf(cell, side))
      if (places.reading.isInFlow(cell) || isPunctuation(cell)) return false
      const { rows, columns } = places.clashesOf(cell)
      const keepsColumn = places.columnOf(cell).filter((mate) => !cells.includes(mate)).length >= SURE
      // what it clashes with is no part of its table, and only stands above or below that
      if (keepsColumn && rows.length === 0) return false
      if (left.length === 0 || right.length === 0) return columns.length > 0 && !places.reading.mayEndText(cell)
      const kept = keptMatesOf(cell)
      const changesColumn = (own: SharedCell) => places.clashesOf(own).columns.length > 0
      // an entry that newspaper columns take to the head of the next one brings its price along
      if (kept.length > 0) return columns.length > 0 && (rows.length === 0 || !kept.every(changesColumn))
      if (isMerged(cell, places)) return false
      const keepsRow = (own: SharedCell) => keptMatesOf(own).length > 0
      // the only entry beside a list: what stands on its left are the list's rows
      const isOnlyEntry = SIDES.every((side) =>
        places
          .matesOf(cell, side)
          .every((mate) => sideTo(cell[side], mate[side]) === 1 && places.matesOf(mate, side).length === 1),
      )
      return columns.length > 0 || isOnlyEntry || [...left, ...right, ...places.columnOf(cell)].some(keepsRow)
    })
  })
}
