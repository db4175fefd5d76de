import { isPointInRects, type Point, type Rect } from '@viewer/core/viewerUtils'
import { minBy } from 'lodash-es'
import {
  getTotalOverlapArea,
  hasRectsOverlap,
  isPointOnPolyline,
  isPolylineCrossingRects,
  isPolylinesOverlapping,
} from './geometry'

/** What a mark covers, in points of the unrotated page. */
export interface MarkInfo {
  /** Its text, line by line. */
  rects?: Rect[]
  /** The box of a new text, or the deletion sign. */
  addTextRect?: Rect
  /** The leader from the text to the box. */
  polylinePoints?: Point[]
}

interface RecordedMark {
  annotId: string
  markId: string
  /** `rects` and `addTextRect`. */
  allRects: Rect[]
  addTextRect?: Rect
  polylinePoints: Point[]
}

/** The marks of all edits of one page: which of them touch, where there is room, and which lies under a point. */
export class TextDiffPageMarks {
  /** In the order in which they were drawn. */
  #marks: RecordedMark[] = []
  #queue: Promise<void> = Promise.resolve()

  /** `getBlockOutlines` gives the page's blocks of text and pictures, where a host has set them. */
  constructor(private readonly getBlockOutlines: () => Promise<Rect[]>) {}

  /** One after the other, since each places its boxes by the marks of those before. */
  runTask(task: () => Promise<void>): void {
    this.#queue = this.#queue.then(task).catch((error: unknown) => {
      console.error('The proofreading marks could not be drawn', error)
    })
  }

  /** Tells whether the mark overlaps one that is there already. */
  record(annotId: string, markId: string, { rects = [], addTextRect, polylinePoints = [] }: MarkInfo): boolean {
    const mark = {
      annotId,
      markId,
      allRects: addTextRect ? [...rects, addTextRect] : rects,
      addTextRect,
      polylinePoints,
    }
    const isOverlapped = this.#marks.some((other) => overlap(mark, other))
    this.#marks.push(mark)
    return isOverlapped
  }

  removeAnnotOldMarks(annotId: string): void {
    this.#marks = this.#marks.filter((mark) => mark.annotId !== annotId)
  }

  /** The id of the mark under a point, followed by those of the marks that it overlaps. A leader wins over a box. */
  getMarksAt(point: Point): string[] {
    const mark =
      this.#marks.find(({ polylinePoints }) => isPointOnPolyline(point, polylinePoints)) ??
      this.#marks.findLast(({ allRects }) => isPointInRects(point, allRects))
    if (!mark) return []
    return [mark, ...this.#marks.filter((other) => other !== mark && overlap(mark, other))].map(({ markId }) => markId)
  }

  /** The place that keeps clear of leaders, else of boxes, else of the page's blocks. Of equals, the first. */
  async getMinOverlapAreaRect(candidates: readonly Rect[]): Promise<Rect> {
    const isCrossed = (rect: Rect) => this.#marks.some((mark) => isPolylineCrossingRects(mark.polylinePoints, [rect]))
    if (candidates.some(isCrossed)) return candidates.find((rect) => !isCrossed(rect)) ?? candidates[0]
    const boxes = this.#marks.flatMap(({ addTextRect }) => (addTextRect ? [addTextRect] : []))
    const obstacles = hasRectsOverlap(candidates, boxes) ? boxes : await this.getBlockOutlines()
    return minBy(candidates, (rect) => getTotalOverlapArea(rect, obstacles)) ?? candidates[0]
  }
}

function overlap(a: RecordedMark, b: RecordedMark): boolean {
  return (
    hasRectsOverlap(a.allRects, b.allRects) ||
    isPolylineCrossingRects(a.polylinePoints, b.allRects) ||
    isPolylineCrossingRects(b.polylinePoints, a.allRects) ||
    isPolylinesOverlapping(a.polylinePoints, b.polylinePoints)
  )
}
