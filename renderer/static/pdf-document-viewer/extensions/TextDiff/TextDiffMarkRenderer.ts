import type { TextDiffAnnotationElement } from '@viewer/annotations/textDiff/TextDiffAnnotationElement'
import { PageTextQueries } from '@viewer/core/pageText/PageTextQueries'
import { createSvgElement, generateHexId, toPagePoint, toViewPoint, type ViewportInfo } from '@viewer/core/viewerUtils'
import { debounce } from 'lodash-es'
import { MarkPainter } from './MarkPainter'
import type { Paragraph } from './Paragraph'
import { withSingleSpaces } from './paragraphRecords'
import { planMarks } from './planMarks'
import { readParagraph } from './readParagraph'
import { MarkStateClass, type TextDiffAnnotationRender } from './TextDiffAnnotationRender'
import type { TextDiffPageMarks } from './TextDiffPageMarks'
import { computeTextChanges, splitEditableText } from './textChanges'

/** In milliseconds. Storing a record and drawing its page each ask for the marks; a burst gives one drawing. */
const DRAWING_DELAY = 10

/** Shows one edited paragraph as proofreading marks, in the SVG of its annotation. */
export class TextDiffMarkRenderer {
  readonly #closed: AbortSignal
  #known?: { range: string; paragraph: Paragraph }
  #marks: SVGElement[] = []

  constructor(
    private readonly annot: TextDiffAnnotationElement,
    private readonly scheduler: TextDiffAnnotationRender,
  ) {
    this.#closed = scheduler.closed
    annot.addClass('shows-proofread-marks')
  }

  drawing(): void {
    const { id, data } = this.annot
    const content = JSON.stringify([data.indexes, data.diffTextList])
    this.#redrawLater(this.scheduler.requestRelease(id, content, () => this.drawing()))
  }

  readonly #redrawLater = debounce((isReleased: boolean): void => {
    const { annot, scheduler } = this
    if (this.#closed.aborted || annot.destroyed) return
    scheduler.runTask(annot.pageNumber, (page) => this.#redraw(page, isReleased))
  }, DRAWING_DELAY)

  /** The old marks stay in sight until all new ones are ready, but not while these wait to be released. */
  async #redraw(page: TextDiffPageMarks, isReleased: boolean): Promise<void> {
    page.removeAnnotOldMarks(this.annot.id)
    const marks = isReleased ? await this.#paintMarks(page) : []
    for (const mark of this.#marks) mark.remove()
    this.annot.widget.svg.append(...marks)
    this.#marks = marks
  }

  async #paintMarks(page: TextDiffPageMarks): Promise<SVGElement[]> {
    const { annot } = this
    const { diffTextList } = annot.data
    if (!diffTextList || diffTextList[0] === diffTextList[1]) return []
    const paragraph = await this.#readParagraph()
    if (!paragraph?.lines.length) return []
    // With its line feed, a change at the paragraph's end would be merged into a replacement of that.
    const [pageText, editedText] = withSingleSpaces(diffTextList, paragraph.text).map(
      (text) => splitEditableText(text).editableText,
    )

    const { outline, outlineViewportInfo: view } = annot.widget
    const painter = new MarkPainter(paragraph, page, view.scale, getComputedStyle(annot.container))
    const transform = getTransform(painter.view, view, outline[0], outline[1])
    const marks: SVGElement[] = []
    for (const spec of planMarks(computeTextChanges(pageText, editedText), (at) => paragraph.lineAt(at).start)) {
      const { elements, info } = await painter.paint(spec)
      const mark = createSvgElement('g', 'text-diff-mark', `${spec.changeType}-mark`)
      mark.dataset.id = generateHexId()
      mark.classList.toggle(MarkStateClass.OVERLAPPED_MARK, page.record(annot.id, mark.dataset.id, info))
      mark.setAttribute('transform', transform)
      mark.append(...elements)
      marks.push(mark)
    }
    return marks
  }

  async #readParagraph(): Promise<Paragraph | undefined> {
    const { baseIndexes, parameters } = this.annot
    const range = String(baseIndexes)
    if (this.#known?.range !== range && parameters.pdfPage instanceof PageTextQueries) {
      this.#known = { range, paragraph: await readParagraph(parameters.pdfPage, baseIndexes) }
    }
    return this.#known?.paragraph
  }
}

/** From the pixels of one view of a page to those of another at the same zoom, counted from (left, top) there. */
function getTransform(from: ViewportInfo, to: ViewportInfo, left: number, top: number): string {
  const [x, y] = toViewPoint(to, toPagePoint(from, [0, 0]))
  return `translate(${x - left},${y - top}) rotate(${to.rotation - from.rotation})`
}
