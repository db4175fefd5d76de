/*
 * Puts marks into the viewer and gives them the look that the current difference calls for. Blocks
 * pass through `addAnnotation`, which adds or updates each one by its id and then sets its data,
 * classes and focus; search highlights are only put in place. Marks singled out on the way are
 * remembered in one set, so that `clearActive` can reset them without going through the pages. The
 * inputs are read at each call, so a later call works with their current values.
 */
import { AnnotationType } from '@viewer/core/viewerUtils'
import type { AnnotationData } from '@viewer/index'
import { checkBoxOverlap } from '@/base/values/boxes'
import type { CompareId, Rect } from '@/session/protocol/DiffRecord'
import type { SearchedHighlight } from '@/store/formatDiff'
import type { BlockIdentificationTools } from '../identification/BlockIdentificationTools'
import { blockToAnnotationData, blockToUnderlineData } from '../identification/blockToAnnotationData'
import { expandPoints, mergeCharBoxes } from '../identification/outlines'
import type { PageHighlights } from '../PdfCompareProps'
import { ANNOTATION_SUB_TYPES, type AnnotationTypeEntry } from './annotationTypes'
import { toggleHoverIcons } from './operationIcons'
import type { Mark, PageAnnotation, PageAnnotations } from './PageAnnotation'

export interface MarkInputs {
  pageAnnotations?: PageAnnotations
  annotationTypes?: readonly AnnotationTypeEntry[]
  /** The ids of the current difference's marks. Read when marks are drawn; a change alone redraws nothing. */
  annotationActived?: readonly string[]
  compareId?: CompareId
  highlightData?: PageHighlights
  /** Every box of changed text is underlined while it is not active. */
  enableUnderlineShowAllDiff?: boolean
}

const {
  underLineAnnotationSubType: UNDERLINE,
  recheckSquareAnnotationSubType: RECHECK,
  highlightAnnotationSubType: HIGHLIGHT,
} = ANNOTATION_SUB_TYPES

/** Draws the marks of one document, a page at a time. Pages count from 0. */
export class PageMarks {
  /** The active marks, and their underlines, which are hidden meanwhile. */
  readonly #singledOut = new Set<Mark>()

  constructor(
    private readonly tools: BlockIdentificationTools,
    private readonly inputs: Readonly<MarkInputs>,
  ) {}

  drawPage(page: number): void {
    this.refreshPage(page)
    // Highlights skip `#dress`: they get no data, state or focus.
    for (const highlight of this.inputs.highlightData?.[page] ?? []) this.highlight(highlight, HIGHLIGHT)
  }

  /**
   * Adds and updates only. Marks that have dropped out of the inputs are not taken away here.
   */
  refreshPage(page: number): void {
    this.addAnnotation(this.inputs.pageAnnotations?.[page] ?? [])
  }

  /** Gives each block's element; none where its page is not drawn. */
  addAnnotation(blocks: readonly PageAnnotation[]): (Mark | undefined)[] {
    const activeIds = new Set(this.inputs.annotationActived)
    // The boxes met so far in this call. Of two that overlap, the first stays as it is and the
    // later one gets `on-other-box`, so the order of the blocks matters.
    const boxes: Readonly<Rect>[] = []
    return blocks.map((block) => {
      const isActive = activeIds.has(block.id)
      if (this.inputs.enableUnderlineShowAllDiff && block.type === 'diff-box') {
        // The underline needs an id of its own, or `#put` would take it and the box for the same
        // mark. It is dressed with the box's data but in the opposite state: hidden while the box
        // is active.
        const twin = this.#put(blockToUnderlineData({ ...block, id: block.id + UNDERLINE, type: UNDERLINE }))
        if (twin) this.#dress(twin, block, isActive && 'hidden')
      }
      const mark = this.#put(blockToAnnotationData(block))
      if (mark) this.#dress(mark, block, isActive && 'active')
      if (block.type.startsWith('diff-box')) {
        // Toggled rather than added, so an updated mark that no longer overlaps another loses the
        // class.
        mark?.container.classList.toggle(
          'on-other-box',
          boxes.some((box) => checkBoxOverlap(box, block.outline)),
        )
        boxes.push(block.outline)
      }
      return mark
    })
  }

  clearActive(): void {
    // The set holds active boxes and hidden underlines alike, so both classes are removed from
    // each.
    for (const mark of this.#singledOut) mark.removeClass('active', 'hidden')
    this.#singledOut.clear()
  }

  /**
   * Underlines and recheck squares count without being registered; other types must be listed in
   * `annotationTypes`.
   */
  isDifference({ customType }: Mark): boolean {
    if (customType === UNDERLINE || customType === RECHECK) return true
    return this.inputs.annotationTypes?.some((entry) => entry.customType === customType) ?? false
  }

  highlight({ id, page, chars }: SearchedHighlight, customType: string): Mark | undefined {
    const rect = mergeCharBoxes(chars)
    // An empty outline leaves nothing to draw.
    if (rect.length === 0) return undefined
    const kind = { annotationType: AnnotationType.Highlight, customType }
    return this.#put({ ...kind, id, rect, quadPoints: expandPoints(chars), pageNumber: page + 1 })
  }

  /**
   * Goes by the id: a record that the viewer already holds is updated, so drawing a page again
   * does not double its marks.
   */
  #put(record: AnnotationData): Mark | undefined {
    const { tools } = this
    const [mark] = tools.viewer.annotationManager.has(record.id) ? tools.updateBlock(record) : tools.addBlock(record)
    return mark ?? undefined
  }

  #dress(mark: Mark, { data }: PageAnnotation, state: 'active' | 'hidden' | false): void {
    mark.customData = data
    // An id is a number or a text, depending on whether it came from the server or from the address.
    if (data?.compareId !== undefined && String(data.compareId) !== String(this.inputs.compareId)) {
      mark.addClass('other-compare-result')
    }
    // Other marks keep their data and the class above, but take no state, even if their id is
    // active.
    if (!this.isDifference(mark)) return
    const { classList } = mark.container
    // Both classes are set outright, so a mark that was active before loses that state when
    // dressed again without one.
    classList.toggle('active', state === 'active')
    classList.toggle('hidden', state === 'hidden')
    if (state) this.#singledOut.add(mark)
    // A mark with `keep-focus` keeps its hover icons through an update.
    const hasFixedIcons = toggleHoverIcons(mark, classList.contains('keep-focus'))
    // Focus is only ever switched on here; `HoverFocus` takes it away when the pointer leaves.
    if (hasFixedIcons || data?.isAlwaysShowControlBar) mark.focus = true
  }
}
