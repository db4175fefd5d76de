import { readPageAnnotations } from './annotationObjects'
import type { AnnotationData } from './annotationRecords'
import { EngineInternalRenderTask } from './EngineInternalRenderTask'
import type { EngineRenderTask } from './EngineRenderTask'
import type { EngineViewerApp } from './EngineViewerApp'
import type { PDFPageProxy } from './library/pdfLibrary'
import { PageTextQueries } from './pageText/PageTextQueries'
import { RenderEngine } from './RenderEngine'
import type { TextService } from './SelectTextService'
import type { TormelTransport } from './TormelTransport'

/** Shared by all pages of a document. */
export interface PageProxyContext {
  app: EngineViewerApp
  transport: TormelTransport | null
  renderEngine?: string
}

type EngineContext = PageProxyContext & { transport: TormelTransport }

/** The PDF library's page, with its image, annotations and text coming from the engine. */
export class TormelPageProxy extends PageTextQueries {
  readonly context: EngineContext
  #isScanned?: boolean

  constructor(context: EngineContext, page: PDFPageProxy) {
    super(page)
    this.context = context
  }

  get app(): EngineViewerApp {
    return this.context.app
  }

  get pdfiumTransport(): TormelTransport {
    return this.context.transport
  }

  /** Asked each time: an extension may take a page over once it has recognised its characters. */
  get selectTextService(): TextService {
    return this.app.selectTextService(this.pageIndex)
  }

  /** Fills the whole canvas with the page, turned as the viewport says. */
  override render({
    canvas,
    canvasContext,
    viewport,
    intent,
  }: Parameters<PDFPageProxy['render']>[0]): EngineRenderTask {
    const target = canvas ?? canvasContext?.canvas
    if (!target) throw new Error('A page needs a canvas to be drawn on')
    const drawing = new EngineInternalRenderTask(this.app, this.pdfiumTransport, {
      canvas: target,
      pageIndex: this.pageIndex,
      // the viewport's rotation includes the page's own, which the engine applies by itself
      rotation: (viewport.rotation - this.rotate + 720) % 360,
      forPaper: intent === 'print',
    })
    // the caller gets to set the task's handlers first
    queueMicrotask(() => drawing.initializeGraphics())
    return drawing.task
  }

  async getPdfiumAnnotations(): Promise<AnnotationData[]> {
    if (this.app.AppOptions.get('disableDocAnnotation')) return []
    const objects = await this.pdfiumTransport.getPageAnnotations(this.pageIndex)
    const [x0, y0, x1, y1] = this.view
    return readPageAnnotations(objects, this.pageNumber, [x0, y0, x1, y1])
  }

  override getAnnotations(): Promise<AnnotationData[]> {
    return this.getPdfiumAnnotations()
  }

  override cleanup(resetStats = false): boolean {
    // it only frees memory, which a worker that has ended has done already
    this.pdfiumTransport.cleanup(this.pageIndex).catch(() => {})
    return super.cleanup(resetStats)
  }

  async isScanned(): Promise<boolean> {
    this.#isScanned ??= await this.pdfiumTransport.getPageScannedResult(this.pageIndex)
    return this.#isScanned
  }
}

export function createPDFPageProxy(context: PageProxyContext, page: PDFPageProxy): PDFPageProxy {
  const { app, transport, renderEngine } = context
  if (!transport || renderEngine === RenderEngine.PDFJS) return Object.assign(page, { app, pdfiumTransport: transport })
  return new TormelPageProxy({ ...context, transport }, page)
}
