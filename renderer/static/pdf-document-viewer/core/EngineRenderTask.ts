import type { RenderTask } from './library/pdfLibrary'

interface Drawing {
  readonly capability: { readonly promise: Promise<void> }
  cancel(): void
}

/** What a page view holds while the engine draws its page, in the shape of the library's own task. */
export class EngineRenderTask implements RenderTask {
  readonly _internalRenderTask = null
  readonly separateAnnots = false
  readonly imageCoordinates = null
  readonly isWorkerRendering = false
  /** Page views set these two, but an image arrives in one piece: there is nothing to continue or to show before. */
  onContinue: RenderTask['onContinue'] = () => {}
  onFrame: RenderTask['onFrame'] = () => {}
  /** Told of a cancellation at once, so that a page view can drop its canvas before it draws again. */
  onError: RenderTask['onError'] = () => {}

  constructor(private readonly drawing: Drawing) {}

  get promise(): Promise<void> {
    return this.drawing.capability.promise
  }

  cancel() {
    this.drawing.cancel()
  }
}
