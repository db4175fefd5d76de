import type { DiffId, HtmlDiffNode, Side } from '@/session/protocol/DiffRecord'
import { formatDiffNode, type MarkedDiff, markingKindOf } from './formatDiffNode'
import { type MovedCell, putBack } from './mergedCells'
import { NODE_ATTRIBUTE } from './serverAttributes'
import { ANCHOR_ATTRIBUTE, BLOCK_ATTRIBUTE, indexByToken, MARK_ATTRIBUTE } from './tokenAttributes'

/** One side's document in the page. Finds nodes and marks by index: the strip asks for thousands in a row. */
export class MarkedDocument {
  readonly #nodes = new Map<string | null, HTMLElement>()
  /** By attribute, then by difference. Built when first asked for and dropped by any marking. */
  readonly #marks = new Map<string, Map<string, HTMLElement[]>>()
  /** By class, the elements that `addClass` gave it to. */
  readonly #classed = new Map<string, Set<Element>>()
  /** The merged cells that stand elsewhere while rows are hidden. */
  readonly movedCells: MovedCell[] = []

  constructor(
    readonly content: HTMLElement,
    readonly side: Side,
    readonly isExcel: boolean,
  ) {
    for (const element of content.querySelectorAll<HTMLElement>(`[${NODE_ATTRIBUTE}]`)) {
      const id = element.getAttribute(NODE_ATTRIBUTE)
      if (!this.#nodes.has(id)) this.#nodes.set(id, element)
    }
  }

  readonly findNode = (nodeId: HtmlDiffNode['node_id']): HTMLElement | undefined => this.#nodes.get(String(nodeId))

  /** The elements that a difference names on this side. */
  nodesOf(diff: MarkedDiff): HTMLElement[] {
    return (diff[this.side] ?? []).flatMap(({ node_id }) => this.findNode(node_id) ?? [])
  }

  /** Marks those of the differences that are not marked yet, and tells whether there were any. */
  mark(diffs: readonly MarkedDiff[]): boolean {
    const { content, side, isExcel, findNode } = this
    const unmarked = diffs.filter((diff) => !this.#isMarked(diff))
    if (unmarked.length === 0) return false
    // a blank row makes merged cells higher, as they are in the document
    putBack(this.movedCells)
    for (const diff of unmarked) formatDiffNode(content, { side, isExcel, findNode }, diff)
    this.#marks.clear()
    return true
  }

  #isMarked(diff: MarkedDiff): boolean {
    const { id } = diff
    const kind = markingKindOf(diff, this.side)
    const lacksBlock = (kind === 'text' || kind === 'equal') && this.blocksOf(id).length === 0
    return this.marksOf(id).length > 0 && this.anchorOf(id) !== undefined && !lacksBlock
  }

  marksOf(id: DiffId): readonly HTMLElement[] {
    return this.#carriers(MARK_ATTRIBUTE, id)
  }

  blocksOf(id: DiffId): readonly HTMLElement[] {
    return this.#carriers(BLOCK_ATTRIBUTE, id)
  }

  anchorOf(id: DiffId): HTMLElement | undefined {
    return this.#carriers(ANCHOR_ATTRIBUTE, id).at(0)
  }

  /** Where a difference's line ends and what is scrolled to. In an anchor too high for its pane that is the first mark. */
  focusOf(id: DiffId): HTMLElement | undefined {
    const anchor = this.anchorOf(id)
    const isHigh = anchor && anchor.clientHeight > this.content.clientHeight / 2
    return (isHigh && this.marksOf(id).find((mark) => anchor.contains(mark))) || anchor
  }

  addClass(element: Element, name: string): void {
    element.classList.add(name)
    this.#classed.set(name, (this.#classed.get(name) ?? new Set()).add(element))
  }

  /** Takes back what `addClass` gave, without searching the document: this runs at every step. */
  clearClass(name: string): void {
    for (const element of this.#classed.get(name) ?? []) element.classList.remove(name)
    this.#classed.delete(name)
  }

  #carriers(attribute: string, id: DiffId): readonly HTMLElement[] {
    const index = this.#marks.get(attribute) ?? indexByToken(this.content, attribute)
    this.#marks.set(attribute, index)
    return index.get(String(id)) ?? []
  }
}
