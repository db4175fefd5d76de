import type { OptionValues } from '@viewer/core/GlobalAppOptions'
import type { Extension } from '../extensions/Extension'

export interface ResourceLocation {
  /** Used as it stands: without a closing "/" its last segment counts as a file's name. */
  resourcePath: string
  /** Gives the address of one file. Only the PDF library's scripts are asked for with the base. */
  resolveResourcePath?(path: string, base?: string): string
}

declare module '@viewer/core/GlobalAppOptions' {
  interface FurtherOptions {
    /** The folder of the viewer's workers and assets. A relative one counts from the page's origin. */
    resourcePath?: string | ResourceLocation
    extensions?: Extension[]
    /** A finished drawing becomes a stored annotation at once. */
    autoCreateAnnotation?: boolean
    showAnnotationMenu?: boolean
    /** The page's title follows the document's. */
    enableAutoUpdateTitle?: boolean
    /** @deprecated Give `disableDocAnnotation` the opposite value. */
    showPdfSelfAnnotation?: boolean
    // Accepted and stored for the host; the viewer does not act on them.
    disableDraggingAndDropping?: boolean
    disableCORSOriginCheck?: boolean
    disablePopupList?: boolean
    disableCollaborate?: boolean
    enableXfa?: boolean
  }
}

export interface ViewerAppOptions extends Partial<OptionValues> {
  /** Another name of `disablePopupList`. */
  disableAnnotationList?: boolean
}

/** From the key that a caller gives to the key under which it is stored. */
export const APP_OPTION_ALIASES: Readonly<Record<string, keyof OptionValues>> = {
  disableAnnotationList: 'disablePopupList',
}

export const DEFAULT_APP_OPTIONS: Readonly<Partial<OptionValues>> = {
  textLayerMode: 0,
  renderEngine: 'pdfium',
  disableDocAnnotation: false,
  disableDraggingAndDropping: false,
  locale: 'zh-CN',
  enableWordSegmentation: true,
  disableCORSOriginCheck: false,
  enableAutoUpdateTitle: false,
  showAnnotationMenu: false,
  overrideWatchScroll: false,
  enableLoadLinearizedPdf: false,
  enableCachePassword: false,
  rangeChunkSize: 65536,
  autoCreateAnnotation: true,
  keepInvisibleText: false,
  prefetchStrategy: 0,
  useHeadForStreamRequest: false,
  supportMultipleRange: false,
}
