import type { AnnotationService } from '@viewer/annotations/AnnotationService'
import type { PdfViewerApp } from '../PdfViewerApp'

export function createAnnotationService(app: PdfViewerApp): AnnotationService {
  const { UIManager: tools, userService } = app
  return {
    UIEventBus: tools.eventBus,
    APPEventBus: app.eventBus,
    customAnnotClassMap: app.customAnnotClassMap,
    customAnnotConfigMap: app.customAnnotConfigMap,
    // A page's layer keeps its service, and the extension may be installed after the page was drawn.
    get textDiffExtension() {
      return app.textDiffExtension
    },
    getAnnotations: (filter) => app.filterAnnotation(filter),
    getAnnotationById: (id) => app.getAnnotationById(id),
    updateAnnotations: (records, options) => app.updateAnnotations(records, options),
    removeAnnotation: (id) => app.annotationManager.remove(id),
    scrollToAnnotation: (...request) => app.scrollToAnnotation(...request),
    activePopup: ({ id }) => app.popupListExtension?.setPopupAnnotationToActive(id),
    getAvatar: async (authorID) => (userService.getUserInfo ? (await userService.getUserInfo(authorID)).avatar : ''),
    getAuthorInfo: () => userService.currentUser,
    getCurrentPageNumber: () => app.page,
    hasDraggedOverText: () => tools.hasDraggedOverText,
    isToolClick: (press) => tools.currentDrawer?.usesClick(press) ?? false,
    copy: () => tools.copy(),
    getAllCharBoxInSquare: (...query) => app.getAllCharBoxInSquare(...query),
    getWidgetMaxZIndex: (pageNumber) => tools.widgetManager.getMaxZIndex(pageNumber),
    getWidgetCountByPage: (pageNumber) => tools.widgetManager.getWidgetsByPage(pageNumber).length,
  }
}
