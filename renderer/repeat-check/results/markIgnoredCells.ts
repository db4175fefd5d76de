import { MARK_ATTRIBUTE, tokensOf } from '@/comparison/html-viewer/tokenAttributes'
import type { DiffId } from '@/session/protocol/DiffRecord'

/** Greys the marks of a workbook. One mark stands for all points of its cell, and is ignored when all of them are. */
export function markIgnoredCells(workbook: ParentNode, ignoredIds: readonly DiffId[]): void {
  const ignored = new Set(ignoredIds.map(String))
  for (const mark of workbook.querySelectorAll(`[${MARK_ATTRIBUTE}]`)) {
    mark.classList.toggle(
      'is-ignored',
      tokensOf(mark, MARK_ATTRIBUTE).every((id) => ignored.has(id)),
    )
  }
}
