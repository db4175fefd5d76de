import type { GlobalAppOptions } from '@viewer/core/GlobalAppOptions'
import { SpreadMode } from '@viewer/core/library/chrome/viewModes'
import type { PageView } from '@viewer/core/library/PageView'
import { PDFViewer, type PDFViewerOptions } from '@viewer/core/library/viewerComponents'
import { TormelDocumentProxy } from '@viewer/core/TormelDocumentProxy'
import { PageAnnotationLayerBuilder } from './PageAnnotationLayerBuilder'
import {
  findVisibleArea,
  getVisiblePagesByIntersection,
  measureVisiblePercent,
  watchScrollByIntersection,
} from './pageVisibility'

export { getVisiblePagesByIntersection, watchScrollByIntersection }

export interface AnnotationPDFViewerOptions extends PDFViewerOptions {
  /** Ends everything that the viewer has registered. */
  abortSignal?: AbortSignal
  /** The pages get no layer, so nothing on them can be marked or selected. */
  disableAnnotation?: boolean
}

/** The library must neither draw annotations of its own nor add links to a layer that is not its own. */
const NO_LIBRARY_ANNOTATIONS = { annotationMode: 0, enableAutoLinking: false }

/** The PDF library's page viewer, with an annotation layer of ours on every page. */
export class AnnotationPDFViewer extends PDFViewer {
  readonly overrideWatchScroll: boolean

  constructor(options: AnnotationPDFViewerOptions, overrideWatchScroll = false) {
    super({ ...options, ...NO_LIBRARY_ANNOTATIONS })
    const signal = options.abortSignal
    this.overrideWatchScroll = overrideWatchScroll
    // At every drawing, since a page that has been out of sight for long comes back without its layer.
    const provideLayer = ({ source }: { source: PageView }) => {
      source.annotationLayer ??= this.createAnnotationLayerBuilder(source)
    }
    if (!options.disableAnnotation) this.eventBus.on('pagerender', provideLayer, { signal })
    if (!overrideWatchScroll) return
    const state = watchScrollByIntersection(this.container, () => super._scrollUpdate(), signal)
    this.scroll = Object.assign(state, { lastX: 0, lastY: 0 })
  }

  /** Called by the library's scroll listener, which cannot be taken off the container. */
  override _scrollUpdate(): void {
    if (!this.overrideWatchScroll) super._scrollUpdate()
  }

  createAnnotationLayerBuilder(pageView: PageView): PageAnnotationLayerBuilder {
    const spreadMode = this.#appOptions?.get('defaultSpreadMode')
    if (spreadMode !== undefined) this.spreadMode = spreadMode
    return new PageAnnotationLayerBuilder({
      pageView,
      pdfPage: pageView.pdfPage,
      annotationStorage: this.pdfDocument?.annotationStorage,
      imageResourcesPath: this.imageResourcesPath,
      renderForms: this.renderForms,
      linkService: this.linkService,
      downloadManager: this.downloadManager ?? undefined,
      enableScripting: this.enableScripting,
      l10n: this.l10n,
    })
  }

  override focus(): void {
    if (!this.#appOptions?.get('disableAutoFocus')) super.focus()
  }

  override _getVisiblePages(): object {
    // In a spread the observed elements are pairs of pages, of which the observer cannot tell one from the other.
    const isObserved = this.overrideWatchScroll && !this.isInPresentationMode && this.spreadMode === SpreadMode.NONE
    if (!isObserved) return super._getVisiblePages()
    const visible = getVisiblePagesByIntersection({ views: this._pages ?? [] })
    const area = findVisibleArea(this.container)
    const views = visible.views.map((page) => ({ ...page, percent: measureVisiblePercent(page.view.div, area) }))
    return { ...visible, views: views.sort((a, b) => b.percent - a.percent || a.id - b.id) }
  }

  get #appOptions(): GlobalAppOptions | undefined {
    return this.pdfDocument instanceof TormelDocumentProxy ? this.pdfDocument.tormelTransport.appOptions : undefined
  }
}
