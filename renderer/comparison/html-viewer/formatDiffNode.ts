import type { DiffRecord, HtmlDiffNode, Side } from '@/session/protocol/DiffRecord'
import type { TypedRecord } from '@/store/differenceTypes'
import { cellsOver } from './mergedCells'
import { NODE_ATTRIBUTE, sheetOf } from './serverAttributes'
import { ANCHOR_ATTRIBUTE, appendTokenAttribute, BLOCK_ATTRIBUTE, MARK_ATTRIBUTE } from './tokenAttributes'
import { wrapText } from './wrapText'

/** What marking reads of a difference. */
export type MarkedDiff = Pick<DiffRecord & TypedRecord, 'id' | 'type' | 'sentType' | 'after' | 'left' | 'right'>

export interface MarkingOptions {
  side: Side
  isExcel: boolean
  /** Finds a node faster than a search of the document does; for marking many differences. */
  findNode?: (nodeId: HtmlDiffNode['node_id']) => Element | undefined
}

/** "removed": only this document has the element. "missing": only the other one has it. */
type MarkingKind = 'text' | 'removed' | 'missing' | 'equal'

/** One node of a difference, found in the document. */
interface Target {
  diff: MarkedDiff
  node: HtmlDiffNode
  element: Element
  /** Gives an element the attributes of a mark of this difference. */
  mark: <Marked extends Element>(element: Marked, type?: string) => Marked
}

/** What a difference does to the text. Its `type` may say only of what sort it is, such as "punctuation". */
export const markingTypeOf = ({ sentType, type }: MarkedDiff) => sentType ?? type

export function markingKindOf(diff: MarkedDiff, side: Side): MarkingKind | undefined {
  const type = markingTypeOf(diff)
  if (/replace|change|^chars_(delete|insert)$/.test(type)) return 'text'
  if (type.includes(side === 'left' ? 'delete' : 'insert')) return 'removed'
  if (type.includes(side === 'left' ? 'insert' : 'delete')) return 'missing'
  return type === 'equal' ? 'equal' : undefined
}

/** Functions that each mark one node and give the element at which a line to that node would end. */
const MARKERS: Record<MarkingKind, (target: Target) => Element> = {
  text: markTextChange,
  removed: ({ element, mark }) => mark(element),
  missing: insertPlaceholder,
  equal: markEqual,
}

/** Writes one side of a difference into the document that `content` holds. Nodes that it lacks are skipped. */
export function formatDiffNode(content: Element, options: MarkingOptions, diff: MarkedDiff): void {
  const { side, isExcel, findNode = (nodeId) => searchNode(content, nodeId) } = options
  const kind = markingKindOf(diff, side)
  const nodes = diff[side]
  if (!kind || !Array.isArray(nodes)) return

  const anchors = nodes.flatMap((node) => {
    const element = findNode(node.node_id)
    if (!element) return []
    const sheet = isExcel ? sheetOf(element) : undefined
    const mark: Target['mark'] = (marked, type) => {
      marked.setAttribute(MARK_ATTRIBUTE, String(diff.id))
      if (type) marked.setAttribute('data-diff-type', type)
      if (sheet) marked.setAttribute('data-table-sheet', sheet)
      return marked
    }
    return [MARKERS[kind]({ diff, node, element, mark })]
  })

  const isText = kind === 'text' || kind === 'equal'
  const anchor = side === 'left' && isText ? anchorOnLeft(anchors) : anchors.at(0)
  if (anchor) appendTokenAttribute(anchor, ANCHOR_ATTRIBUTE, diff.id)
}

/** On the left, the last of several cells in a row is nearest to the strip. Of anything else the first one counts. */
function anchorOnLeft(anchors: readonly Element[]): Element | undefined {
  const cellOf = (anchor?: Element) => anchor?.closest('td, th')
  const row = cellOf(anchors.at(0))?.parentElement
  const lastCell = cellOf(anchors.findLast((anchor) => cellOf(anchor)?.parentElement === row))
  return anchors.find((anchor) => cellOf(anchor) === lastCell)
}

