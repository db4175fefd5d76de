import type { IndexPair } from '@engine/commands/results'
import type { AnnotationWidget } from '@viewer/annotations/AnnotationWidget'
import { hasText } from '@viewer/annotations/selection/TextPageView'
import { getPointInLayer } from '@viewer/annotations/trackDrag'
import type { PdfViewerApp } from '@viewer/application/PdfViewerApp'
import type { AnnotationData } from '@viewer/core/annotationRecords'
import { requirePageView } from '@viewer/core/pageAccess'
import type { PageTextQueries } from '@viewer/core/pageText/PageTextQueries'
import { type Point, toPagePoint } from '@viewer/core/viewerUtils'
import type { TextDiffUIService as DrawerService } from '@viewer/tools/drawing/TextDiffUIService'
import { debounce } from 'lodash-es'
import { createFrame } from './createFrame'
import type { Paragraph } from './Paragraph'
import { type EditContext, findRecord, getParagraphKey, saveEdit, withSingleSpaces } from './paragraphRecords'
import { readParagraph } from './readParagraph'
import type { TextDiffAnnotationRender } from './TextDiffAnnotationRender'
import { TextEditBoxWidget } from './TextEditBoxWidget'
import { mapIndexToEdited, splitEditableText } from './textChanges'

/** The pause in typing after which the text is stored, in milliseconds. */
const SAVE_DELAY = 300

interface FramedParagraph {
  frame: AnnotationWidget
  page: PageTextQueries
  indexes: IndexPair
  paragraph: Paragraph
}

const toPlace = (pageNumber: number, indexes?: Readonly<IndexPair>) => `${pageNumber}:${indexes}`

/** Frames the paragraph under the pointer, opens the edit box for it, and stores what is typed there. */
export class TextDiffUIService implements DrawerService {
  #framed?: FramedParagraph
  /** The paragraph last asked for, framed or still being read. An answer for any other comes too late. */
  #wanted?: { place: string }
  /** The opening of the edit box last asked for. An older one comes too late. */
  #opening?: object
  #box?: TextEditBoxWidget
  readonly #save = debounce((context: EditContext, text: string) => saveEdit(this.app, context, text), SAVE_DELAY)

  constructor(
    private readonly app: PdfViewerApp,
    private readonly marks: TextDiffAnnotationRender,
  ) {}

  get currentFrame(): AnnotationWidget | undefined {
    return this.#framed?.frame
  }

