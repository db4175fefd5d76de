import type { AnnotationData } from '@viewer/core/annotationRecords'
import type { ViewerEventBus } from '@viewer/core/library/ViewerEventBus'
import type { Rect } from '@viewer/core/viewerUtils'
import type { AnnotationElement } from './AnnotationElement'
import type { WidgetEvents } from './annotationEvents'
import type { CustomAnnotClass, CustomAnnotConfig } from './customTypes/CustomAnnotConfig'
import type { TextDiffAnnotationElement } from './textDiff/TextDiffAnnotationElement'

export interface AuthorInfo {
  /** The display name. */
  author?: string
  avatar?: string
  authorID?: string
}

export interface UpdateAnnotOptions {
  /** Unless false, the record's `modificationDate` becomes now. */
  updateModificationDate?: boolean
  /** Unless false, the record is drawn again. */
  forceRender?: boolean
}

export interface CharBox {
  index: number
  char: string
  box: Rect
}

export interface TextDiffMarkSource {
  createTextDiffAnnotElementHelper(element: TextDiffAnnotationElement): { drawing(): void }
}

/** All that elements, widgets and popups know of the viewer application. */
export interface AnnotationService {
  UIEventBus: ViewerEventBus<WidgetEvents>
  APPEventBus: ViewerEventBus
  customAnnotClassMap: ReadonlyMap<string, CustomAnnotClass>
  customAnnotConfigMap: ReadonlyMap<string, CustomAnnotConfig>
  readonly textDiffExtension?: TextDiffMarkSource
  getAnnotations(filter?: (element: AnnotationElement) => unknown): AnnotationElement[]
  getAnnotationById(id: string): AnnotationElement | null
  updateAnnotations(dataList: AnnotationData[], options?: UpdateAnnotOptions): void
  removeAnnotation(id: string): void
  scrollToAnnotation(pageNumber: number, id: string, focus?: boolean, options?: ScrollIntoViewOptions): void
  /** Makes this popup the open one of the popup list, where there is such a list. */
  activePopup(popup: Pick<AnnotationData, 'id'>): void
  getCurrentPageNumber(): number
  /** Whether the latest press on a page went on to select text by a drag. */
  hasDraggedOverText(): boolean
  /** Whether the tool in use draws or selects something with the mere click that this press may become. */
  isToolClick(press: MouseEvent): boolean
  /** Puts the selected text on the clipboard. */
  copy(): Promise<void>
  getAvatar(authorID: string): Promise<string | undefined>
  getAuthorInfo(): AuthorInfo
  getAllCharBoxInSquare(pageNumber: number, rect: Rect, isByCenterPoint?: boolean): Promise<CharBox[]>
  /** 0 for a page without widgets. */
  getWidgetMaxZIndex(pageNumber: number): number
  getWidgetCountByPage(pageNumber: number): number
}