function searchNode(content: Element, nodeId: HtmlDiffNode['node_id']): Element | undefined {
  return content.querySelector(`[${NODE_ATTRIBUTE}="${CSS.escape(String(nodeId))}"]`) ?? undefined
}

function markTextChange(target: Target): Element {
  const { node, element, mark } = target
  if (node.highlights?.length) markRanges(target)
  else {
    const marker = mark(document.createElement('span'), 'no-text-diff')
    if (element.localName === 'span') putBeside(element, marker, node.after)
    else putInside(element, marker, node.after)
  }
  return tagBlock(target)
}

function markEqual(target: Target): Element {
  const { diff, node, element } = target
  const marks = element.querySelectorAll(`[${MARK_ATTRIBUTE}]`)
  if (marks.length === 0) markRanges(target)
  else if (node.highlights?.length) for (const mark of marks) appendTokenAttribute(mark, MARK_ATTRIBUTE, diff.id)
  return tagBlock(target)
}

function markRanges({ node, element, mark }: Target) {
  for (const range of node.highlights ?? []) {
    wrapText(element, range, (text) => mark(document.createElement('span'), text.trim() ? undefined : 'no-text-diff'))
  }
}

function tagBlock({ diff, element }: Target): Element {
  const block = (element.localName === 'span' && element.parentElement) || element
  appendTokenAttribute(block, BLOCK_ATTRIBUTE, diff.id)
  return block
}

function insertPlaceholder({ diff, node, element, mark }: Target): Element {
  const [subject] = markingTypeOf(diff).split('_')
  const afterInTable = subject === 'table' ? diff.after : node.after
  if (element.localName === 'tr')
    return putBlankRow(element, mark(createLike('tr', element, ['style']), 'no-diff-tr'), afterInTable)

  const span = document.createElement('span')
  if (element.localName === 'table') return putInTurn(element, mark(span, `no-diff-${subject}`), afterInTable)
  const put = element.matches('td, th') ? putInside : putInTurn
  return put(element, mark(span, 'no-diff-paragraph'), diff.after)
}

/**
 * Puts a blank row, as wide as its neighbour, where a row is missing. A merged cell that goes over the place goes over the
 * blank row, too: otherwise the last row beside it would have its cells in other columns. One that ends above the place
 * doesn't, for what is missing may well be the first row of the next group.
 */
function putBlankRow(neighbour: Element, blank: Element, after: boolean | undefined): Element {
  const cells = cellsOver(neighbour)
  let beside = neighbour
  // merged cells fill the rows that have none of their own, and would fill a blank row among these
  while (after && beside.nextElementSibling?.childElementCount === 0) beside = beside.nextElementSibling
  putInTurn(beside, blank, after)

  const below = blank.nextElementSibling
  const goingOn = new Set(below && cellsOver(below).filter((cell) => cell.parentElement !== below))
  for (const cell of cells) {
    if (goingOn.has(cell)) cell.rowSpan++
    else blank.append(createLike('td', cell, ['style', 'colspan']))
  }
  return blank
}

function createLike(name: string, model: Element, attributes: readonly string[]): Element {
  const element = document.createElement(name)
  for (const attribute of attributes) {
    const value = model.getAttribute(attribute)
    if (value !== null) element.setAttribute(attribute, value)
  }
  return element
}

function putBeside(element: Element, added: Element, after: boolean | undefined): Element {
  element.insertAdjacentElement(after ? 'afterend' : 'beforebegin', added)
  return added
}

/** Puts a placeholder beside an element, and behind those that follow it: their differences come first. */
function putInTurn(element: Element, placeholder: Element, after: boolean | undefined): Element {
  let last = element
  while (after && last.nextElementSibling?.matches('[data-diff-type^="no-diff-"]')) last = last.nextElementSibling
  return putBeside(last, placeholder, after)
}

function putInside(element: Element, added: Element, after: boolean | undefined): Element {
  element.insertAdjacentElement(after ? 'beforeend' : 'afterbegin', added)
  return added
}
