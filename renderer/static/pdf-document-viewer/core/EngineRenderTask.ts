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
  /** Page views set it, but an image arrives in one piece and there is nothing to continue. */
  onContinue: RenderTask['onContinue'] = () => {}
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
