import { takeAnswer, withBytes } from './commands/memory'
import type { PageRect } from './ElementBlockInfo'
import type { EnginePage } from './EnginePage'
import type { ExecuteContext } from './ExecuteContext'

/** The two text models of a page: the engine's plain one, and the layout text in reading order. */
export class EngineTextPage {
  /** The engine text page. */
  ptr?: number
  /** The layout text page. */
  tormelPtr?: number

  constructor(readonly page: EnginePage) {}

  load(context: ExecuteContext): number {
    this.ptr ||= context.FPDF.loadTextPage(this.page.load(context))
    return this.ptr
  }

  loadTormelPageText(useRoughElement: boolean, context: ExecuteContext): number {
    this.tormelPtr ||= this.#buildLayoutText(useRoughElement, context)
    return this.tormelPtr
  }

  /** Closes the layout text page. */
  closePdfiumTextPage({ FPDF }: ExecuteContext) {
    if (this.tormelPtr) FPDF.closeLayoutTextPage(this.tormelPtr)
    this.tormelPtr = undefined
  }

  destroy(context: ExecuteContext) {
    this.closePdfiumTextPage(context)
    if (this.ptr) context.FPDF.closeTextPage(this.ptr)
    this.ptr = undefined
  }

  /** From the blocks that the viewer has set, else from those that the engine finds, else from none. */
  #buildLayoutText(useRoughElement: boolean, context: ExecuteContext): number {
    const { module, FPDF } = context
    const { elementBlocks, pageBlockOutlines, doc } = this.page
    const layoutPage = this.page.loadTormelPage(context)

    if (elementBlocks.length > 0) {
      const withOutlines = (outlines: PageRect[], use: (ptr: number) => number) =>
        outlines.length > 0 ? withBytes(module, new Uint8Array(new Float64Array(outlines.flat()).buffer), use) : use(0)
      return withOutlines(elementBlocks, (blocks) =>
        withOutlines(pageBlockOutlines, (pageBlocks) =>
          FPDF.loadLayoutTextPage(
            layoutPage,
            blocks,
            elementBlocks.length,
            pageBlocks,
            pageBlockOutlines.length,
            false,
          ),
        ),
      )
    }
    if (!useRoughElement) return FPDF.loadLayoutTextPage(layoutPage, 0, 0, 0, 0, false)

    const source = FPDF.getRoughBlockSource(doc.loadTormelDoc(context))
    return takeAnswer(
      module,
      (countCell) => FPDF.getRoughBlocks(layoutPage, countCell, source),
      (blocks, floatCount) => FPDF.loadLayoutTextPage(layoutPage, blocks, floatCount / 4, 0, 0, true),
    )
  }
}
