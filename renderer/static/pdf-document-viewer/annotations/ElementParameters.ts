import type { AnnotationData } from '@viewer/core/annotationRecords'
import type { PageView } from '@viewer/core/library/PageView'
import type { AnnotationService } from './AnnotationService'
import type { CustomAnnotClass } from './customTypes/CustomAnnotConfig'
import type { PageInfo } from './PageInfo'
import type { WidgetPage } from './WidgetParameters'

/** What all elements of one page share. */
export interface PageElementParameters {
  /** Both absent for a popup that stands in the list beside the pages. */
  layer?: HTMLElement
  tagsContainer?: HTMLElement
  pdfPage: WidgetPage
  getPageInfo(): PageInfo
  annotationService: AnnotationService
  CustomAnnotClass: ReadonlyMap<string, CustomAnnotClass>
  /** The current user's display name and id. */
  author(): string | undefined
  authorID(): string | undefined
}

export interface ElementParameters extends PageElementParameters {
  data: AnnotationData
  /** Absent for a popup that stands in the list beside the pages. */
  pageView?: PageView
  /** For a popup: the annotation it belongs to, and the replies to that. */
  parentData?: AnnotationData
  replyData?: AnnotationData[]
}

export interface ElementOptions {
  ignoreBorder?: boolean
}
