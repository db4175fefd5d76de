import { randomUuid } from '@/base/values/randomUuid'
import type { Rect } from '@/session/protocol/DiffRecord'
import type { DiffBox } from './DiffItem'

/** The page that a key like "page3" or "3" names; NaN for any other key. */
export function readPageKey(key: string): number {
  const digits = key.startsWith('page') ? key.slice('page'.length) : key
  return digits === '' ? Number.NaN : Number(digits)
}

export function isSameRect(a: Rect, b: Rect): boolean {
  return a[0] === b[0] && a[1] === b[1] && a[2] === b[2] && a[3] === b[3]
}

/** One box per distinct rectangle, in the map's order. Members that are no page (a context's `text`) are skipped. */
export function formatBox(
  rectsByPage: Readonly<Record<string, Rect[] | string>> | null | undefined,
  fileId: DiffBox['fileId'],
  type: string,
): DiffBox[] {
  const boxes: DiffBox[] = []
  for (const key in rectsByPage) {
    const page = readPageKey(key)
    const rects = rectsByPage[key]
    if (Number.isNaN(page) || !Array.isArray(rects)) continue

    // Duplicates are looked for on this page only: an inserted chapter has thousands of boxes on others.
    const earlier = boxes.findIndex((box) => box.page === page)
    const pageStart = earlier === -1 ? boxes.length : earlier
    for (const outline of rects) {
      if (!hasBox(boxes, pageStart, page, outline)) boxes.push({ id: randomUuid(), page, outline, fileId, type })
    }
  }
  return boxes
}

function hasBox(boxes: readonly DiffBox[], from: number, page: number, outline: Rect): boolean {
  for (let index = from; index < boxes.length; index++) {
    if (boxes[index].page === page && isSameRect(boxes[index].outline, outline)) return true
  }
  return false
}