  async identifyText(pageNumber: number, indexes: IndexPair): Promise<AnnotationWidget | undefined> {
    const place = toPlace(pageNumber, indexes)
    if (indexes[0] < 0 || place === this.#wanted?.place) return undefined
    const request = { place }
    this.#wanted = request
    if (this.#framed && place === toPlace(this.#framed.frame.pageNumber, this.#framed.indexes)) return undefined
    try {
      const pageView = await requirePageView(this.app, pageNumber)
      if (!hasText(pageView)) return undefined
      const page = pageView.pdfPage
      const paragraph = await readParagraph(page, indexes)
      if (this.#wanted === request && paragraph.lines.length) return this.#showFrame(page, indexes, paragraph)
    } catch (error) {
      if (this.#wanted !== request) return undefined
      this.#wanted = undefined
      console.error('The paragraph could not be read', error)
    }
    return undefined
  }

  /** Frames a paragraph for the list, whichever tool is chosen. */
  async showEditBox(pageNumber: number, indexes: IndexPair): Promise<void> {
    await this.identifyText(pageNumber, indexes)
  }

  /** Takes the frame away when its record is left, unless the tool for editing text lets the pointer move it on. */
  leave({ pageNumber, indexes }: AnnotationData): void {
    if (!this.#isToolChosen && this.#wanted?.place === toPlace(pageNumber, indexes)) this.destroyEditingTextAnnot()
  }

  /** Opens the box for the framed paragraph, with the caret at `point`. */
  async handleEditText(frame: AnnotationWidget, point?: Point): Promise<void> {
    if (this.#framed?.frame !== frame) return
    const framed = this.#framed
    const { page, paragraph, indexes } = framed
    const request = {}
    this.#opening = request
    try {
      const [blocks, nearest] = await Promise.all([
        page.getTextElementBlocks(),
        // A click behind a short line is far from its last character.
        point && page.getNearPointExactIndexes(...point, paragraph.rect[2] - paragraph.rect[0]),
      ])
      if (this.#opening !== request) return
      const { pageNumber } = frame
      const { rect, text: originalText } = paragraph
      const context = { pageNumber, indexes, rect, originalText, markedId: getParagraphKey(pageNumber, rect, blocks) }
      this.#openBox(framed, context, nearest && paragraph.getOffset(nearest[0]))
    } catch (error) {
      if (this.#opening === request) console.error('The paragraph could not be opened for editing', error)
    }
  }

  checkHighlightMark(pageNumber: number, point: Point): void {
    this.marks.checkHighlightMark(pageNumber, point)
  }

  cancelHighlightMarks(): void {
    this.marks.cancelHighlightMarks()
  }

  hiddenTextInputWidget(): void {
    this.#opening = undefined
    this.#save.flush()
    this.#box?.hide()
  }

  destroyEditingTextAnnot(): void {
    this.#wanted = undefined
    this.#removeFrame()
  }

  /** Ends all that belongs to a document. */
  reset(): void {
    this.#save.cancel()
    this.#opening = undefined
    this.destroyEditingTextAnnot()
    this.#box?.destroy()
    this.#box = undefined
  }

  get #isToolChosen(): boolean {
    return this.app.UIManager.parentAnnotType === 'TextDiff'
  }

  #showFrame(page: PageTextQueries, indexes: IndexPair, paragraph: Paragraph): AnnotationWidget {
    this.#removeFrame()
    const place = { pageNumber: page.pageNumber, indexes, rect: paragraph.rect }
    const frame = createFrame(this.app, place, () => this.handleEditText(frame))
    // The tool, where it is chosen, hears this click itself, also one on a mark that lies above the frame.
    frame.dom.addEventListener('click', (event) => {
      const layer = this.app.getPageLayer(frame.pageNumber)
      if (this.#isToolChosen || !layer) return
      void this.handleEditText(frame, toPagePoint(frame.viewportInfo, getPointInLayer(event, layer.div)))
    })
    this.#framed = { frame, page, indexes, paragraph }
    return frame
  }

  #removeFrame(): void {
    if (this.#framed) this.app.UIManager.removeWidget(this.#framed.frame)
    this.#framed = undefined
  }

  /** `clickedOffset` counts the code points of the page's text. */
  #openBox({ frame, paragraph }: FramedParagraph, context: EditContext, clickedOffset?: number): void {
    // What was typed last, here or in another paragraph, is in its record before the box gets a new text.
    this.#save.flush()
    const record = findRecord(this.app, context)
    if (record?.el) record.el.focus = true
    else this.app.UIManager.cancelFocusAnnots()

    const { originalText } = context
    const { diffTextList = [originalText, originalText] } = record?.data ?? {}
    const editedText = withSingleSpaces(diffTextList, originalText)[1]
    const { editableText: value, tailUneditableText } = splitEditableText(editedText)
    const pageText = splitEditableText(originalText).editableText
    const caret = clickedOffset === undefined ? 0 : mapIndexToEdited(pageText, value, clickedOffset)
    const cursorPos = [...value].slice(0, caret).join('').length
    const textIndent = paragraph.indent ? `${paragraph.indent}em` : ''
    this.#box ??= new TextEditBoxWidget(this.app, () => this.#save.flush())
    this.#box.render(frame.data, { markedId: context.markedId, value, cursorPos, textIndent }, (text) =>
      this.#save(context, text + tailUneditableText),
    )
  }
}
