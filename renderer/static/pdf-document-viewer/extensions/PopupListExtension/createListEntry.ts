import { createPageInfoReader } from '@viewer/annotations/createPageInfoReader'
import { PopupAnnotationElement } from '@viewer/annotations/popup/PopupAnnotationElement'
import type { PopupAnnotRelatedItem } from '@viewer/annotations/popup/PopupAnnotRelatedItem'
import type { PdfViewerApp } from '@viewer/application/PdfViewerApp'
import type { AnnotationData } from '@viewer/core/annotationRecords'

/** The list's entry for a stored popup. Nothing when the popup, its parent or its page is not there any more. */
export function createListEntry(app: PdfViewerApp, popupId: string): PopupAnnotRelatedItem | undefined {
  const stored = app.annotationManager.getById(popupId)
  if (!stored) return undefined
  if (stored.el instanceof PopupAnnotationElement) return takeOffPage(stored.el)

  const popup = createPopupElement(app, stored.data)
  if (!(popup instanceof PopupAnnotationElement)) return undefined
  app.annotationManager.setAnnot(popup)
  app.attachPopupRelatedItem(popup)
  return popup.popupAnnotRelatedItem
}

/** A popup that was drawn before the list was installed. */
function takeOffPage({ container, popupAnnotRelatedItem: entry }: PopupAnnotationElement) {
  entry?.popupComponent?.destroy()
  container.remove()
  return entry
}

function createPopupElement(app: PdfViewerApp, data: AnnotationData) {
  const { annotationManager: manager, userService } = app
  const parentData = manager.getById(data.parentId ?? '')?.data
  const pageView = app.pages[data.pageNumber - 1]
  if (!parentData || !pageView) return null
  return app.createAnnotationElement({
    data,
    parentData,
    replyData: manager.getReplies(parentData),
    annotationService: app.annotationService,
    CustomAnnotClass: app.customAnnotClassMap,
    // A popup asks its page nothing, and the page may never have been loaded.
    pdfPage: {},
    getPageInfo: createPageInfoReader(pageView),
    author: () => userService.currentUser.author,
    authorID: () => userService.currentUser.authorID,
  })
}
