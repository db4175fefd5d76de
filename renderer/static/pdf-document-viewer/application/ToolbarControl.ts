import type { HandlerSet } from '../core/handlerSet/createHandlerSet'
import { MAX_SCALE, MIN_SCALE } from '../core/library/chrome/scaleLimits'

export interface ScalePreset {
  value: string
  label: string
}

export interface ToolbarOwner {
  readonly helper: HandlerSet
  readonly appConfig: { readonly toolbar: { readonly scaleSelect: HTMLSelectElement } }
}

/** The viewer's toolbar for programs: every member does what the toolbar's own control does. */
export class ToolbarControl {
  readonly MAX_SCALE = MAX_SCALE
  readonly MIN_SCALE = MIN_SCALE
  readonly helper: HandlerSet
  readonly zoomIn: () => void
  readonly zoomOut: () => void
  readonly zoomReset: () => void
  readonly goPreviousPage: () => void
  readonly goNextPage: () => void
  readonly goFirstPage: () => void
  readonly goLastPage: () => void
  readonly print: () => void
  readonly download: () => void
  readonly openFile: () => void

  constructor(readonly viewerApp: ToolbarOwner) {
    const { helper } = viewerApp
    this.helper = helper
    this.zoomIn = helper.webViewerZoomIn
    this.zoomOut = helper.webViewerZoomOut
    this.zoomReset = helper.webViewerZoomReset
    this.goPreviousPage = helper.webViewerPreviousPage
    this.goNextPage = helper.webViewerNextPage
    this.goFirstPage = helper.webViewerFirstPage
    this.goLastPage = helper.webViewerLastPage
    this.print = helper.webViewerPrint
    this.download = helper.webViewerDownload
    this.openFile = helper.webViewerOpenFile
  }

  /** Every option of the scale selector, the hidden "custom" one too, with the text it shows at this moment. */
  getScalePresetValues(): ScalePreset[] {
    const { options } = this.viewerApp.appConfig.toolbar.scaleSelect
    return Array.from(options, ({ value, text }) => ({ value, label: text }))
  }

  setViewerScale(value?: string | number): void {
    this.helper.webViewerScaleChanged({ value })
  }

  /** Pages are counted from 1. */
  goPageByNumber(value: string | number): void {
    this.helper.webViewerPageNumberChanged({ value })
  }

  /** Turns all pages by a quarter: clockwise for 1, the other way for anything else. */
  rotate(dir = 1): void {
    if (dir === 1) this.helper.webViewerRotateCw()
    else this.helper.webViewerRotateCcw()
  }
}
