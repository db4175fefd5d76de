import type { AnnotationData } from '@viewer/core/annotationRecords'
import type { OutlineType, Rect } from '@viewer/core/viewerUtils'
import type { AnnotationService } from './AnnotationService'
import type { AnnotationWidget } from './AnnotationWidget'
import type { PageInfo } from './PageInfo'
import type { TableReport } from './table/tableEvents'

/** What a widget asks of its page: the text under it. */
export interface WidgetPage {
  readonly selectTextService?: {
    convertToPdfRectangle(outline: OutlineType, pageInfo: PageInfo): Rect
    getTextInRect(rect: Rect, pageIndex: number): Promise<string>
  } | null
}

export interface WidgetParameters {
  data: AnnotationData
  pdfPage: WidgetPage
  getPageInfo(): PageInfo
  annotationService: AnnotationService
  /** One above the highest widget of the page. */
  zIndex: number
}

type WidgetHook = (widget: AnnotationWidget) => void

export interface WidgetConfig {
  /** The content rectangle extends a little beyond the outline, for shapes that have no border of their own. */
  ignoreBorder?: boolean
  /** The record is measured on the page with its own rotation applied; only the viewer's rotation turns it. */
  useViewRotation?: boolean
  allowCrossPageBoundary?: boolean
  /** The keys held when the drawing gesture began. */
  ctrlKey?: boolean
  altKey?: boolean
  shiftKey?: boolean
  events?: {
    onVertexMouseDown?: WidgetHook
    onVertexChanged?: WidgetHook
    onVertexMove?: WidgetHook
    onSelectionChange?: WidgetHook
  }
  /** Tables report changes of their grid through it. */
  handleEvents?(...report: TableReport): void
}

/** The part of a record that a widget can tell from what it shows. Kinds add their own geometry. */
export type WidgetData = Pick<AnnotationData, 'rect' | 'pageNumber'> & Partial<AnnotationData> & { text?: string }
