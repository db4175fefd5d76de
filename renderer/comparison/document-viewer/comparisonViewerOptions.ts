import { PrefetchStrategy } from '@viewer/core/viewerUtils'
import type { ViewerAppOptions } from '@viewer/index'
import { checkDocumentViewerUrl } from '@/session/checkDocumentViewerUrl'
import { getPathname } from '@/session/getPathname'
import { platformPerimeter } from '@/session/perimeters'
import type { RangeInfo } from '@/session/protocol/CompareInfo'

export interface ComparedFile {
  pdfUrl: string
  /** A preset's name, or a factor. The viewer's option wants a percentage. */
  scale: string | number
  /** The server serves parts of files. */
  isRangeLoadOn: boolean
  rangeInfo?: RangeInfo | null
}

/** A viewer that only shows pages and marks: the comparison brings its own toolbar. */
export function comparisonViewerOptions(file: ComparedFile): ViewerAppOptions {
  const isDesktop = platformPerimeter.isDesktop()
  return {
    resourcePath: `${getPathname()}static/pdf-document-viewer`,
    defaultUrl: checkDocumentViewerUrl(file.pdfUrl),
    locale: 'zh-CN',
    viewOnLoad: 0,
    defaultScaleValue: typeof file.scale === 'number' ? file.scale * 100 : file.scale,
    spreadModeOnLoad: 0,
    annotationMode: 1,
    enableWordSegmentation: false,
    disableViewerToolbar: true,
    disableDocAnnotation: true,
    disableStream: true,
    disableAutoFocus: true,
    disableAnnotationList: true,
    disableCollaborate: true,
    disableDraggingAndDropping: true,
    disableHistory: true,
    isDesktopEnv: isDesktop,
    disableCORSOriginCheck: isDesktop,
    ...(platformPerimeter.isCustomer() && { fontHostServer: `${getPathname()}pdfonts` }),
    ...rangeOptions(file, isDesktop),
  }
}

function rangeOptions({ isRangeLoadOn, rangeInfo: ranges }: ComparedFile, isDesktop: boolean): ViewerAppOptions {
  if (!isRangeLoadOn) return { disableRange: true }
  if (isDesktop || !ranges) return {}
  return {
    prefetchStrategy: PrefetchStrategy.USE_JSON,
    prefetchPageData: async () => ({ ranges, numPages: Math.max(0, ...Object.keys(ranges).map(Number)) }),
    supportMultipleRange: true,
    // Edge names Chrome in its agent string too.
    useHeadForStreamRequest: navigator.userAgent.includes('Chrome/'),
  }
}
