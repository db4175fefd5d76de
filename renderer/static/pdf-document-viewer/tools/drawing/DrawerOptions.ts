import type { AnnotationWidget } from '@viewer/annotations/AnnotationWidget'
import type { WidgetEvents } from '@viewer/annotations/annotationEvents'
import type { PageView } from '@viewer/core/library/PageView'
import type { ViewerEventBus } from '@viewer/core/library/ViewerEventBus'
import type { UIManager } from '../UIManager'
import type { TextDiffUIService } from './TextDiffUIService'

export interface DrawerOptions {
  /** The viewer's root element. */
  container: HTMLElement
  getPageView(index: number): PageView | undefined
  eventBus: ViewerEventBus<WidgetEvents>
  uiManager: UIManager
  onWidgetCreate(widget: AnnotationWidget): void
  /** The pointer, then the start of the gesture, in CSS pixels of the layer. */
  onWidgetDrawing(x: number, y: number, x0: number, y0: number): void
  onWidgetDrawEnd(widget: AnnotationWidget): void
  textDiffUIService?: TextDiffUIService
}
