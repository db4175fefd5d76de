import type { AnnotationData } from '@viewer/core/annotationRecords'
import type { AnnotationManager } from './AnnotationManager'
import type { AnnotationService } from './AnnotationService'
import type { AnnotationWidget } from './AnnotationWidget'
import type { ControlBarApplication } from './controlBar/createElementControlBar'
import type { CustomAnnotClass } from './customTypes/CustomAnnotConfig'
import type { PopupElement } from './popup/PopupElement'

/** The document that the users of a collaboration share, as far as it decides which stored annotations still count. */
export interface SharedAnnotations {
  getPageRef(pageNumber: number): unknown
  hasAnnotation(data: AnnotationData, pageRef: unknown): boolean
}

/** What a page's annotation layer needs of the viewer application. */
export interface LayerApplication extends ControlBarApplication {
  readonly customAnnotClassMap: ReadonlyMap<string, CustomAnnotClass>
  readonly annotationManager: AnnotationManager
  /** By id, the annotations that were deleted since the document was opened. */
  readonly removedAnnotations: ReadonlyMap<string, unknown>
  readonly annotationService: AnnotationService
  readonly UIManager:
    | (NonNullable<ControlBarApplication['UIManager']> & {
        readonly widgetManager: { getWidgetsByPage(pageNumber: number): AnnotationWidget[] }
      })
    | null
  /** Comment threads, other than those of notes, stand in a list beside the pages instead of on them. */
  readonly hasPopupList: boolean
  /** The PDF library draws alone: there is no engine to read the document's annotations. */
  readonly useDefaultRenderEngine: boolean
  readonly collabService?: SharedAnnotations | null
  /** Gives a new popup element the entry that connects its view with the application. */
  attachPopupRelatedItem(popup: PopupElement): void
}
