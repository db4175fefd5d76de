import type { AnnotationWidget } from '@viewer/annotations/AnnotationWidget'
import { AnnotationDataFactory } from '@viewer/annotations/factories/AnnotationDataFactory'
import { type AnnotationData, genPopupData } from '@viewer/core/annotationRecords'
import { AnnotationType, NO_POPUP_TYPES } from '@viewer/core/viewerUtils'
import type { PdfViewerApp } from '../PdfViewerApp'

/** Gives the popup record that the annotation got, for the further parts of the same gesture to share. */
export function convertWidgetToAnnotation(
  app: PdfViewerApp,
  widget: AnnotationWidget,
  sharedPopup: AnnotationData | null,
): AnnotationData | null {
  app.UIManager.removeWidget(widget)
  const data = AnnotationDataFactory.fromWidget(app, widget.toData(), app.userService.currentUser)
  if (!data) return sharedPopup
  const popup = sharedPopup ?? (takesPopup(data) ? genPopupData(data) : null)
  if (popup) data.popupId = popup.id

  const element = storeAndDraw(app, data, popup, data.annotationType !== AnnotationType.SelectText)
  if (element) app.eventBus.dispatch('annot-created', element)
  return popup
}

export function createAnnotationsBasedSelectionData(app: PdfViewerApp, data: AnnotationData, popup: AnnotationData) {
  const element = storeAndDraw(app, data, popup, true)
  if (element) app.annotationManager.setFocus(element)
}

/** Stores a popup record and draws it on its page, unless the popup list shows it instead. */
export function storePopup(app: PdfViewerApp, popup: AnnotationData): void {
  app.annotationManager.setData(popup, true, !app.hasPopupList || popup.parentType === 'Text')
}

function takesPopup({ customType, annotationType, identification }: AnnotationData): boolean {
  return !customType && !identification && !NO_POPUP_TYPES.includes(annotationType)
}

/** A page that has been out of sight for long has no layer. It draws what is stored for it when it comes back. */
function storeAndDraw(app: PdfViewerApp, data: AnnotationData, popup: AnnotationData | null, triggerRemote: boolean) {
  const layer = app.getPageLayer(data.pageNumber)
  const element = layer?.renderAnnot(data)
  if (layer && !element) return null

  app.annotationManager.setData(data, triggerRemote, false)
  if (element) app.annotationManager.setAnnot(element)
  if (popup) {
    app.popupListExtension?.setPopupAnnotationToActive(popup.id)
    storePopup(app, popup)
  }
  return element
}
