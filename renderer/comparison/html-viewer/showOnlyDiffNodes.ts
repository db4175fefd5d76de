import type { Side } from '@/session/protocol/DiffRecord'
import { type MarkedDiff, markingKindOf, markingTypeOf } from './formatDiffNode'
import type { MarkedDocument } from './MarkedDocument'
import { gatherMergedCells, putBack } from './mergedCells'
import { NODE_ATTRIBUTE } from './serverAttributes'

export const HTML_HIDDEN_NODE_CLASS = 'hidden-node'

/** It stands where a document lacks a row, and is hidden with its difference. */
const BLANK_ROW = 'tr[data-diff-type]'

/** Changes of a whole element. On the side that lacks it they may name a mere neighbour of the placeholder. */
const PLACEHOLDER_TYPES = ['para_insert', 'table_insert', 'para_delete', 'table_delete']

export function showAllNodes({ content, movedCells }: MarkedDocument): void {
  putBack(movedCells)
  show(content.querySelectorAll(`.${HTML_HIDDEN_NODE_CLASS}`))
}

/** Hides everything of the document but the given differences. Of a workbook, whole rows are hidden. */
export function showOnlyDiffNodes(shown: MarkedDocument, diffs: readonly MarkedDiff[]): void {
  const { content, isExcel, movedCells } = shown
  putBack(movedCells)
  for (const node of content.querySelectorAll(`${isExcel ? 'tr' : ''}[${NODE_ATTRIBUTE}], ${BLANK_ROW}`)) {
    node.classList.add(HTML_HIDDEN_NODE_CLASS)
  }
  const named = diffs.flatMap((diff) => shown.nodesOf(diff).map((element) => ({ element, diff })))
  for (const { element, diff } of named) {
    if (isBesideMissingRow(diff, shown.side)) {
      for (const placeholder of shown.marksOf(diff.id)) show(ancestorsOf(placeholder))
      continue
    }
    if (!isPlaceholderNeighbour(element, diff, shown.side)) show([element])
    show(isExcel ? [element.closest('tr') ?? element] : [...element.querySelectorAll('*'), ...ancestorsOf(element)])
  }
  if (!isExcel) {
    showSiblings(named.map(({ element }) => element))
    // beside a changed cell, one with several paragraphs would look empty
    const cells = content.querySelectorAll(`td[${NODE_ATTRIBUTE}]:not(.${HTML_HIDDEN_NODE_CLASS})`)
    for (const cell of cells) showContent(cell)
  }
  for (const { id } of diffs) show(shown.marksOf(id))
  movedCells.push(...gatherMergedCells(shownRowsOf(content)))
  for (const { cell } of movedCells) showContent(cell)
}

/** The rows that are shown, of those parts of tables that have merged cells. */
function shownRowsOf(content: Element): Element[] {
  const rows = [...content.querySelectorAll(`tr:not(.${HTML_HIDDEN_NODE_CLASS})`)]
  const bodies = new Set(rows.map((row) => row.parentElement))
  for (const body of bodies) if (!body?.querySelector('[rowspan]')) bodies.delete(body)
  return rows.filter((row) => {
    if (!bodies.has(row.parentElement)) return false
    // a row of which no cell is shown would still count in its table
    const isEmpty = Array.from(row.children).every(isHidden)
    row.classList.toggle(HTML_HIDDEN_NODE_CLASS, isEmpty)
    return !isEmpty
  })
}

/** Shows a cell, and what it holds unless a part of that is shown already. */
function showContent(cell: Element) {
  const nodes = [...cell.querySelectorAll(`[${NODE_ATTRIBUTE}]`)]
  if (nodes.every(isHidden)) show([cell, ...nodes])
}

/** Goes through each parent's children once: thousands of paragraphs share one. */
function showSiblings(elements: readonly Element[]) {
  const byParent = new Map<Element | null, Set<Element>>()
  for (const element of elements) {
    byParent.set(element.parentElement, (byParent.get(element.parentElement) ?? new Set()).add(element))
  }
  for (const [parent, named] of byParent) {
    const siblings = [...(parent?.children ?? [])].filter((child) => named.size > 1 || !named.has(child))
    show(siblings.filter((sibling) => !sibling.matches(BLANK_ROW)))
  }
}

/** What stands beside a missing row has not changed, and would look like the old version of that row. */
function isBesideMissingRow(diff: MarkedDiff, side: Side): boolean {
  return markingTypeOf(diff).startsWith('line_') && markingKindOf(diff, side) === 'missing'
}

function isPlaceholderNeighbour(element: Element, diff: MarkedDiff, side: Side): boolean {
  if (!PLACEHOLDER_TYPES.includes(markingTypeOf(diff)) || markingKindOf(diff, side) !== 'missing') return false
  const previous = element.previousElementSibling
  return !previous || previous.getAttribute('data-diff-type') === 'no-diff-paragraph'
}

/** An element's ancestors, and all cells of each row among them: without one, the others would change their columns. */
function* ancestorsOf(element: Element): Iterable<Element> {
  for (let parent = element.parentElement; parent; parent = parent.parentElement) {
    yield parent
    if (parent.localName === 'tr') yield* parent.children
  }
}

const isHidden = ({ classList }: Element) => classList.contains(HTML_HIDDEN_NODE_CLASS)

function show(elements: Iterable<Element>) {
  for (const element of elements) element.classList.toggle(HTML_HIDDEN_NODE_CLASS, false)
}
