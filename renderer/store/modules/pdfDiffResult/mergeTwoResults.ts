import { compareNumbers } from '@/base/values/compareNumbers'
import {
  type CompareId,
  type DiffListElement,
  type DiffRecord,
  isDiffRecord,
  type PageRectMap,
  type Rect,
} from '@/session/protocol/DiffRecord'

/** Points by which an edge may move between two runs of a comparison and still mark the same text. */
const TOLERANCE = 5

const LAST = Number.POSITIVE_INFINITY

const BOX_MAPS = ['left_box', 'right_box'] as const
type BoxMap = (typeof BOX_MAPS)[number]

interface Result {
  id: CompareId
  elements: readonly DiffListElement[]
}

/** The differences of two comparisons of the same files in reading order; with `onlyDiff`, those that only one has. */
export function mergeTwoResults(first: Result, second: Result, { onlyDiff = false } = {}): DiffRecord[] {
  const [ours, theirs] = [readRecords(first), readRecords(second)]
  if (!onlyDiff) return sortByPlace([...ours, ...theirs])

  const unmatched = BOX_MAPS.flatMap((map) => [
    ...findUnmatched(ours, theirs, map),
    ...findUnmatched(theirs, ours, map),
  ])
  const distinct = new Map(unmatched.map((record) => [JSON.stringify(record), record]))
  return sortByPlace([...distinct.values()])
}

/** Copies that name their comparison and spell their pages alike. */
function readRecords({ id, elements }: Result): DiffRecord[] {
  return elements.filter(isDiffRecord).map((element) => {
    const record = { ...element, cmp_id: id }
    for (const map of [...BOX_MAPS, 'left_outline', 'right_outline'] as const) {
      const rectsByPage = record[map]
      if (rectsByPage) record[map] = withBarePageKeys(rectsByPage)
    }
    return record
  })
}

function withBarePageKeys(rectsByPage: PageRectMap): PageRectMap {
  return Object.fromEntries(
    Object.entries(rectsByPage).map(([key, rects]) => [key.replace(/^page(?=\d+$)/, ''), rects]),
  )
}

function listPages(rectsByPage: PageRectMap | null | undefined): [page: string, rects: Rect[]][] {
  return Object.entries(rectsByPage ?? {}).filter(([, rects]) => Array.isArray(rects))
}

/** The records with a rectangle that no difference of the same type among the others marks too. */
function findUnmatched(records: readonly DiffRecord[], others: readonly DiffRecord[], map: BoxMap): DiffRecord[] {
  const marked = new Map<string, Rect[]>()
  for (const other of others) {
    for (const [page, rects] of listPages(other[map])) {
      const key = `${other.type} ${page}`
      marked.set(key, (marked.get(key) ?? []).concat(rects))
    }
  }

  return records.filter((record) =>
    listPages(record[map]).some(([page, rects]) => {
      const candidates = marked.get(`${record.type} ${page}`) ?? []
      return rects.some((rect) => !candidates.some((candidate) => isNear(rect, candidate)))
    }),
  )
}

function isNear(a: Rect, b: Rect): boolean {
  return a.every((edge, index) => Math.abs(edge - b[index]) <= TOLERANCE)
}

function sortByPlace(records: readonly DiffRecord[]): DiffRecord[] {
  return records
    .map((record) => {
      // Bare page numbers are visited in ascending order, so the first page is the lowest.
      const left = listPages(record.left_outline).at(0)
      const right = listPages(record.right_outline).at(0)
      const firstRect = left?.[1].at(0) ?? right?.[1].at(0)
      return { record, page: Number((right ?? left)?.[0] ?? LAST), top: firstRect?.[1] ?? LAST }
    })
    .sort((a, b) => compareNumbers(a.page, b.page) || compareNumbers(a.top, b.top))
    .map(({ record }) => record)
}
