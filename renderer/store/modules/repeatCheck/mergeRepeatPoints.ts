import { compareNumbers } from '@/base/values/compareNumbers'
import type { ElementsIndex } from '@/session/api/similarity'
import type { DiffId, Side } from '@/session/protocol/DiffRecord'
import type { DiffBox, DiffItem } from '@/store/formatDiff'

export interface MergedPoint extends DiffItem {
  /** The points that it was made of, in the order in which they joined. */
  originalIds: DiffId[]
  /** Infinite for a side without elements. */
  minLeftIndex: number
  minRightIndex: number
}

/** The smallest and the largest element that a point covers, per side. */
interface Span {
  point: DiffItem
  position: number
  isIgnored: boolean
  min: Record<Side, number>
  max: Record<Side, number>
}

/** Joins the repeat points that cover consecutive elements of both documents. The given points stay as they are. */
export function mergeRepeatPoints(
  points: readonly DiffItem[],
  order: ElementsIndex,
  ignoredIds: readonly DiffId[],
): MergedPoint[] {
  const ignored = new Set(ignoredIds)
  const spans = points.map((point, position) => toSpan(point, position, ignored.has(point.id)))
  const successors = { left: mapSuccessors(order.left), right: mapSuccessors(order.right) }
  const unused = new Set(spans)

  // A continuation can begin at two elements only, so it is looked up there instead of among all points.
  const byLeftStart = new Map<number | undefined, Span[]>()
  for (const span of spans) {
    const sameStart = byLeftStart.get(span.min.left)
    if (sameStart) sameStart.push(span)
    else byLeftStart.set(span.min.left, [span])
  }

  const findContinuation = (end: Span['max'], isIgnored: boolean): Span | undefined => {
    const starts = (side: Side) => [end[side], successors[side].get(end[side])]
    const rightStarts = starts('right')
    const fits = (span: Span) =>
      unused.has(span) && span.isIgnored === isIgnored && rightStarts.includes(span.min.right)
    return starts('left')
      .flatMap((start) => byLeftStart.get(start)?.find(fits) ?? [])
      .sort((a, b) => a.position - b.position)
      .at(0)
  }

  const merged: MergedPoint[] = []
  for (const opener of unused) {
    const group: DiffItem[] = []
    const end = { ...opener.max }
    for (let span: Span | undefined = opener; span; span = findContinuation(end, opener.isIgnored)) {
      unused.delete(span)
      group.push(span.point)
      end.left = Math.max(end.left, span.max.left)
      end.right = Math.max(end.right, span.max.right)
    }
    merged.push(joinPoints(group))
  }
  return merged.sort(
    (a, b) => compareNumbers(a.minLeftIndex, b.minLeftIndex) || compareNumbers(a.minRightIndex, b.minRightIndex),
  )
}

function toSpan(point: DiffItem, position: number, isIgnored: boolean): Span {
  const [left, right] = [point.left_idxes ?? [], point.right_idxes ?? []]
  const min = { left: Math.min(...left), right: Math.min(...right) }
  const max = { left: Math.max(...left), right: Math.max(...right) }
  return { point, position, isIgnored, min, max }
}

/** The element that follows each one. Of an element listed twice, the last place counts. */
function mapSuccessors(elements: readonly number[] = []): Map<number, number | undefined> {
  return new Map(elements.map((element, place) => [element, elements.at(place + 1)]))
}

function joinPoints(group: readonly DiffItem[]): MergedPoint {
  const joinIndexes = (field: 'left_idxes' | 'right_idxes') =>
    [...new Set(group.flatMap((point) => point[field] ?? []))].sort((a, b) => a - b)
  const joinBoxes = (field: `${Side}${'Boxes' | 'Blocks'}`) => dropDuplicates(group.flatMap((point) => point[field]))
  const [left, right] = [joinIndexes('left_idxes'), joinIndexes('right_idxes')]

  return {
    ...group[0],
    leftBlocks: joinBoxes('leftBlocks'),
    leftBoxes: joinBoxes('leftBoxes'),
    rightBlocks: joinBoxes('rightBlocks'),
    rightBoxes: joinBoxes('rightBoxes'),
    left_idxes: left,
    right_idxes: right,
    originalIds: group.map(({ id }) => id),
    words_count: null,
    ratio: null,
    minLeftIndex: left.at(0) ?? Number.POSITIVE_INFINITY,
    minRightIndex: right.at(0) ?? Number.POSITIVE_INFINITY,
  }
}

function dropDuplicates(boxes: readonly DiffBox[]): DiffBox[] {
  const seen = new Set<string>()
  return boxes.filter(({ page, fileId, type, outline }) => {
    if (!Array.isArray(outline)) return true
    const key = `${page} ${fileId} ${type} ${outline}`
    const isNew = !seen.has(key)
    seen.add(key)
    return isNew
  })
}
