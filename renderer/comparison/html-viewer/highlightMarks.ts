import type { DiffId } from '@/session/protocol/DiffRecord'
import type { MarkedDiff } from './formatDiffNode'
import type { MarkedDocument } from './MarkedDocument'

/** The marks of the current difference. */
export const HTML_DIFF_ACTIVE_CLASS = 'diff-active'
/** The marks of every listed difference, while all stand out. */
export const HTML_DIFF_ITEM_CLASS = 'diff-item'
export const HTML_DIFF_BLOCK_CLASS = 'diff-block'
/** Elements in and beside a mark, whose own background would hide it or pass for one. */
export const HTML_UNSET_BACKGROUND_CLASS = 'bg-unset'

export function clearHighlightClassName(shown: MarkedDocument, clearAll = true): void {
  const classes = [HTML_DIFF_ACTIVE_CLASS]
  if (clearAll) classes.push(HTML_DIFF_ITEM_CLASS, HTML_DIFF_BLOCK_CLASS, HTML_UNSET_BACKGROUND_CLASS)
  for (const name of classes) shown.clearClass(name)
}

export function highlightDiffBox(shown: MarkedDocument, id: DiffId): void {
  highlight(shown, shown.marksOf(id), HTML_DIFF_ACTIVE_CLASS)
}

export function highlightDiffBlock(shown: MarkedDocument, id: DiffId): void {
  for (const block of shown.blocksOf(id)) {
    shown.addClass(block, HTML_DIFF_BLOCK_CLASS)
    unsetChildBackgrounds(shown, block)
  }
}

export function highlightDiffList(shown: MarkedDocument, diffs: readonly MarkedDiff[]): void {
  highlight(
    shown,
    diffs.flatMap(({ id }) => shown.marksOf(id)),
    HTML_DIFF_ITEM_CLASS,
  )
  for (const { id } of diffs) highlightDiffBlock(shown, id)
}

function highlight(shown: MarkedDocument, marks: readonly Element[], className: string) {
  for (const mark of marks) shown.addClass(mark, className)
  // each parent once: a thousand marked rows share one
  for (const parent of new Set(marks.flatMap((mark) => [mark, mark.parentElement ?? mark]))) {
    unsetChildBackgrounds(shown, parent)
  }
}

function unsetChildBackgrounds(shown: MarkedDocument, parent: Element) {
  for (const child of parent.children) {
    const { classList } = child
    if (classList.contains(HTML_DIFF_ACTIVE_CLASS) || classList.contains(HTML_DIFF_ITEM_CLASS)) continue
    shown.addClass(child, HTML_UNSET_BACKGROUND_CLASS)
  }
}
