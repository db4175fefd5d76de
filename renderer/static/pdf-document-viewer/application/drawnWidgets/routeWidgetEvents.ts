import type { AnnotationWidget } from '@viewer/annotations/AnnotationWidget'
import { TextSelectionWidget } from '@viewer/annotations/selection/TextSelectionWidget'
import type { AnnotationData } from '@viewer/core/annotationRecords'
import type { PdfViewerApp } from '../PdfViewerApp'

/** Events of the drawing tools that the application has nothing to add to. */
const PASSED_ON = ['widget-polygon-vertex-changed', 'widget-polyline-vertex-changed', 'text-selected'] as const

/** Serves the drawing tools' bus until their manager is reset, and passes on what callers may want to hear of. */
export function routeWidgetEvents(app: PdfViewerApp): void {
  const { UIManager: tools, eventBus: appBus } = app
  const toolBus = tools.eventBus

  toolBus.on('widget-destroyed', (widget) => tools.removeWidget(widget))
  toolBus.on('hide-widget-toolbar', (widget) => tools.hideWidgetToolbar(widget))
  toolBus.on('show-widget-toolbar', (widget) => tools.showWidgetToolbar(widget))
  toolBus.on('update-widget-toolbar', (widget) => tools.syncToolbarPosition(widget))
  for (const name of PASSED_ON) toolBus.on(name, (widget) => appBus.dispatch(name, widget))
  toolBus.on('text-copied', (widgets) => appBus.dispatch('text-copied', widgets))
  toolBus.on('widget-created', (widget) => {
    tools.renderWidget(widget)
    appBus.dispatch('widget-created', widget)
  })
  toolBus.on('selection-changed', (widget) => {
    if (widget instanceof TextSelectionWidget && widget.text) tools.showWidgetToolbar(widget)
    else tools.hideWidgetToolbar(widget)
    tools.syncToolbarPosition(widget)
    appBus.dispatch('selection-changed', widget)
  })
  toolBus.on('widget-drawing-end', (widget) => finishDrawing(app, [widget]))
  toolBus.on('across-page-widgets-drawing-end', (widgets) => finishDrawing(app, widgets))
}

/** The widgets of one gesture, in page order. The annotations made of them share the first one's popup. */
async function finishDrawing(app: PdfViewerApp, widgets: readonly AnnotationWidget[]): Promise<void> {
  const { UIManager: tools, annotationManager } = app
  const { resetCount } = annotationManager
  const isDocumentGone = () => annotationManager.resetCount !== resetCount || !app.pdfDocument
  let popup: AnnotationData | null = null

  for (const widget of widgets) {
    const isValid = await tools.validWiget(widget).catch((error: unknown) => {
      if (!isDocumentGone()) console.error('A drawing could not be checked', error)
      return false
    })
    if (isDocumentGone()) return
    if (!isValid || widget.destroyed) {
      tools.removeWidget(widget)
      continue
    }
    app.eventBus.dispatch('widget-drawing-end', widget)
    // A listener may have taken the drawing for itself.
    if (widget.destroyed) continue
    if (widget instanceof TextSelectionWidget) tools.selectTextAcrossPages(widget)
    else if (app.AppOptions.get('autoCreateAnnotation')) popup = app.convertWidgetToAnnotation(widget, popup)
  }
}
