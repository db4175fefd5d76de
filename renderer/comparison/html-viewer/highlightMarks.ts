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

export function clearHighlightClassName({ content }: MarkedDocument, clearAll = true): void {
  const classes = [HTML_DIFF_ACTIVE_CLASS]
  if (clearAll) classes.push(HTML_DIFF_ITEM_CLASS, HTML_DIFF_BLOCK_CLASS, HTML_UNSET_BACKGROUND_CLASS)
  const selector = classes.map((name) => `.${name}`).join()
  for (const element of content.querySelectorAll(selector)) element.classList.remove(...classes)
}

export function highlightDiffBox(shown: MarkedDocument, id: DiffId): void {
  highlight(shown.marksOf(id), HTML_DIFF_ACTIVE_CLASS)
}

export function highlightDiffBlock(shown: MarkedDocument, id: DiffId): void {
  for (const block of shown.blocksOf(id)) {
    block.classList.add(HTML_DIFF_BLOCK_CLASS)
    unsetChildBackgrounds(block)
  }
}

export function highlightDiffList(shown: MarkedDocument, diffs: readonly MarkedDiff[]): void {
  highlight(
    diffs.flatMap(({ id }) => shown.marksOf(id)),
    HTML_DIFF_ITEM_CLASS,
  )
  for (const { id } of diffs) highlightDiffBlock(shown, id)
}

function highlight(marks: readonly Element[], className: string) {
  for (const mark of marks) mark.classList.add(className)
  // each parent once: a thousand marked rows share one
  for (const parent of new Set(marks.flatMap((mark) => [mark, mark.parentElement ?? mark]))) {
    unsetChildBackgrounds(parent)
  }
}

function unsetChildBackgrounds(parent: Element) {
  for (const { classList } of parent.children) {
    if (classList.contains(HTML_DIFF_ACTIVE_CLASS) || classList.contains(HTML_DIFF_ITEM_CLASS)) continue
    classList.add(HTML_UNSET_BACKGROUND_CLASS)
  }
}
