import type { Side } from '@/session/protocol/DiffRecord'
import { type MarkedDiff, markingKindOf, markingTypeOf } from './formatDiffNode'
import type { MarkedDocument } from './MarkedDocument'
import { NODE_ATTRIBUTE } from './serverAttributes'

export const HTML_HIDDEN_NODE_CLASS = 'hidden-node'

/** Changes of a whole element. On the side that lacks it they may name a mere neighbour of the placeholder. */
const PLACEHOLDER_TYPES = ['para_insert', 'table_insert', 'para_delete', 'table_delete']

export function showAllNodes({ content }: MarkedDocument): void {
  show(content.querySelectorAll(`.${HTML_HIDDEN_NODE_CLASS}`))
}

/** Hides everything of the document but the given differences. Of a workbook, whole rows are hidden. */
export function showOnlyDiffNodes(shown: MarkedDocument, diffs: readonly MarkedDiff[]): void {
  const { content, isExcel } = shown
  for (const node of content.querySelectorAll(`${isExcel ? 'tr' : ''}[${NODE_ATTRIBUTE}]`)) {
    node.classList.add(HTML_HIDDEN_NODE_CLASS)
  }
  const named = diffs.flatMap((diff) => shown.nodesOf(diff).map((element) => ({ element, diff })))
  for (const { element, diff } of named) {
    if (!isPlaceholderNeighbour(element, diff, shown.side)) show([element])
    show(isExcel ? [element.closest('tr') ?? element] : [...element.querySelectorAll('*'), ...ancestorsOf(element)])
  }
  if (!isExcel) showSiblings(named.map(({ element }) => element))
}

/** Goes through each parent's children once: thousands of paragraphs share one. */
function showSiblings(elements: readonly Element[]) {
  const byParent = new Map<Element | null, Set<Element>>()
  for (const element of elements) {
    byParent.set(element.parentElement, (byParent.get(element.parentElement) ?? new Set()).add(element))
  }
  for (const [parent, named] of byParent) {
    show([...(parent?.children ?? [])].filter((child) => named.size > 1 || !named.has(child)))
  }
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

function show(elements: Iterable<Element>) {
  for (const element of elements) element.classList.toggle(HTML_HIDDEN_NODE_CLASS, false)
}
