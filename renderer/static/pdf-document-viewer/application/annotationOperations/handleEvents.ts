import type { AnnotationElement } from '@viewer/annotations/AnnotationElement'
import type { AnnotationDomEvent } from '@viewer/annotations/annotationEvents'
import { createElementControlBar } from '@viewer/annotations/controlBar/createElementControlBar'
import { isPopupElement, type PopupElement } from '@viewer/annotations/popup/PopupElement'
import { TableAnnotationElement } from '@viewer/annotations/table/TableAnnotationElement'
import { isMainButton } from '@viewer/annotations/trackDrag'
import { isReply } from '@viewer/core/annotationObjects/isReply'
import type { AnnotationData } from '@viewer/core/annotationRecords'
import type { ViewerEvents } from '@viewer/core/library/ViewerEvents'
import { storePopup } from '../drawnWidgets/convertWidgetToAnnotation'
import type { PdfViewerApp } from '../PdfViewerApp'

/**
 * Keeps what is drawn, its control bars and its popups in step with the registry, until the controller is aborted.
 * These handlers run before any caller's, which therefore finds the annotation drawn and its change stored.
 */
export function handleEvents(app: PdfViewerApp): AbortController {
  const { annotationManager: manager } = app
  const binding = new AbortController()
  const on = <Name extends keyof ViewerEvents>(name: Name, handle: (data: ViewerEvents[Name]) => void) =>
    app.eventBus._on(name, handle, { signal: binding.signal })

  on('annot-updated', ({ data, forceRender }) => {
    const layer = app.getPageLayer(data.pageNumber)
    if (!layer) updateOutOfSight(app, data)
    else if (forceRender) layer.renderAnnot(data)
  })
  on('annot-removed', ({ data }) => {
    if (!data.customType) app.removedAnnotations.set(data.id, data.pageNumber)
    if (isReply(data)) findThread(app, data)?.removeReply(data.id)
  })
  on('annot-rendered', (element) => manager.setAnnot(element))
  on('annot-focus', (element) => {
    if (element.isPopup || (isReply(element.data) && element.data.replyType === 'R')) return
    drawThread(app, element)
    manager.setFocus(element)
    showControlBar(element)
  })
  on('blur', hideControlBar)
  on('show-ctrl', showControlBar)
  on('hide-ctrl', hideControlBar)
  on('annot-destroyed', ({ controlBar, widget }) => {
    controlBar?.destroy()
    if (widget) app.UIManager.removeWidget(widget)
  })
  on('outline-change', placeControlBar)
  on('change-custom-type', (element) => {
    element.controlBar?.destroy()
    const layer = app.getPageLayer(element.pageNumber)
    if (layer) layer.renderControlBar(element)
    // The page takes it over when it comes into sight.
    else element.setControlBar(createElementControlBar(element, app))
  })
  on('annot-mousedown', startTableLineDrag)
  for (const name of ['resize-end', 'move-end', 'vertex-changed'] as const) on(name, (element) => save(app, element))
  return binding
}

/**
 * The page draws the record when it comes into sight. Until then an earlier element must not go on telling the old one.
 * A reply may have no element yet, which would bring it into its thread, and that can be read on another page or in a list.
 */
function updateOutOfSight(app: PdfViewerApp, data: AnnotationData): void {
  const element = app.getAnnotationById(data.id)
  if (element) element.update(data)
  else if (isReply(data)) findThread(app, data)?.updateReply(data)
}

function findThread(app: PdfViewerApp, reply: AnnotationData): PopupElement | null {
  const parent = app.annotationManager.getById(reply.inReplyTo ?? '')
  const popup = app.getAnnotationById(parent?.data.popupId ?? '')
  return isPopupElement(popup) ? popup : null
}

/** A thread is not drawn yet when its own page has not been, or when its record came before the annotation's. */
function drawThread(app: PdfViewerApp, { data, pageNumber }: AnnotationElement): void {
  const popup = app.annotationManager.getById(data.popupId ?? '')
  if (popup && !popup.el) app.getPageLayer(pageNumber)?.renderAnnot(popup.data)
}

function placeControlBar(element: AnnotationElement): void {
  if (!element.controlBar) return
  const [left, top] = element.ctrlBarPoint
  element.controlBar.move(top, left, element.width, element.height)
}

function showControlBar(element: AnnotationElement): void {
  if (element.isDrawing) return
  placeControlBar(element)
  element.controlBar?.show()
}

function hideControlBar(element: AnnotationElement): void {
  if (!element.isAlwaysShowControlBar) element.controlBar?.hide()
}

function startTableLineDrag({ annotation, event }: AnnotationDomEvent): void {
  const { target } = event
  if (!(event instanceof MouseEvent) || !isMainButton(event)) return
  if (!(annotation instanceof TableAnnotationElement) || !(target instanceof SVGPathElement)) return
  if (!target.closest('.table-line-wrapper') || annotation.deleting || annotation.inserting) return
  const direction = target.parentElement?.dataset.lineDir
  if (direction === 'H' || direction === 'V') annotation.readyMoveLine(target, direction)
}

/** Stores where a gesture has left the element, and takes its popup along. */
function save(app: PdfViewerApp, element: AnnotationElement): void {
  if (element.subtype === 'SelectText') return
  const record = element.toJSON()
  app.annotationManager.setData(record, true, false)

  const popup = element.getPopupAnnotationElement()
  if (!popup) return
  popup.setAlignAnnotInfo(element, true)
  popup.focusRelyEditor()
  storePopup(app, { ...structuredClone(popup.data), rect: [...record.rect] })
}
