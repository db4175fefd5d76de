import { awaitFreeFrame } from './awaitFreeFrame'
import { EngineRenderTask } from './EngineRenderTask'
import type { EngineViewerApp } from './EngineViewerApp'
import { RenderingCancelledException } from './library/pdfLibrary'
import type { TormelTransport } from './TormelTransport'
import { createCapability } from './viewerUtils'

export type RenderingApp = Pick<
  EngineViewerApp,
  'AppOptions' | 'imageCache' | 'renderStack' | 'rendering' | 'layers' | 'destroyed' | 'readAnnotationsForPaper'
>

export interface RenderTarget {
  /** What is drawn on. Its size in pixels is the image's. */
  canvas: HTMLCanvasElement
  pageIndex: number
  /** Degrees on top of the page's own rotation. */
  rotation: number
  /** With the annotations on it, which the screen shows above the image. */
  forPaper: boolean
}

/** One request to draw a page. A viewer's engine draws one image at a time, the newest request first. */
export class EngineInternalRenderTask {
  static readonly canvasInUse = new WeakSet<HTMLCanvasElement>()

  readonly capability = createCapability()
  readonly task = new EngineRenderTask(this)
  cancelled = false
  #holdsCanvas = false

  constructor(
    private readonly app: RenderingApp,
    private readonly transport: Pick<TormelTransport, 'getImageData' | 'closed'>,
    private readonly target: RenderTarget,
  ) {
    // whoever cancels a task need not wait for it
    this.capability.promise.catch(() => {})
  }

  initializeGraphics() {
    if (this.cancelled) return
    const { canvas, pageIndex, rotation, forPaper } = this.target
    if (EngineInternalRenderTask.canvasInUse.has(canvas)) {
      this.#fail(
        new Error(
          'Cannot use the same canvas during multiple render() operations. ' +
            'Use different canvas or ensure previous operations were cancelled or completed.',
        ),
      )
      return
    }
    EngineInternalRenderTask.canvasInUse.add(canvas)
    this.#holdsCanvas = true

    const { width, height } = canvas
    const key = [pageIndex, width, height, rotation].join('_')
    const cached = forPaper ? undefined : this.app.imageCache.get(key)
    if (cached) {
      this.#draw(cached)
      return
    }
    this.app.renderStack.push(() => this.#requestImage(key, width, height))
    if (!this.app.rendering) this.#runStack()
  }

  /** A request that the engine already works on goes on, and its image is cached, but not drawn. */
  cancel(error?: Error) {
    if (this.capability.settled) return
    this.cancelled = true
    this.#fail(error ?? new RenderingCancelledException(`Rendering cancelled, page ${this.target.pageIndex + 1}`))
  }

  async #runStack() {
    const { app } = this
    for (let job = app.renderStack.pop(); job; job = app.renderStack.pop()) {
      app.rendering = true
      await job()
      app.rendering = false
    }
  }

  async #requestImage(key: string, width: number, height: number) {
    if (this.cancelled) return
    const { app, transport } = this
    const { pageIndex: index, rotation, forPaper } = this.target
    const { layers } = app
    try {
      const watermark = app.AppOptions.get('watermark') ?? 0
      const annotations = forPaper ? await app.readAnnotationsForPaper(index) : undefined
      const request = { index, width, height, rotation, devicePixelRatio, watermark, annotations }
      const image = await transport.getImageData({ ...request, ...(layers && { layers }) })
      if (!this.cancelled) await awaitFreeFrame()
      if (!this.cancelled) this.#draw(image)
      // an image of a closed document, of layers chosen earlier, or for paper must not be shown on the screen
      if (!forPaper && !transport.closed && layers === app.layers) app.imageCache.set(key, image)
      else image.close()
    } catch (error) {
      if (transport.closed) this.cancel()
      if (!this.cancelled && !app.destroyed) console.error(error)
      this.#fail(error)
    }
  }

  #draw(image: ImageBitmap) {
    const { canvas } = this.target
    // the size is given because a page image from the document's server can be larger than the canvas
    canvas.getContext('2d', { alpha: false })?.drawImage(image, 0, 0, canvas.width, canvas.height)
    this.#releaseCanvas()
    this.capability.resolve()
  }

  #fail(error: unknown) {
    if (this.capability.settled) return
    this.#releaseCanvas()
    this.capability.reject(error)
    this.task.onError(error)
  }

  /** Frees the canvas while it is ours: the task that was refused one must not free it for a third. */
  #releaseCanvas() {
    if (this.#holdsCanvas) EngineInternalRenderTask.canvasInUse.delete(this.target.canvas)
    this.#holdsCanvas = false
  }
}
